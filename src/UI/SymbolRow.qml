import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style

/// A symbol and a text in a ListView whose current row is the selected one.
Item {
    id: row

    required property int index
    required property string symbol
    required property string text
    property int maximumLineCount: 1

    readonly property ListView list: ListView.view
    readonly property bool isSelected: ListView.isCurrentItem

    signal chosen

    function choose() {
        list.forceActiveFocus()
        chosen()
    }

    width: list ? list.width : 0
    implicitHeight: content.implicitHeight + 16
    Accessible.role: Accessible.ListItem
    Accessible.name: text
    Accessible.selectable: true
    Accessible.selected: isSelected
    Accessible.onPressAction: if (!ApplicationWindow.window?.isBehindSheet(row)) choose()

    HoverHandler {
        id: pointer
    }
    TapHandler {
        onTapped: row.choose()
    }
    Rectangle {
        anchors.fill: parent
        anchors.leftMargin: 8
        anchors.rightMargin: 8
        radius: Theme.radius
        color: row.isSelected ? Qt.alpha(Theme.accent, row.list.activeFocus ? 0.22 : 0.13)
             : pointer.hovered ? Qt.alpha(Theme.fill, Theme.fill.a / 2) : "transparent"
    }
    RowLayout {
        id: content

        x: 18
        width: parent.width - 2 * x
        anchors.verticalCenter: parent.verticalCenter
        spacing: 10

        Icon {
            implicitWidth: 17
            implicitHeight: 17
            name: row.symbol
            color: row.isSelected ? Theme.accent : Theme.secondaryText
        }
        Label {
            Layout.fillWidth: true
            text: row.text
            wrapMode: row.maximumLineCount > 1 ? Text.WrapAnywhere : Text.NoWrap
            maximumLineCount: row.maximumLineCount
            elide: Text.ElideRight
            Accessible.ignored: true
        }
    }
}

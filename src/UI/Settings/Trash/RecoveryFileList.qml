import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

/// The files of a preview, of which one is selected by mouse or arrow keys.
ListView {
    id: list

    clip: true
    topMargin: 6
    bottomMargin: 6
    spacing: 2
    activeFocusOnTab: true
    boundsBehavior: Flickable.StopAtBounds
    highlightMoveDuration: 0
    ScrollBar.vertical: ScrollBar {}
    Accessible.role: Accessible.List
    Accessible.name: AppText.bilingual("素材", "Files")

    delegate: Item {
        id: file

        required property int index
        required property var modelData
        readonly property bool isSelected: ListView.isCurrentItem

        width: ListView.view.width
        implicitHeight: content.implicitHeight + 14
        Accessible.role: Accessible.ListItem
        Accessible.name: modelData.title
        Accessible.selectable: true
        Accessible.selected: isSelected
        Accessible.onPressAction: list.currentIndex = index

        HoverHandler {
            id: pointer
        }
        TapHandler {
            onTapped: {
                list.forceActiveFocus()
                list.currentIndex = file.index
            }
        }
        Rectangle {
            anchors.fill: parent
            anchors.leftMargin: 8
            anchors.rightMargin: 8
            radius: Theme.radius
            color: file.isSelected ? Qt.alpha(Theme.accent, list.activeFocus ? 0.22 : 0.13)
                 : pointer.hovered ? Qt.alpha(Theme.fill, Theme.fill.a / 2) : "transparent"
        }
        RowLayout {
            id: content

            x: 18
            width: parent.width - 2 * x
            anchors.verticalCenter: parent.verticalCenter
            spacing: 10

            Icon {
                name: file.modelData.symbol
                color: file.isSelected ? Theme.accent : Theme.secondaryText
            }
            Label {
                Layout.fillWidth: true
                text: file.modelData.title
                wrapMode: Text.WrapAnywhere
                maximumLineCount: 2
                elide: Text.ElideRight
            }
        }
    }
}

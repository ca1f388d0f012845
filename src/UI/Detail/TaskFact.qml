import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style

/// A line that tells one thing about a task.
Item {
    id: fact

    required property string symbol
    required property string name
    required property string value
    property color tint: Theme.secondaryText
    property bool isLast: false

    Layout.fillWidth: true
    implicitHeight: row.implicitHeight + 22

    RowLayout {
        id: row

        anchors.verticalCenter: parent.verticalCenter
        width: parent.width
        spacing: 12

        Icon {
            name: fact.symbol
            color: fact.tint
        }
        Label {
            Layout.fillWidth: true
            text: fact.name
            color: Theme.secondaryText
        }
        Label {
            text: fact.value
        }
    }
    Rectangle {
        anchors.bottom: parent.bottom
        width: parent.width
        height: 1
        color: Theme.separator
        visible: !fact.isLast
    }
}

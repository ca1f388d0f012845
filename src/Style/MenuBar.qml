import QtQuick
import QtQuick.Templates as T

T.MenuBar {
    id: bar

    implicitWidth: contentWidth + leftPadding + rightPadding
    implicitHeight: contentHeight + topPadding + bottomPadding
    horizontalPadding: 6
    verticalPadding: 3

    delegate: MenuBarItem {}
    contentItem: Row {
        Repeater {
            model: bar.contentModel
        }
    }
    background: Rectangle {
        color: Theme.sidebar

        Rectangle {
            anchors.bottom: parent.bottom
            width: parent.width
            height: 1
            color: Theme.separator
        }
    }
}

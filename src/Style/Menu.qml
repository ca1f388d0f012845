import QtQuick
import QtQuick.Templates as T

T.Menu {
    id: menu

    implicitWidth: implicitBackgroundWidth
    implicitHeight: contentHeight + topPadding + bottomPadding
    margins: 4
    padding: 4

    delegate: MenuItem {}  // for each Action
    contentItem: ListView {
        implicitHeight: contentHeight
        model: menu.contentModel
        currentIndex: menu.currentIndex
        interactive: false
    }
    background: Rectangle {
        implicitWidth: 224
        radius: Theme.radius
        color: Theme.control
        border.color: Theme.separator
    }
    enter: Transition {
        NumberAnimation {
            property: "opacity"
            from: 0
            to: 1
            duration: 80
        }
    }
    // Without it, a menu that gives way to its neighbour in the menu bar takes the keyboard with it.
    exit: Transition {
        NumberAnimation {
            property: "opacity"
            from: 1
            to: 0
            duration: 80
        }
    }
}

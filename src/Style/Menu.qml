import QtQuick
import QtQuick.Templates as T
import Brivanta.Style

T.Menu {
    id: menu

    implicitWidth: implicitBackgroundWidth
    implicitHeight: contentHeight + topPadding + bottomPadding
    margins: 4
    padding: 4

    /// It is closed already, and fades.
    property bool isLeaving: false
    /// In a menu bar the arrow keys lead to other menus.
    property bool hasNeighbours: false
    /// What the keyboard belongs to before and after: the window's content, or a popup
    property Item user

    signal passed(int distance)

    onAboutToShow: {
        isLeaving = false
        contentItem.parent.Accessible.name = title
        const window = T.ApplicationWindow.window
        user = window.activeFocusItem
        while (user && user !== window.contentItem && user.parent !== T.Overlay.overlay) user = user.parent
    }
    onAboutToHide: {
        isLeaving = true
        // Gives the keyboard back at once: what is typed while the menu fades would be lost.
        const window = T.ApplicationWindow.window
        const isTaken = window.activeFocusItem && window.activeFocusItem !== window.contentItem.parent
        if (!isTaken && user) user.forceActiveFocus(Qt.PopupFocusReason)
    }
    onClosed: isLeaving = false
    onOpened: if (currentIndex < 0) ScreenReader.follow(contentItem.parent)

    delegate: MenuItem {}  // for each Action
    contentItem: ListView {
        implicitHeight: contentHeight
        model: menu.contentModel
        currentIndex: menu.currentIndex
        interactive: false

        // As in the menus of other programs: past one end it goes on at the other.
        Keys.onPressed: event => {
            const places = Array.from({length: menu.count}, (_, index) => index)
                                .filter(index => menu.itemAt(index).activeFocusOnTab)
            const place = places.indexOf(menu.currentIndex)
            const next = event.key === Qt.Key_Up ? Math.max(place, 0) - 1
                       : event.key === Qt.Key_Down ? place + 1
                       : event.key === Qt.Key_Home ? 0
                       : event.key === Qt.Key_End ? -1 : NaN
            if (isNaN(next)) return
            menu.currentIndex = places[(next + places.length) % places.length]
            event.accepted = true
        }

        Shortcut {
            sequence: "Left"
            enabled: menu.hasNeighbours && menu.visible
            onActivated: menu.passed(-1)
        }
        Shortcut {
            sequence: "Right"
            enabled: menu.hasNeighbours && menu.visible
            onActivated: menu.passed(1)
        }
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

import QtQuick
import QtQuick.Templates as T
import Brivanta.Style

/// A card in front of the window; the rest of the window is dimmed while it is modal. The one that opened last lies in
/// front and has the keyboard, whoever opened it: none has a `z` of its own. Those behind it stay open.
T.Popup {
    id: popup

    /// What a screen reader calls it
    property string name
    /// Of a sheet that shows itself: whether it has something to show. It waits while the user types or drags, and keys
    /// that were on their way to something else don't reach it.
    property bool isWanted
    /// The user has just asked for it: it comes at once, and takes the keyboard.
    property bool isCalled
    /// What has the keyboard each time it opens: it would still be where it was left.
    property Item beginning
    readonly property Connections waiting: Connections {
        target: UserHands
        enabled: popup.isWanted && !popup.visible

        function onChanged() {
            popup.showItself()
        }
    }

    function showItself() {
        if (!isCalled && UserHands.areBusy) return
        isCalled ? UserHands.takeKeys() : UserHands.dropKeysInFlight()
        open()
    }

    onIsWantedChanged: isWanted ? showItself() : close()

    function countSheet(change: int) {
        const window = T.ApplicationWindow.window
        if (modal && window) window.sheetCount += change
    }

    onAboutToShow: {
        countSheet(1)
        if (beginning) beginning.focus = true
        contentItem.parent.Accessible.name = Qt.binding(() => name)
    }
    onClosed: countSheet(-1)
    Component.onDestruction: if (visible) countSheet(-1)

    anchors.centerIn: T.Overlay.overlay
    implicitWidth: contentWidth + leftPadding + rightPadding
    implicitHeight: contentHeight + topPadding + bottomPadding
    margins: 16
    padding: 24

    background: Rectangle {
        radius: 2 * Theme.radius
        color: Theme.background
        border.color: Theme.separator
    }
    enter: Transition {
        NumberAnimation {
            properties: "opacity"
            from: 0
            to: 1
            duration: 140
        }
    }
    T.Overlay.modal: Rectangle {
        color: "#4d000000"

        Behavior on opacity {
            NumberAnimation {
                duration: 140
            }
        }
    }
}

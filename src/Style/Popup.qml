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
    /// that were meant for something else don't reach it.
    property bool isWanted
    /// The user has just asked for it: it comes at once, and takes the keyboard.
    property bool isCalled
    /// What has the keyboard each time it opens: it would still be where it was left.
    property Item beginning
    /// No other sheet hides it.
    readonly property bool isInFront: {
        const sheets = T.ApplicationWindow.window?.sheets ?? []
        return sheets[sheets.length - 1] === popup
    }
    readonly property Connections waiting: Connections {
        target: UserHands
        enabled: popup.isWanted && !popup.visible

        function onChanged() {
            popup.showItself()
        }
    }

    function showItself() {
        if (isCalled || !UserHands.areBusy) open()
    }

    onIsWantedChanged: isWanted ? showItself() : close()
    onIsCalledChanged: if (isWanted) showItself()
    // Each time: the one that lay above it may just have been closed.
    onIsInFrontChanged: if (isInFront && isWanted) isCalled ? UserHands.takeKeys() : UserHands.dropKeysInFlight()

    function listSheet(isOpen: bool) {
        const window = T.ApplicationWindow.window
        if (modal && window) window.sheets = window.sheets.filter(sheet => sheet !== popup).concat(isOpen ? [popup] : [])
    }

    onAboutToShow: {
        listSheet(true)
        if (beginning) beginning.focus = true
        contentItem.parent.Accessible.name = Qt.binding(() => name)
    }
    onClosed: listSheet(false)
    Component.onDestruction: if (visible) listSheet(false)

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

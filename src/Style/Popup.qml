import QtQuick
import QtQuick.Templates as T

/// A card in front of the window; the rest of the window is dimmed while it is modal.
T.Popup {
    id: popup

    /// What a screen reader calls it
    property string name

    function countSheet(change: int) {
        const window = T.ApplicationWindow.window
        if (modal && window) window.sheetCount += change
    }

    onAboutToShow: {
        countSheet(1)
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

import QtQuick
import Brivanta.UI

/// Moves the window by whatever lies here.
MouseArea {
    required property WelcomeTourWindow window

    property point pressedAt
    property bool isDragging: false

    onPressed: event => {
        pressedAt = Qt.point(event.x, event.y)
        isDragging = false
    }
    onPositionChanged: event => {
        if (!pressed) return
        if (isDragging) return window.continueDrag()
        // After a short click, the window manager would go on moving the window
        const distance = Math.abs(event.x - pressedAt.x) + Math.abs(event.y - pressedAt.y)
        isDragging = distance >= Qt.styleHints.startDragDistance
        if (isDragging) window.beginDrag()
    }
}

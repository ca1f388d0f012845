import QtQuick
import QtQuick.Controls
import Brivanta.Style

/// Texts to read in a dialog that may have no room for all of them. The dialog passes on the keys that it gets.
Flickable {
    id: scroller

    readonly property real textWidth: width - bar.width - 6

    function scroll(event: var) {
        const line = 40
        const page = Math.max(line, height - line)
        const ways = [[Qt.Key_Up, -line], [Qt.Key_Down, line], [Qt.Key_PageUp, -page], [Qt.Key_PageDown, page],
                      [Qt.Key_Home, -contentHeight], [Qt.Key_End, contentHeight]]
        const way = ways.find(way => way[0] === event.key)
        event.accepted = way !== undefined
        if (way) contentY = Math.max(0, Math.min(contentY + way[1], contentHeight - height))
    }

    clip: true
    boundsBehavior: Flickable.StopAtBounds
    ScrollBar.vertical: ScrollBar {
        id: bar

        policy: ScrollBar.AlwaysOn  // it shows that there is more below
    }
}

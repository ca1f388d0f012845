import QtQuick
import QtQuick.Controls
import Brivanta.Style

/// A page that is longer than its window: the default children, one below the other. What the keyboard leads to is
/// always in sight, and so is the line that is being written.
Flickable {
    id: scroller

    default property alias content: page.data
    property int maximumWidth: 1120
    property int margin: 28
    readonly property Item focusedItem: Window.activeFocusItem
    /// The last one on the page. Other windows and what lies in front of the page give the keyboard back to it.
    property Item lastFocused

    function isIn(place: Item, item: Item): bool {
        return item !== null && (item === place || isIn(place, item.parent))
    }
    function isOnPage(item: Item): bool {
        return isIn(page, item)
    }
    /// Scrolls no further than it takes to show this part of an item with some room around it.
    function reveal(item: Item, part: rect) {
        const top = item.mapToItem(page, part.x, part.y).y + page.y - margin
        const bottom = top + part.height + 2 * margin
        if (top < contentY || bottom - top > height) {
            contentY = Math.max(0, top)
        } else if (bottom > contentY + height) {
            contentY = bottom - height
        }
    }
    function centre(item: Item) {
        const middle = item.mapToItem(page, 0, item.height / 2).y + page.y
        movement.to = Math.max(0, Math.min(middle - height / 2, contentHeight - height))
        movement.restart()
    }

    contentHeight: page.height + 2 * margin
    clip: true
    boundsBehavior: Flickable.StopAtBounds
    ScrollBar.vertical: ScrollBar {}

    onFocusedItemChanged: {
        if (!isOnPage(focusedItem)) {
            const isAway = focusedItem === null || focusedItem === Window.contentItem || isIn(Overlay.overlay, focusedItem)
            if (!isAway) lastFocused = null
            return
        }
        const isBack = focusedItem === lastFocused
        lastFocused = focusedItem
        // Not every item knows the reason
        const isLed = [undefined, Qt.TabFocusReason, Qt.BacktabFocusReason, Qt.ShortcutFocusReason]
        if (isBack || movement.running || !isLed.includes(focusedItem.focusReason)) return
        const isText = focusedItem.cursorRectangle !== undefined
        reveal(focusedItem, isText ? focusedItem.cursorRectangle : Qt.rect(0, 0, focusedItem.width, focusedItem.height))
    }

    Connections {
        target: scroller.focusedItem
        ignoreUnknownSignals: true
        function onCursorRectangleChanged() {
            const item = scroller.focusedItem
            if (!movement.running && scroller.isOnPage(item)) scroller.reveal(item, item.cursorRectangle)
        }
    }
    NumberAnimation {
        id: movement

        target: scroller
        property: "contentY"
        duration: 240
        easing.type: Easing.InOutQuad
    }
    // A click beside the controls ends what they were doing
    TapHandler {
        onTapped: scroller.forceActiveFocus()
    }
    Column {
        id: page

        x: Math.max(scroller.margin, (parent.width - scroller.maximumWidth) / 2)
        y: scroller.margin
        width: parent.width - 2 * x
        spacing: 24
    }
}

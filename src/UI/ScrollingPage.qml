import QtQuick
import QtQuick.Controls
import Brivanta.Style

/// A page that is longer than its window: the default children, one below the other. What the keyboard leads to is
/// always in sight, and so is the line that is being written. What the user works at keeps its place when something
/// comes or goes above it.
Flickable {
    id: scroller

    default property alias content: page.data
    property int maximumWidth: 1120
    property int margin: 28
    readonly property Item focusedItem: Window.activeFocusItem
    /// The last one on the page. Other windows and what lies in front of the page give the keyboard back to it.
    property Item lastFocused
    /// What was last pressed or led to, and at which height it was, if the page were not scrolled
    property Item held
    property real heldAt
    /// It moves when one of these does: itself and what is around it. Above the page something may come, too.
    property var heldParts: []
    /// Whether there may be a gap above the page, in place of what has gone from its beginning
    property bool leavesGap: false
    property real gap: 0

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
    function heightOf(item: Item): real {
        return y + item.mapToItem(page, 0, 0).y
    }
    function hold(item: Item) {
        const parts = [scroller]
        for (let part = item; part && part !== page; part = part.parent) parts.push(part)
        held = item
        heldAt = heightOf(item)
        heldParts = parts
    }
    /// For a page that takes the place of another one: `item` comes to where it was there, before anybody sees it
    /// elsewhere or clicks on something else in its place.
    function arrive(top: real, item: Item, height: real) {
        const kept = held
        held = null
        follow(top)
        settle(item)
        follow(item.mapToItem(null, 0, 0).y - height)
        if (kept) hold(kept)
    }
    /// Shows the whole of something that has just come.
    function present(item: Item) {
        settle(item)
        reveal(item, Qt.rect(0, 0, item.width, item.height))
    }
    /// Gives it its place at once.
    function settle(item: Item) {
        let before = NaN
        for (let pass = 0; pass < 10 && item.mapToItem(null, 0, 0).y !== before; ++pass) {
            before = item.mapToItem(null, 0, 0).y
            layOut(parent)
        }
    }
    function layOut(item: Item) {
        for (let i = 0; i < item.children.length; ++i) {
            if (item.children[i].visible) layOut(item.children[i])
        }
        item.ensurePolished()
    }
    /// The page has become longer or shorter by so much above what stays in place.
    function follow(distance: real) {
        const top = contentY - gap + distance
        gap = leavesGap ? Math.max(0, -top) : 0
        contentY = Math.max(0, top)
    }
    /// Whoever scrolls looks for something else. What is in sight moves only if the gap is, too.
    function closeGap() {
        follow(0)
        gap = 0
    }
    function keepHeld() {
        if (!held) return
        const pushed = heightOf(held) - heldAt
        const isBelow = heldAt - y + page.y >= contentY + height  // what is in sight stays there then
        heldAt += pushed
        // Nobody looks at what has gone itself, as a message does with the button in it.
        if (!isBelow && held.visible && !movement.running) follow(pushed)
    }
    function innermostAt(item: Item, place: point): Item {
        const child = item.childAt(place.x, place.y)
        return child ? innermostAt(child, item.mapToItem(child, place)) : item
    }
    function centre(item: Item) {
        const middle = item.mapToItem(page, 0, item.height / 2).y + page.y
        movement.to = Math.max(0, Math.min(middle - height / 2, contentHeight - height))
        movement.restart()
    }

    contentHeight: page.height + gap + 2 * margin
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
        hold(focusedItem)
        // Not every item knows the reason
        const isLed = [undefined, Qt.TabFocusReason, Qt.BacktabFocusReason, Qt.ShortcutFocusReason]
        if (isBack || movement.running || !isLed.includes(focusedItem.focusReason)) return
        const isText = focusedItem.cursorRectangle !== undefined
        reveal(focusedItem, isText ? focusedItem.cursorRectangle : Qt.rect(0, 0, focusedItem.width, focusedItem.height))
    }

    Instantiator {
        model: scroller.heldParts
        delegate: Connections {
            required property Item modelData

            target: modelData
            function onYChanged() {
                scroller.keepHeld()
            }
        }
    }
    Connections {
        target: UserHands
        function onPressed(window: QtObject, place: point) {
            if (window !== scroller.Window.window) return
            const onPage = page.mapFromItem(null, place)
            if (page.contains(onPage)) scroller.hold(scroller.innermostAt(page, onPage))
        }
    }
    Connections {
        target: scroller.focusedItem
        ignoreUnknownSignals: true
        function onCursorRectangleChanged() {
            const item = scroller.focusedItem
            if (!movement.running && scroller.isOnPage(item)) scroller.reveal(item, item.cursorRectangle)
        }
    }
    onMovementEnded: closeGap()
    NumberAnimation {
        id: movement

        target: scroller
        property: "contentY"
        duration: 240
        easing.type: Easing.InOutQuad
    }
    // What is in sight may close up once nobody is about to write or click there.
    Timer {
        id: rest

        interval: 1000
        running: scroller.gap > 0 && !UserHands.areBusy
        onTriggered: {
            scroller.follow(0)
            closing.restart()
        }
    }
    HoverHandler {
        // The point itself changes each time that something is drawn
        readonly property point place: point.scenePosition

        onPlaceChanged: if (rest.running) rest.restart()
    }
    NumberAnimation {
        id: closing

        target: scroller
        property: "gap"
        to: 0
        duration: 240
        easing.type: Easing.InOutQuad
    }
    // At the beginning nothing moves any more
    WheelHandler {
        blocking: false
        onWheel: event => { if (event.angleDelta.y > 0 && scroller.atYBeginning) scroller.closeGap() }
    }
    // A click beside the controls ends what they were doing
    TapHandler {
        onTapped: scroller.forceActiveFocus()
    }
    Column {
        id: page

        x: Math.max(scroller.margin, (parent.width - scroller.maximumWidth) / 2)
        y: scroller.margin + scroller.gap
        width: parent.width - 2 * x
        spacing: 24
    }
}

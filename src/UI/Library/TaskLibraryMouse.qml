import QtQuick
import QtQuick.Controls
import Brivanta.Style
import Brivanta.UI

/// Lies behind the rows of the task library and takes what their buttons leave: clicks, and tasks that are dragged.
MouseArea {
    id: mouse

    required property ListView list
    required property TaskLibraryRows rows
    readonly property bool isDragging: draggedIndex >= 0

    property int pressedIndex: -1
    property real pressedY
    /// A selected task may be the handle of all selected ones: they stay selected until the button is released.
    property bool selectsOnRelease: false

    property int draggedIndex: -1
    property int dropIndex: -1
    property real pointerY  ///< in the list, wherever it is scrolled

    signal menuRequested(int index)

    function follow() {
        const y = pointerY + list.contentY
        const index = list.indexAt(list.width / 2, y)
        const row = list.itemAtIndex(index)
        const gap = row ? index + (y > row.y + row.height / 2 ? 1 : 0) : y < 0 ? 0 : list.count
        dropIndex = rows.dropIndex(draggedIndex, gap)
    }
    function endDrag() {
        pressedIndex = -1  // another task may be in this row now
        draggedIndex = -1
        selectsOnRelease = false
    }

    parent: list.contentItem
    z: -1
    y: list.originY
    width: list.width
    height: Math.max(list.contentHeight, list.height)
    acceptedButtons: Qt.LeftButton | Qt.RightButton
    preventStealing: true

    onPressed: event => {
        list.forceActiveFocus(Qt.MouseFocusReason)
        pressedY = event.y
        pressedIndex = list.indexAt(list.width / 2, event.y + y)
        if (!rows.isTask(pressedIndex)) return
        const isSelected = list.itemAtIndex(pressedIndex).row.isSelected
        if (event.button === Qt.RightButton) {
            if (!isSelected) rows.select(pressedIndex, Qt.NoModifier)
            menuRequested(pressedIndex)
        } else if (isSelected && event.modifiers === Qt.NoModifier) {
            selectsOnRelease = true
        } else {
            rows.select(pressedIndex, event.modifiers)
        }
    }
    onPositionChanged: event => {
        pointerY = event.y + y - list.contentY
        if (!isDragging && event.buttons & Qt.LeftButton && rows.canMove(pressedIndex)
                && Math.abs(event.y - pressedY) > Qt.styleHints.startDragDistance) {
            draggedIndex = pressedIndex
        }
        if (isDragging) follow()
    }
    onReleased: {
        if (isDragging) rows.drop(draggedIndex, dropIndex)
        else if (selectsOnRelease) rows.select(pressedIndex, Qt.NoModifier)
        endDrag()
    }
    onCanceled: endDrag()

    Connections {
        target: mouse.rows

        function onRowsInserted() { mouse.endDrag() }
        function onRowsRemoved() { mouse.endDrag() }
    }
    // Scrolls while the pointer is at an end of the list
    Timer {
        interval: 16
        repeat: true
        running: mouse.isDragging
        onTriggered: {
            const list = mouse.list
            const edge = 24
            const step = mouse.pointerY < edge ? -6 : mouse.pointerY > list.height - edge ? 6 : 0
            const top = list.originY - list.topMargin
            const bottom = list.originY + list.contentHeight + list.bottomMargin - list.height
            if (step === 0 || bottom < top) return
            list.contentY = Math.max(top, Math.min(bottom, list.contentY + step))
            mouse.follow()
        }
    }
    // Where the task lands
    Rectangle {
        readonly property Item nextRow: mouse.isDragging ? mouse.list.itemAtIndex(mouse.dropIndex) : null
        readonly property Item lastRow: mouse.isDragging ? mouse.list.itemAtIndex(mouse.dropIndex - 1) : null

        parent: mouse.list.contentItem
        z: 2
        x: 14
        y: nextRow ? nextRow.y - 2 : lastRow ? lastRow.y + lastRow.height : 0
        width: mouse.list.width - 28
        height: 2
        radius: 1
        color: Theme.accent
        visible: nextRow || lastRow
    }
}

import QtQuick
import QtQuick.Controls
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The tasks, and above them the background jobs that have none. Tasks are selected by mouse and keyboard as files are,
/// and dragged into another order.
ListView {
    id: list

    required property AppModel app
    readonly property int taskCount: rows.taskCount

    /// The place of the keyboard is marked only while it is used.
    property bool isUsedByKeyboard: false

    /// The row that had it is gone, as that of a recording which has become a task.
    readonly property bool hasKeyboardAtNoRow: Window.activeFocusItem === list

    property real heightBefore: 0

    function showCurrent() {
        // What moved away under the pointer would be dragged. Without a height, any row would come to the top.
        if (!mouse.pressed && height > 0) positionViewAtIndex(rows.currentIndex, ListView.Contain)
    }
    function goToCurrent() {
        if (hasKeyboardAtNoRow && currentItem) currentItem.focus = true
    }
    function isInSight(row: var, height: real): bool {
        return row && row.y + row.height > contentY && row.y < contentY + height
    }
    function openMenuBelow(index: int) {
        if (!rows.isTask(index)) return
        positionViewAtIndex(index, ListView.Contain)
        const row = itemAtIndex(index)
        if (!row) return
        menu.task = row.row
        menu.popup(row, 24, row.height)
    }

    /// Says what one otherwise sees. The same may be said twice.
    function tell(message: string) {
        news.text = ""
        news.text = message
    }
    function tellPlace() {
        if (rows.isTask(rows.currentIndex)) tell(placeOf(rows.currentIndex))
    }
    function placeOf(index: int): string {
        return ScreenReader.placeOf(index - (count - taskCount), taskCount)
    }
    function tellSelection() {
        tell(AppText.bilingual("已选择 %1 个工作包",
                               rows.selectedCount === 1 ? "1 work bundle selected" : "%1 work bundles selected",
                               [rows.selectedCount]))
    }

    function goToName(event: var): bool {
        const found = event.text ? keys.find(event.text, event.modifiers, rows.titles(), rows.currentIndex) : -1
        if (found >= 0) rows.select(found, Qt.NoModifier)
        return found >= 0
    }

    onHasKeyboardAtNoRowChanged: Qt.callLater(goToCurrent)
    // Whoever comes back is at the task again, not at a button that they passed
    onActiveFocusChanged: if (!activeFocus && currentItem) currentItem.focus = true

    // The current row is in sight from the start, and stays there when the window becomes lower.
    onHeightChanged: {
        if (heightBefore <= 0 || isInSight(currentItem, heightBefore)) Qt.callLater(showCurrent)
        heightBefore = height
    }

    clip: true
    topMargin: 6
    bottomMargin: 6
    spacing: 2
    activeFocusOnTab: true
    currentIndex: rows.currentIndex  // has the keyboard, so that screen readers say it
    keyNavigationEnabled: false
    highlightFollowsCurrentItem: false
    boundsBehavior: Flickable.StopAtBounds
    ScrollBar.vertical: ScrollBar {}
    Accessible.role: Accessible.List
    Accessible.name: AppText.bilingual("工作包", "Work Bundles")

    model: TaskLibraryRows {
        id: rows

        app: list.app
        onCurrentChanged: Qt.callLater(list.showCurrent)  // it may have been chosen elsewhere
    }
    delegate: Loader {
        id: place

        required property int index
        required property var row

        width: ListView.view.width
        ListView.onAdd: appearance.start()
        sourceComponent: row.isTask ? task : job

        NumberAnimation {
            id: appearance

            target: place
            property: "opacity"
            from: 0
            to: 1
            duration: 180
        }
        Component {
            id: task

            TaskRowView {
                opacity: mouse.isDragging && row.isSelected ? 0.5 : 1
                row: place.row
                position: list.placeOf(place.index)
                obstacle: rows.obstacle
                renamingObstacle: rows.renamingObstacle
                isOnlySelected: row.isSelected && list.app.selection.isShowingTask
                hasFocus: list.activeFocus
                focus: true
                isCurrent: hasFocus && list.isUsedByKeyboard && rows.currentIndex === place.index
                onSelectRequested: rows.select(place.index, Qt.NoModifier)
                onRenameRequested: name => list.app.revisions.renameTask(place.row.id, name)
                onRenamingEnded: forceActiveFocus()
                onPinRequested: list.app.library.toggleTaskPinned(place.row.id)
                onResumeRequested: list.app.worker.resumeBackgroundJob(place.row.job.id)
            }
        }
        Component {
            id: job

            BackgroundJobRowView {
                row: place.row
                focus: true
                onShowRequested: list.app.unfinishedRecordings.showBackgroundJob(place.row.id)
                onResumeRequested: list.app.worker.resumeBackgroundJob(place.row.id)
            }
        }
    }
    footer: taskCount === 0 ? hint : null

    Component {
        id: hint

        Label {
            width: ListView.view.width
            padding: 14
            topPadding: 8
            text: AppText.bilingual("完成的工作包会出现在这里", "Completed bundles appear here")
            font: Theme.callout
            color: Theme.secondaryText
            wrapMode: Text.Wrap
        }
    }

    // Only for rows that change their place: the place of a new row is not sure before its text is laid out.
    move: SlideTransition {}
    moveDisplaced: SlideTransition {}
    removeDisplaced: SlideTransition {}

    component SlideTransition: Transition {
        NumberAnimation {
            property: "y"
            duration: 180
            easing.type: Easing.InOutQuad
        }
    }

    ListKeys {
        id: keys
    }
    Keys.onPressed: event => {
        const extending = event.modifiers & Qt.ShiftModifier
        const moving = event.modifiers & Qt.AltModifier
        const current = rows.currentIndex
        const selected = rows.selectedCount
        const distance = keys.distance(event.key, count, height / ((currentItem?.height ?? height) + spacing))
        if (event.matches(StandardKey.SelectAll)) rows.selectAll()
        else if (event.key === Qt.Key_Up && moving) rows.drop(current, current - 1)
        else if (event.key === Qt.Key_Down && moving) rows.drop(current, current + 2)
        else if (distance) rows.step(distance, extending)
        else if (goToName(event)) {}
        else if ([Qt.Key_Space, Qt.Key_Return, Qt.Key_Enter].includes(event.key)) {
            // One that is held down was meant for the question before
            if (!event.isAutoRepeat) rows.select(current, event.modifiers)
        }
        else if (event.key === Qt.Key_Delete) rows.deleteSelected()
        else if (event.key === Qt.Key_Menu || event.key === Qt.Key_F10 && extending) openMenuBelow(current)
        else return
        if (moving) Qt.callLater(tellPlace)
        else if (event.modifiers & (Qt.ShiftModifier | Qt.ControlModifier) && rows.selectedCount !== selected) Qt.callLater(tellSelection)
        event.accepted = true
        isUsedByKeyboard = true
        positionViewAtIndex(rows.currentIndex, ListView.Contain)
    }

    ReadingOrder {
        rows: list.contentItem
        model: rows
    }
    Announcement {
        id: news

        parent: list
        width: 1
        height: 1
        clip: true
        color: "transparent"
    }
    Connections {
        target: list.app.library
        function onPinned(isPinned: bool) {
            list.tell(isPinned ? AppText.bilingual("已置顶", "Pinned") : AppText.bilingual("已取消置顶", "Unpinned"))
        }
        function onDeleted(count: int, isPermanent: bool) {
            if (count === 0) return
            list.tell(isPermanent
                      ? AppText.bilingual("已永久删除 %1 个工作包。",
                                          count === 1 ? "1 work bundle deleted permanently."
                                                      : "%1 work bundles deleted permanently.", [count])
                      : AppText.bilingual("已将 %1 个工作包移到废纸篓。",
                                          count === 1 ? "1 work bundle moved to the trash."
                                                      : "%1 work bundles moved to the trash.", [count]))
        }
    }
    TaskLibraryMouse {
        id: mouse

        list: list
        rows: rows
        onPressed: list.isUsedByKeyboard = false
        onMenuRequested: index => {
            menu.task = list.itemAtIndex(index).row
            menu.popup()
        }
    }
    TaskMenu {
        id: menu

        app: list.app
    }
}

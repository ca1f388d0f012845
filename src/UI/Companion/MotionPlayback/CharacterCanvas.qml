import QtQuick
import Brivanta.UI

/// A character that plays, whose notebook and badge can also be reached by the keyboard and a screen reader.
OrvelFrameCanvasView {
    id: canvas

    /// What a screen reader calls the objects
    property string folderText: AppText.bilingual("文件夹", "Folder")
    property string badgeText: AppText.bilingual("工牌", "Badge")
    readonly property alias pointer: pointer

    component ObjectButton: Item {
        required property rect frame
        required property int target
        required property string name

        function press() {
            canvas.objectAction(target)
        }

        x: frame.x
        y: frame.y
        width: frame.width
        height: frame.height
        visible: width > 0
        activeFocusOnTab: true
        onActiveFocusChanged: canvas.setFocusedTarget(activeFocus ? target : OrvelFrameCanvasView.None)
        Accessible.role: Accessible.Button
        Accessible.name: name
        Accessible.focusable: true
        Accessible.onPressAction: press()
        Keys.onSpacePressed: press()
        Keys.onReturnPressed: press()
        Keys.onEnterPressed: press()
    }

    Accessible.role: Accessible.Grouping
    HoverHandler {
        id: pointer

        cursorShape: canvas.hoveredTarget > OrvelFrameCanvasView.Body ? Qt.PointingHandCursor : Qt.ArrowCursor
    }

    ObjectButton {
        frame: canvas.badgeFrame
        target: OrvelFrameCanvasView.Badge
        name: canvas.badgeText
    }
    ObjectButton {
        frame: canvas.notebookFrame
        target: OrvelFrameCanvasView.Notebook
        name: canvas.folderText
    }
}

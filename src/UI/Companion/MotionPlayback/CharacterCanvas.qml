import QtQuick
import Brivanta.UI

/// A character that plays, whose notebook and badge can also be reached by the keyboard and a screen reader.
OrvelFrameCanvasView {
    id: canvas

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

    ObjectToolTip {
        character: canvas
        object: ["", "", "notebook", "badge"][canvas.hoveredTarget]
        frame: object === "badge" ? canvas.badgeFrame : canvas.notebookFrame
    }

    ObjectButton {
        frame: canvas.badgeFrame
        target: OrvelFrameCanvasView.Badge
        name: AppText.bilingual("工牌", "Badge")
    }
    ObjectButton {
        frame: canvas.notebookFrame
        target: OrvelFrameCanvasView.Notebook
        name: AppText.bilingual("文件夹", "Folder")
    }
}

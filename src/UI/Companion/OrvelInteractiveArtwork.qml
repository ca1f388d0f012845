import QtQuick
import Brivanta.Style
import Brivanta.UI

/// The character itself. It can be dragged; a click on its notebook or its badge is an action.
Item {
    id: artwork

    required property OrvelCompanionWindowController companion
    required property bool blends
    readonly property alias picture: drawn
    readonly property OrvelArtworkMotion motion: companion.motion

    /// The one that a click at this place would be for.
    function objectAt(place: point): string {
        const object = drawn.objectAt(place.x, place.y)
        return isEnabled(object) ? object : ""
    }
    function isEnabled(object: string): bool {
        return object === "badge" ? companion.content.isBadgeEnabled : companion.content.isFolderEnabled
    }
    function act(object: string) {
        if (object === "notebook") companion.notebookPressed()
        if (object === "badge") companion.badgePressed()
    }
    function noteHover(object: string) {
        mouse.cursorShape = object ? Qt.PointingHandCursor : Qt.ArrowCursor
        motion.hoveredControl = object
        drawn.highlight(object, 0.58)
    }

    component ObjectButton: Item {
        required property rect frame
        required property string object

        x: frame.x
        y: frame.y
        width: frame.width
        height: frame.height
        visible: width > 0 && artwork.isEnabled(object)
        Accessible.role: Accessible.Button
        Accessible.onPressAction: artwork.act(object)
    }

    transform: Matrix4x4 {
        matrix: artwork.motion.matrix
    }
    onWidthChanged: motion.size = Qt.size(width, height)
    onHeightChanged: motion.size = Qt.size(width, height)
    Accessible.role: Accessible.Graphic
    Accessible.name: AppText.bilingual("岚序，数字实习生", "Pemble, digital intern")
    Accessible.description: AppText.bilingual("按住人物可以拖动到屏幕任意位置",
                                              "Drag the character to any position on screen")

    CharacterPicture {
        id: lastPicture

        anchors.fill: parent
        blends: artwork.blends
        opacity: 1 - drawn.opacity
        visible: opacity > 0
    }
    CharacterPicture {
        id: drawn

        anchors.fill: parent
        blends: artwork.blends
        name: artwork.motion.assetName
        onNameChanged: {
            lastPicture.name = shownName
            shownName = name
            if (artwork.blends && !DesktopAppearance.reducesMotion) fade.restart()
        }

        property string shownName

        NumberAnimation on opacity {
            id: fade

            running: false
            from: 0
            to: 1
            duration: 150
            easing.type: Easing.InOutQuad
        }
        ObjectButton {
            frame: drawn.notebookFrame
            object: "notebook"
            Accessible.name: AppText.bilingual("岚序的工作安排笔记本", "Pemble's work arrangement notebook")
            Accessible.description: AppText.bilingual("打开包含工作包和设置的唯一工作台",
                                                      "Open the single workbench containing work bundles and settings")
        }
        ObjectButton {
            frame: drawn.badgeFrame
            object: "badge"
            Accessible.name: AppText.bilingual("岚序 Pemble 的工牌", "Pemble's employee badge")
            Accessible.description: AppText.bilingual("打开可关闭的岚序使用介绍", "Open Pemble's closable introduction")
        }
    }
    ObjectToolTip {
        character: drawn
        object: artwork.motion.pressedControl ? "" : artwork.motion.hoveredControl
        frame: object === "badge" ? drawn.badgeFrame : drawn.notebookFrame
    }
    MouseArea {
        id: mouse

        anchors.fill: parent
        hoverEnabled: true
        onPressed: event => {
            artwork.motion.pressedControl = artwork.objectAt(Qt.point(event.x, event.y))
            drawn.highlight(artwork.motion.pressedControl, 0.75)
            artwork.companion.beginDrag()
        }
        onPositionChanged: event => {
            if (pressed) {
                artwork.companion.drag()
            } else {
                artwork.noteHover(artwork.objectAt(Qt.point(event.x, event.y)))
            }
        }
        onReleased: event => {
            const object = artwork.motion.pressedControl
            artwork.motion.pressedControl = ""
            artwork.noteHover("")
            const hasMoved = artwork.companion.endDrag()
            if (!hasMoved && object === artwork.objectAt(Qt.point(event.x, event.y))) artwork.act(object)
        }
        onCanceled: {
            artwork.motion.pressedControl = ""
            artwork.companion.endDrag()
        }
        onExited: artwork.noteHover("")
    }
}

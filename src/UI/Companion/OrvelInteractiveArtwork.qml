import QtQuick
import Brivanta.Style
import Brivanta.UI

/// The character as a still picture, which shows what it does or feels. The pointer can rest on its notebook and its
/// badge.
Item {
    id: artwork

    required property OrvelCompanionWindowController companion
    required property bool blends
    required property bool isHeld
    /// What a screen reader calls the notebook
    required property string folderText
    readonly property alias picture: drawn
    readonly property alias pointer: pointer
    readonly property rect notebookFrame: drawn.notebookFrame
    readonly property rect badgeFrame: drawn.badgeFrame
    /// It is known where the notebook and the badge are.
    readonly property bool hasObjects: drawn.notebookFrame.width > 0 || drawn.badgeFrame.width > 0
    readonly property OrvelArtworkMotion motion: companion.motion
    readonly property string hovered: pointer.hovered ? objectAt(pointer.point.position) : ""

    /// By the keyboard or a screen reader.
    signal acted(string object)

    /// The one that a click at this place would be for.
    function objectAt(place: point): string {
        const object = drawn.objectAt(place.x, place.y)
        return isEnabled(object) ? object : ""
    }
    function isEnabled(object: string): bool {
        return object === "badge" ? companion.content.isBadgeEnabled : companion.content.isFolderEnabled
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
        Accessible.onPressAction: artwork.acted(object)
    }

    Binding {
        target: artwork.motion
        property: "hoveredControl"
        value: artwork.hovered
    }
    Binding {
        target: artwork.motion
        property: "pressedControl"
        value: artwork.isHeld ? artwork.hovered : ""
    }
    Accessible.role: Accessible.Graphic
    Accessible.name: AppText.bilingual("岚序，数字实习生", "Pemble, digital intern")
    Accessible.description: AppText.bilingual("按住人物可以拖动到屏幕任意位置",
                                              "Drag the character to any position on screen")

    // The new picture lies whole on the last one, which goes beneath it.
    CharacterPicture {
        id: lastPicture

        anchors.fill: parent
        blends: artwork.blends
        opacity: 0
        visible: opacity > 0

        NumberAnimation on opacity {
            id: fade

            running: false
            from: 1
            to: 0
            duration: 150
            easing.type: Easing.InOutQuad
        }
    }
    CharacterPicture {
        id: drawn

        property string shownName

        anchors.fill: parent
        blends: artwork.blends
        name: artwork.motion.assetName
        onNameChanged: {
            if (name === shownName) return  // it has another size
            lastPicture.name = shownName
            shownName = name
            if (artwork.blends && !DesktopAppearance.reducesMotion) fade.restart()
        }

        readonly property string light: artwork.hovered
        onLightChanged: highlight(light, 0.58)

        ObjectButton {
            frame: drawn.notebookFrame
            object: "notebook"
            Accessible.name: artwork.folderText
            Accessible.description: AppText.bilingual("打开包含工作包和设置的唯一工作台",
                                                      "Open the single workbench containing work bundles and settings")
        }
        ObjectButton {
            frame: drawn.badgeFrame
            object: "badge"
            Accessible.name: artwork.companion.content.badgeText || AppText.bilingual("工牌", "Badge")
            Accessible.description: AppText.bilingual("打开可关闭的岚序使用介绍", "Open Pemble's closable introduction")
        }
    }
    HoverHandler {
        id: pointer

        cursorShape: artwork.hovered ? Qt.PointingHandCursor : Qt.ArrowCursor
    }
}

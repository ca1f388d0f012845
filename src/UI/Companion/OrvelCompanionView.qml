import QtQuick
import Brivanta.Style
import Brivanta.UI

/// All that the character is on the desktop: the figure, moving or still, with the bubble over its head, the badge that is
/// left of it at the screen's edge, and the badge of a recording.
OrvelCompanionPanel {
    id: panel

    required property OrvelCompanionWindowController companion

    readonly property alias canvas: canvas
    readonly property CharacterPicture still: artwork.picture
    readonly property alias badge: badge
    readonly property CharacterPicture recordingBadge: recording.picture
    readonly property rect card: bubble.visible ? Qt.rect(bubble.x, bubble.y, bubble.width, bubble.height)
                                                : Qt.rect(0, 0, 0, 0)
    /// The one of the figure's two drawings that is seen. The other one goes beneath it.
    property Item drawing: artwork
    readonly property Item wantedDrawing: companion.isPlayed && canvas.hasPicture ? canvas : artwork
    readonly property string hovered: drawing === canvas ? ["", "", "notebook", "badge"][canvas.hoveredTarget] : artwork.hovered
    /// What the folder is for: it opens the main window, where work is assigned. Else why that can't be done now.
    readonly property string folderText: companion.content.isArrangeWorkEnabled
        ? AppText.bilingual("打开工作台安排工作", "Open the workbench to assign work") : companion.content.arrangeWorkTitle
    /// On the way to the edge the figure turns from 0 to 1 into its badge.
    readonly property real badgeShare: {
        const share = Math.max(0, Math.min(1, (160 - form.height) / 48))
        return blends ? share : Math.round(share)
    }

    /// The object at this place of the panel that a click would be for, "notebook" or "badge"; else empty.
    function objectAt(place: point): string {
        const there = figure.mapFromItem(null, place.x, place.y)
        return drawing === canvas ? ["", "", "notebook", "badge"][canvas.target(there)] : artwork.objectAt(there)
    }
    function act(object: string) {
        if (object === "notebook") companion.notebookPressed()
        if (object === "badge") companion.badgePressed()
    }

    onWantedDrawingChanged: {
        if (wantedDrawing === drawing) return
        const last = drawing
        fade.complete()
        drawing = wantedDrawing
        drawing.opacity = 1
        fade.target = last
        fade.restart()
        companion.noteDrawing()
    }
    onCardChanged: companion.noteDrawing()
    onFormChanged: companion.noteDrawing()
    onBadgeShareChanged: companion.noteDrawing()
    onClicked: place => {
        if (isRecording) {
            companion.tapEdge()
        } else if (drawing === artwork && !artwork.hasObjects) {
            companion.openBubble()  // there is no telling what was hit
        } else {
            act(objectAt(place))
        }
    }

    NumberAnimation {
        id: fade

        property: "opacity"
        to: 0
        duration: panel.blends && !DesktopAppearance.reducesMotion ? 150 : 0
    }
    Item {
        id: figure

        x: panel.stage.x
        y: panel.stage.y
        width: panel.stage.width
        height: panel.stage.height
        visible: !panel.isRecording && panel.badgeShare < 1
        scale: height > 0 ? panel.form.height / height : 1
        transformOrigin: panel.isAtLeft ? Item.Left : Item.Right

        Item {
            anchors.fill: parent
            transform: Matrix4x4 {
                matrix: panel.companion.motion.matrix
            }
            onWidthChanged: panel.companion.motion.size = Qt.size(width, height)
            onHeightChanged: panel.companion.motion.size = Qt.size(width, height)

            OrvelInteractiveArtwork {
                id: artwork

                anchors.fill: parent
                z: panel.drawing === artwork ? 1 : 0
                visible: opacity > 0
                companion: panel.companion
                blends: panel.blends
                isHeld: panel.isHeld
                folderText: panel.folderText
                onActed: object => panel.act(object)
            }
            CharacterCanvas {
                id: canvas

                anchors.fill: parent
                z: panel.drawing === canvas ? 1 : 0
                opacity: 0
                visible: opacity > 0 || panel.companion.isPlayed
                smooth: figure.scale !== 1 || !panel.companion.motion.matrix.fuzzyEquals(Qt.matrix4x4())
                blends: panel.blends
                isHeld: panel.isHeld
                folderText: panel.folderText
                badgeText: panel.companion.content.badgeText || AppText.bilingual("工牌", "Badge")
                onFrameCommitted: panel.companion.noteDrawing()
                onObjectAction: target => panel.act(["", "", "notebook", "badge"][target])
                Accessible.name: AppText.bilingual("岚序桌面待命", "Pemble on the Desktop")
                Accessible.description: AppText.bilingual("点按工牌或文件夹；拖到屏幕左右边缘收纳。",
                                                          "Click the badge or the folder; drag to the left or right edge to dock.")
            }
        }
    }
    ObjectToolTip {
        readonly property bool isOnBadge: object === "badge"
        readonly property var content: panel.companion.content

        character: panel.drawing
        object: panel.isHeld || !figure.visible ? "" : panel.hovered
        frame: isOnBadge ? character.badgeFrame : character.notebookFrame
        title: isOnBadge ? content.badgeText : panel.folderText
        symbol: isOnBadge ? "person.text.rectangle" : content.arrangeWorkSystemImage
        text: isOnBadge ? AppText.bilingual("查看岚序的介绍和帮助", "View Pemble's introduction and help") : ""
    }
    ObjectToolTip {
        readonly property point pointer: panel.drawing.pointer.point.position

        character: panel.drawing
        object: character.pointer.hovered && !panel.hovered && !panel.isHeld && !bubble.visible ? "figure" : ""
        frame: Qt.rect(pointer.x, pointer.y, 0, 20)
        text: AppText.bilingual("拖到屏幕左右边缘收纳", "Drag to the left or right edge to dock")
    }
    OrvelIdleBadgeView {
        id: badge

        x: panel.form.x
        y: panel.form.y
        width: panel.form.width
        height: panel.form.height
        visible: !panel.isRecording && panel.badgeShare > 0
        opacity: panel.badgeShare
        isAtLeft: panel.isAtLeft
        isHighlighted: panel.isNear
        blends: panel.blends
        Accessible.role: Accessible.Button
        Accessible.name: AppText.bilingual("唤出实习生", "Call the Intern")
        Accessible.description: AppText.bilingual("点按展开人物；拖离屏幕边缘恢复桌面待命。",
                                                  "Click to open the character; drag away from the edge to let it stand free.")
        Accessible.onPressAction: panel.open()
    }
    OrvelEdgeBadgeView {
        id: recording

        x: panel.form.x
        y: panel.form.y
        width: 160
        height: 74
        visible: panel.isRecording
        companion: panel.companion
        blends: panel.blends
        isHeld: panel.isHeld
    }
    OrvelContextBubble {
        id: bubble

        x: figure.x + 9
        // At the upper edge of the screen it covers the character's hair.
        y: Math.max(figure.y - height - 4, panel.room.y + 7)
        width: figure.width - 18
        visible: figure.visible && opacity > 0
        isShown: panel.companion.content.showsBubble && panel.badgeShare === 0
        isHeld: panel.isHeld
        companion: panel.companion
        blends: panel.blends
    }
    Connections {
        target: panel.still
        function onPictureChanged() {
            panel.companion.noteDrawing()
        }
    }
    Connections {
        target: panel.recordingBadge
        function onPictureChanged() {
            panel.companion.noteDrawing()
        }
    }
}

import QtQuick
import Brivanta.UI

/// The companion's panel: the character with the bubble over its head, or the badge at the screen's edge.
Panel {
    id: panel

    required property OrvelCompanionWindowController companion

    /// Of the character or the badge. The window itself gets its new size a moment later.
    property size frameSize
    readonly property bool isAtEdge: companion.edge !== ""
    /// What is drawn, for the outline: a picture, and a card with round corners.
    readonly property CharacterPicture figure: isAtEdge ? badge.picture : artwork.picture
    readonly property rect card: !isAtEdge && companion.content.showsBubble
                                 ? Qt.rect(bubble.x, bubble.y, bubble.width, bubble.height) : Qt.rect(0, 0, 0, 0)

    onCardChanged: companion.updateOutline()
    onFigureChanged: companion.updateOutline()
    Connections {
        target: panel.figure
        function onPictureChanged() {
            panel.companion.updateOutline()
        }
    }

    Item {
        id: stage

        x: 16
        y: panel.isAtEdge ? 16 : 130
        width: panel.frameSize.width
        height: panel.frameSize.height

        OrvelInteractiveArtwork {
            id: artwork

            anchors.fill: parent
            visible: !panel.isAtEdge
            companion: panel.companion
            blends: panel.blends
        }
        OrvelEdgeBadgeView {
            id: badge

            anchors.fill: parent
            visible: panel.isAtEdge
            companion: panel.companion
            blends: panel.blends
        }
    }
    OrvelContextBubble {
        id: bubble

        x: stage.x + 9
        // At the upper edge of the screen it covers the character's hair.
        y: Math.max(stage.y - height - 4, panel.companion.room.y + 7)
        width: stage.width - 18
        visible: !panel.isAtEdge && opacity > 0
        companion: panel.companion
        blends: panel.blends
    }
}

import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

/// The small card that stands for the character at the screen's edge while a recording runs or is packed. A click on it
/// shows the card with the stop button.
Item {
    id: badge

    required property OrvelCompanionWindowController companion
    required property bool blends
    required property bool isHeld
    readonly property alias picture: drawn
    readonly property var content: companion.content
    readonly property bool canBePressed: content.canFinishRecording || content.asksForName
    readonly property string headline: {
        if (content.asksForName) return content.edgeStatusText  // the title is too long
        switch (content.phase) {
        case "failed":
            return AppText.bilingual("岚序需要帮忙", "Pemble needs help")
        case "organizing":
            return AppText.bilingual("岚序在整理", "Pemble is organizing")
        default:
            return AppText.bilingual("岚序在学习", "Pemble is learning")
        }
    }
    readonly property string hint: {
        if (content.asksForName) return AppText.bilingual("点击打开工作台。", "Click to open the workbench.")
        if (!content.canFinishRecording) {
            return AppText.bilingual("暂时不能结束；仍可拖动工牌。", "Finishing is unavailable. You can still drag the badge.")
        }
        return companion.showsEdgeControls
            ? AppText.bilingual("再次点击工牌只收起卡片；点击卡片中的停止录制并打包才结束。",
                                "Click the badge again to hide the card. Only the Stop Recording & Package button stops recording.")
            : AppText.bilingual("点击展开停止卡片；拖动不会停止录制。",
                                "Click to show the stop card; dragging will not stop recording.")
    }

    Accessible.role: canBePressed ? Accessible.Button : Accessible.Graphic
    Accessible.name: {
        if (content.isRecording) return companion.badgeText
        return content.asksForName ? headline : headline + ", " + content.edgeStatusText
    }
    Accessible.description: ScreenReader.sentences([content.edgeActionTitle, hint])
    Accessible.onPressAction: companion.tapEdge()

    SoftShadow {
        anchors.fill: parent
        visible: badge.blends
        spread: 15
        strength: 0.18
        drop: 2
        radius: 14
    }
    CharacterPicture {
        id: drawn

        anchors.fill: parent
        blends: badge.blends
        name: badge.companion.badgePicture
    }
    Rectangle {  // without the shadow, a light card on a light window would have no edge
        anchors.fill: parent
        radius: 14
        color: "transparent"
        border.color: "#dcdfe6"
        visible: !badge.blends
    }
    ColumnLayout {
        x: 63
        width: 90
        anchors.verticalCenter: parent.verticalCenter
        spacing: 2

        component Line: Label {
            Layout.fillWidth: true
            wrapMode: Text.Wrap
            maximumLineCount: 2
            color: "#33404d"
        }

        Line {
            visible: badge.content.isRecording
            text: AppText.bilingual("演示平时的工作", "Show usual work")
            font.pixelSize: 10
        }
        Line {
            text: badge.headline
            font.pixelSize: 12
            font.weight: Font.Bold
            lineHeight: 0.9
            color: "#14293d"
        }
        RowLayout {
            visible: !badge.content.asksForName
            spacing: 4

            Rectangle {
                implicitWidth: 6
                implicitHeight: 6
                radius: 3
                color: badge.content.phase === "organizing" ? "#2f7cf6" : "#ef4453"
            }
            Line {
                text: badge.content.edgeStatusText
                font.pixelSize: 11
                font.weight: Font.DemiBold
            }
        }
        ProgressBar {
            Layout.fillWidth: true
            Layout.preferredHeight: 3
            visible: badge.content.hasProgress
            value: badge.content.progress
        }
    }
    ObjectToolTip {
        character: badge
        object: hover.isUndecided && !badge.companion.showsEdgeControls ? "badge" : ""
        frame: Qt.rect(0, 0, badge.width, badge.height)
        title: badge.content.edgeActionTitle
        symbol: badge.content.edgeActionSystemImage
        text: badge.hint
    }
    onIsHeldChanged: hover.isUndecided = false
    HoverHandler {
        id: hover

        /// The pointer has come and done nothing yet
        property bool isUndecided: false

        cursorShape: badge.canBePressed ? Qt.PointingHandCursor : Qt.ArrowCursor
        onHoveredChanged: isUndecided = hovered
    }
}

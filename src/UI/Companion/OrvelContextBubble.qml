import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

/// What the character says about work that is done or has failed. It goes by itself after a while, but not while the
/// pointer is on it.
Item {
    id: bubble

    required property OrvelCompanionWindowController companion
    required property bool blends
    required property bool isShown
    /// The user has hold of the character: nothing runs out meanwhile.
    required property bool isHeld
    readonly property var content: companion.content
    readonly property bool hasFailed: content.phase === "failed"
    readonly property color tint: hasFailed ? Theme.red : Theme.green
    readonly property bool isInUse: hover.hovered || close.activeFocus || isHeld

    /// In milliseconds. A function, since `hasFailed` may still tell of the last bubble when a new one comes.
    function stay(): int {
        return companion.content.phase === "failed" ? 10000 : 5000
    }

    implicitHeight: card.implicitHeight
    opacity: isShown ? 1 : 0
    enabled: isShown

    Behavior on opacity {
        enabled: bubble.blends && !DesktopAppearance.reducesMotion

        NumberAnimation {
            duration: 180
            easing.type: Easing.OutQuad
        }
    }
    Timer {
        readonly property string bubbleID: bubble.companion.content.bubbleID.toString()
        property int remaining

        interval: 50
        repeat: true
        running: bubble.isShown && !bubble.isInUse && bubble.Window.visibility !== Window.Hidden
        onBubbleIDChanged: remaining = bubble.stay()
        onTriggered: {
            remaining -= interval
            if (remaining <= 0) bubble.companion.dismissBubble()
        }
    }
    HoverHandler {
        id: hover
    }
    SoftShadow {
        anchors.fill: parent
        visible: bubble.blends
        spread: 15
        strength: 0.18
        drop: 2
        radius: card.radius
    }
    Rectangle {  // the window's outline rounds the corners, where half of a pixel would be black
        anchors.fill: parent
        visible: !bubble.blends
        color: card.color
    }
    Rectangle {
        id: card

        anchors.fill: parent
        implicitHeight: texts.implicitHeight + 22
        radius: 14
        color: Theme.background
        border.color: Theme.separator

        MouseArea {
            anchors.fill: parent
            cursorShape: Qt.PointingHandCursor
            onClicked: bubble.companion.openBubble()
            Accessible.role: Accessible.Button
            Accessible.name: bubble.content.title
            Accessible.description: bubble.content.message
            Accessible.onPressAction: bubble.companion.openBubble()
        }
        Icon {
            id: symbol

            x: 13
            y: 12
            width: 18
            height: 18
            name: bubble.hasFailed ? "wrench.and.screwdriver.fill" : "checkmark.seal.fill"
            color: bubble.tint
        }
        ColumnLayout {
            id: texts

            anchors.left: symbol.right
            anchors.leftMargin: 9
            anchors.right: close.left
            y: 11
            spacing: 4

            Label {
                Layout.fillWidth: true
                text: bubble.content.title
                font: Theme.headline
                elide: Text.ElideRight
            }
            Label {
                Layout.fillWidth: true
                text: bubble.content.message
                textFormat: Text.PlainText
                font: Theme.caption
                color: Theme.secondaryText
                wrapMode: Text.Wrap
                maximumLineCount: 2
                elide: Text.ElideRight
            }
        }
        Button {
            id: close

            anchors.right: parent.right
            anchors.top: parent.top
            anchors.margins: 5
            width: 28
            height: 28
            padding: 6
            icon.name: "xmark"
            icon.width: 12
            icon.height: 12
            flat: true
            foreground: Theme.secondaryText
            opacity: hover.hovered || activeFocus ? 1 : 0
            Accessible.name: AppText.bilingual("关闭提示", "Dismiss notification")
            onClicked: bubble.companion.dismissBubble()
        }
    }
}

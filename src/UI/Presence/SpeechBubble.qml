import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import QtQuick.Templates as T
import Brivanta.Style
import Brivanta.UI

/// What the character says. It is a button when there is something to do about it.
T.AbstractButton {
    id: bubble

    required property var moment
    required property string speech
    property bool hasTail: false
    readonly property bool isButton: moment.action !== WorkbenchBubble.None
    readonly property color tint: [Theme.accent, Theme.red, Theme.orange, Theme.green][moment.tint]

    implicitHeight: implicitContentHeight + topPadding + bottomPadding
    leftPadding: hasTail ? 28 : 10
    rightPadding: hasTail ? 14 : 10
    verticalPadding: 9
    enabled: isButton
    focusPolicy: isButton ? Qt.StrongFocus : Qt.NoFocus
    ToolTip.text: speech
    ToolTip.visible: isButton && hovered
    ToolTip.delay: Theme.toolTipDelay
    // A button can have no other role.
    Accessible.ignored: !isButton
    Accessible.name: speech
    Accessible.description: moment.message
    Accessible.onPressAction: if (isButton) clicked()
    Keys.onReturnPressed: clicked()
    Keys.onEnterPressed: clicked()

    background: Item {
        SoftShadow {
            anchors.fill: parent
            anchors.leftMargin: bubble.hasTail ? 16 : 0
            radius: 13
            spread: 12
            strength: 0.12
            drop: 3
        }
        SpeechBubbleShape {
            anchors.fill: parent
            hasTail: bubble.hasTail
            color: bubble.isButton && bubble.hovered ? Qt.tint(Theme.control, Theme.fill) : Theme.control
            border: bubble.visualFocus ? Theme.accent : Qt.alpha(Theme.text, 0.2)
        }
    }
    contentItem: ColumnLayout {
        spacing: 5
        Accessible.role: Accessible.StaticText
        Accessible.name: bubble.speech
        Accessible.description: bubble.moment.message
        Accessible.ignored: bubble.isButton

        RowLayout {
            spacing: 5

            Icon {
                Layout.alignment: Qt.AlignTop
                Layout.topMargin: 2
                implicitWidth: 14
                implicitHeight: 14
                name: bubble.moment.symbol
                color: bubble.tint
            }
            Label {
                Layout.fillWidth: true
                text: bubble.speech
                font: Qt.font({
                    family: Theme.callout.family,
                    pointSize: Theme.callout.pointSize,
                    weight: Font.DemiBold
                })
                wrapMode: Text.Wrap
                Accessible.ignored: true
            }
            Icon {
                Layout.alignment: Qt.AlignTop
                Layout.topMargin: 4
                implicitWidth: 10
                implicitHeight: 10
                name: "chevron.right"
                color: Theme.decoration
                visible: bubble.isButton
            }
        }
        Label {
            Layout.fillWidth: true
            text: bubble.moment.message
            font: Theme.caption
            color: Theme.secondaryText
            wrapMode: Text.Wrap
            Accessible.ignored: true
        }
        ProgressBar {
            Layout.fillWidth: true
            value: bubble.moment.progress
            visible: bubble.moment.progress >= 0
            Accessible.name: bubble.speech
        }
    }
}

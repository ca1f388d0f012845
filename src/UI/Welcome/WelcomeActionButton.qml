import QtQuick
import QtQuick.Controls
import QtQuick.Templates as T
import Brivanta.Style
import Brivanta.UI

/// A button below the whiteboard, light as that on every desktop. The main one is `highlighted`.
T.Button {
    id: button

    property color tint: WelcomeBoardPalette.markerBlue
    property bool isBusy: false
    property int size: 16
    readonly property color foreground: highlighted ? "white" : WelcomeBoardPalette.inkBlue

    horizontalPadding: 16
    implicitWidth: implicitContentWidth + 2 * horizontalPadding
    implicitHeight: 44
    Accessible.name: ScreenReader.nameOf(text, enabled)
    Accessible.onPressAction: if (enabled) clicked()
    // Once for each press: what is pressed may vanish, and its neighbour gets the keyboard.
    Keys.onReturnPressed: event => { if (!event.isAutoRepeat) clicked() }
    Keys.onEnterPressed: event => { if (!event.isAutoRepeat) clicked() }

    contentItem: Item {
        implicitWidth: label.implicitWidth
        opacity: button.enabled ? 1 : 0.75

        Text {
            id: label

            anchors.fill: parent
            text: button.text
            color: button.foreground
            font: Qt.font({family: Theme.body.family, pixelSize: button.size, weight: Font.DemiBold})
            fontSizeMode: Text.HorizontalFit
            minimumPixelSize: Math.ceil(0.72 * button.size)
            elide: Text.ElideRight
            textFormat: Text.PlainText
            horizontalAlignment: Text.AlignHCenter
            verticalAlignment: Text.AlignVCenter
        }
        BusyIndicator {
            x: (parent.width - label.contentWidth) / 2 - 28
            anchors.verticalCenter: parent.verticalCenter
            width: 16
            height: 16
            visible: button.isBusy
        }
    }
    background: Rectangle {
        radius: 10
        color: button.highlighted ? button.tint : "white"
        border.color: WelcomeBoardPalette.ink(0.18)
        border.width: button.highlighted ? 0 : 1

        Rectangle {
            anchors.fill: parent
            radius: parent.radius
            color: button.down ? WelcomeBoardPalette.ink(0.18)
                   : button.hovered ? WelcomeBoardPalette.ink(0.08) : "transparent"
        }
        Rectangle {
            anchors.fill: parent
            anchors.margins: -4
            radius: parent.radius + 4
            color: "transparent"
            border.color: button.tint
            border.width: 2
            visible: button.visualFocus
        }
    }
}

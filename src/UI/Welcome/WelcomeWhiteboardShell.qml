import QtQuick
import Brivanta.UI

/// The whiteboard. What is in it is written on it, clear of its frame.
Item {
    id: shell

    default property alias content: writing.data
    /// How many pixels of the screen a unit of the board has
    property real pixelScale: 1

    SoftShadow {
        anchors.fill: parent
        drop: 8
    }
    Rectangle {
        anchors.fill: parent
        radius: 18
        color: Qt.rgba(0.98, 0.97, 0.91, 1)
        border.color: "#a6808080"
        border.width: 8
        visible: picture.status !== Image.Ready
    }
    Image {
        id: picture

        anchors.fill: parent
        source: CharacterArtwork.source("WelcomeWhiteboardBackground")
        sourceSize.width: Math.ceil(width * shell.pixelScale)
        fillMode: Image.PreserveAspectFit
    }
    Item {
        id: writing

        anchors.fill: parent
        anchors.leftMargin: Math.max(0.12 * shell.width, 60)
        anchors.rightMargin: anchors.leftMargin
        anchors.topMargin: Math.max(0.17 * shell.height, 76)
        anchors.bottomMargin: Math.max(0.16 * shell.height, 76)
    }
}

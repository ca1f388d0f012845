import QtQuick
import QtQuick.Controls
import Brivanta.Style
import Brivanta.UI

/// A sound to be played, a picture, or for any other file the way to it.
Item {
    id: view

    required property var modelData
    readonly property bool isPicture: !modelData.isAudio && modelData.isPicture && picture.status !== Image.Error

    signal revealRequested

    Image {
        id: picture

        anchors.fill: parent
        source: view.modelData.isAudio || !view.modelData.isPicture ? "" : view.modelData.url
        // Made small while it is read, which keeps writing legible.
        sourceSize: Qt.size(width * Screen.devicePixelRatio, height * Screen.devicePixelRatio)
        fillMode: Image.PreserveAspectFit
        asynchronous: true
        visible: view.isPicture
        Accessible.role: Accessible.Graphic
        Accessible.name: view.modelData.title
    }
    Column {
        anchors.centerIn: parent
        width: parent.width
        spacing: 16
        visible: !view.isPicture

        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 54
            height: 54
            name: view.modelData.symbol
            color: Theme.secondaryText
        }
        Label {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            text: view.modelData.title
            font: Theme.headline
            wrapMode: Text.Wrap
        }
        Loader {
            anchors.horizontalCenter: parent.horizontalCenter
            sourceComponent: view.modelData.isAudio ? player : way
        }
    }
    Component {
        id: player

        AudioPlayerView {
            width: Math.min(view.width, 420)
            source: view.modelData.url
        }
    }
    Component {
        id: way

        Button {
            text: AppText.bilingual("在 Finder 中查看副本", "Show Copy in Finder")
            icon.name: "arrow.up.forward.app"
            onClicked: view.revealRequested()
        }
    }
}

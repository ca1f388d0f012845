import QtQuick
import QtQuick.Controls
import Brivanta.Style
import Brivanta.UI

/// A small picture that shows itself at full size when it is pressed. Its text is for screen readers; what lies over
/// the picture are the default children.
Button {
    id: button

    property alias source: picture.source
    property string missingSymbol: "photo"
    property real radius: 8
    property bool hasRing: visualFocus
    default property alias cover: cover.data

    signal failed

    contentItem: null
    background: Rectangle {
        radius: button.radius
        color: Theme.fill

        Icon {
            anchors.centerIn: parent
            width: 24
            height: 24
            name: button.missingSymbol
            color: Theme.decoration
            visible: picture.state === Picture.Empty || picture.state === Picture.Unavailable
        }
        BusyIndicator {
            anchors.centerIn: parent
            width: 18
            height: 18
            visible: picture.state === Picture.Loading
        }
        Picture {
            id: picture

            anchors.fill: parent
            isCropped: true
            radius: button.radius
            onStateChanged: if (state === Picture.Unavailable) button.failed()
        }
        Item {
            id: cover

            anchors.fill: parent
        }
        Rectangle {
            anchors.fill: parent
            radius: button.radius
            color: button.hovered ? Theme.fill : "transparent"
            border.color: Theme.separator
        }
        Rectangle {
            anchors.fill: parent
            radius: button.radius
            color: "transparent"
            border.color: Theme.accent
            border.width: 2 * Theme.focusRing
            visible: button.hasRing
        }
    }
}

import QtQuick

/// A blurred shadow below the card that it fills. Needs a window that blends with the desktop.
Item {
    id: shadow

    required property real radius

    Repeater {
        model: 7

        Rectangle {
            required property int index

            anchors.fill: parent
            anchors.margins: 2 - 2 * index
            anchors.topMargin: 6 - 2 * index
            anchors.bottomMargin: -2 - 2 * index
            radius: shadow.radius + 2 * index
            color: "black"
            opacity: 0.026
        }
    }
}

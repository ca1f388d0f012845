import QtQuick

/// Lies behind an item with round corners and makes it float. Drawn from plain areas, so that it needs no graphics card.
Item {
    id: shadow

    property real radius: 18
    property real spread: 24
    property real strength: 0.22
    property real drop: 0  // how far below the item it lies

    readonly property int steps: 12

    Repeater {
        model: shadow.steps

        Rectangle {
            required property int index
            readonly property real reach: shadow.spread * (index + 1) / shadow.steps - shadow.spread / 3

            anchors.fill: parent
            anchors.margins: -reach
            anchors.topMargin: shadow.drop - reach
            anchors.bottomMargin: -shadow.drop - reach
            radius: shadow.radius + Math.max(reach, 0)
            color: Qt.rgba(0, 0, 0, shadow.strength / shadow.steps)
        }
    }
}

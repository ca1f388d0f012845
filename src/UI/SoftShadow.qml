import QtQuick
import Brivanta.UI

/// Lies behind an item with round corners and makes it float.
Item {
    id: shadow

    property alias radius: card.radius
    property alias spread: card.spread
    property alias strength: card.strength
    property alias drop: card.drop

    FloatingCard {
        id: card

        anchors.fill: parent
        anchors.margins: -spread
    }
}

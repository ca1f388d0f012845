import QtQuick
import QtQuick.Layouts
import QtQml.Models
import Brivanta.Style
import Brivanta.UI

/// Tells what a click on something that the character holds does, once the pointer has rested on it, and goes when there
/// was time to read it. In a window of its own, because that of the character ends with its outline.
Instantiator {
    id: tip

    /// The one under the pointer; else empty
    required property string object
    /// What it is for, with a symbol, and more about that. Each may be empty.
    property string title
    property string symbol
    property string text
    /// Of the object, in the character's item
    required property rect frame
    required property Item character
    readonly property Timer rest: Timer {
        interval: 700
        onTriggered: tip.active = true
    }
    readonly property Timer reading: Timer {
        interval: 6000
        running: tip.active
        onTriggered: tip.active = false
    }

    active: false
    onObjectChanged: {
        active = false
        object ? rest.restart() : rest.stop()
    }

    delegate: Panel {
        width: Math.ceil(texts.implicitWidth) + 16
        height: Math.ceil(texts.implicitHeight) + 12
        color: blends ? "transparent" : card.color  // or its round corners look frayed
        cardRadius: card.radius
        Component.onCompleted: {
            const place = tip.character.mapToGlobal(tip.frame.x + (tip.frame.width - width) / 2,
                                                    tip.frame.y + tip.frame.height + 4)
            const screen = tip.character.Screen
            x = Math.max(screen.virtualX, Math.min(place.x, screen.virtualX + screen.width - width))
            const isTooLow = place.y + height > screen.virtualY + screen.height
            y = isTooLow ? place.y - tip.frame.height - height - 8 : place.y
            show()
        }

        Rectangle {
            id: card

            anchors.fill: parent
            radius: Theme.radius
            color: Theme.control
            border.color: Theme.separator

            ColumnLayout {
                id: texts

                anchors.centerIn: parent
                spacing: 2

                RowLayout {
                    visible: tip.title !== ""
                    spacing: 5

                    Icon {
                        implicitWidth: 12
                        implicitHeight: 12
                        name: tip.symbol
                        color: Theme.text
                    }
                    Label {
                        text: tip.title
                        font.pixelSize: Theme.caption.pixelSize
                        font.weight: Font.DemiBold
                    }
                }
                Label {
                    visible: tip.text !== ""
                    text: tip.text
                    font: Theme.caption
                }
            }
        }
    }
}

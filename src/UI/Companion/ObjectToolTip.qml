import QtQuick
import QtQuick.Controls
import QtQml.Models
import Brivanta.Style
import Brivanta.UI

/// Tells what a click on something that the character holds does, once the pointer has rested on it. In a window of its
/// own, because that of the character ends with its outline.
Instantiator {
    id: tip

    /// The one under the pointer, "notebook" or "badge"; else empty
    required property string object
    property string text: object === "badge"
                          ? AppText.bilingual("查看岚序的介绍和帮助", "View Pemble's introduction and help")
                          : AppText.bilingual("打开工作台安排工作", "Open the workbench to assign work")
    /// Of that, in the character's item
    required property rect frame
    required property Item character
    readonly property Timer rest: Timer {
        interval: 700
        onTriggered: tip.active = true
    }

    active: false
    onObjectChanged: {
        active = false
        object ? rest.restart() : rest.stop()
    }

    delegate: Panel {
        width: Math.ceil(text.implicitWidth) + 16
        height: Math.ceil(text.implicitHeight) + 12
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

            Label {
                id: text

                anchors.centerIn: parent
                text: tip.text
                font: Theme.caption
            }
        }
    }
}

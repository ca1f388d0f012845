import QtQuick
import QtQuick.Templates as T

/// Says that something is going on whose end can't be told.
T.BusyIndicator {
    id: indicator

    implicitWidth: 20
    implicitHeight: 20
    Accessible.ignored: !Accessible.name  // mostly a text beside it says it

    contentItem: Item {
        id: circle

        visible: indicator.running

        Repeater {
            model: 8

            Rectangle {
                required property int index

                x: circle.width / 2 - width / 2
                width: Math.max(1.5, circle.width / 10)
                height: circle.height * 0.28
                radius: width / 2
                color: Theme.secondaryText
                opacity: 0.2 + 0.1 * index
                transform: Rotation {
                    origin.x: width / 2
                    origin.y: circle.height / 2
                    angle: 45 * index
                }
            }
        }
        RotationAnimator on rotation {
            running: indicator.running && indicator.visible
            from: 0
            to: 360
            duration: 1000
            loops: Animation.Infinite
        }
    }
}

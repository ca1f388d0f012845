import QtQuick
import QtQuick.Templates as T

/// A thin bar that shows itself while something moves or the pointer is near.
T.ScrollBar {
    id: bar

    implicitWidth: implicitContentWidth + 2 * padding
    implicitHeight: implicitContentHeight + 2 * padding
    padding: 2
    minimumSize: 0.08
    visible: size < 1
    Accessible.ignored: true  // the keyboard scrolls without it

    contentItem: Rectangle {
        implicitWidth: 6
        implicitHeight: 6
        radius: 3
        color: bar.pressed || bar.hovered ? Theme.secondaryText : Theme.decoration
        opacity: bar.active || bar.policy === T.ScrollBar.AlwaysOn ? 0.9 : 0

        Behavior on opacity {
            NumberAnimation {
                duration: 250
            }
        }
    }
}

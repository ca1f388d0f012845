import QtQuick
import QtQuick.Templates as T
import Brivanta.Style

/// Turns a setting on and off at once. Its text is what a screen reader says; it is not drawn.
T.Switch {
    id: control

    implicitWidth: 40
    implicitHeight: 24
    opacity: enabled ? 1 : 0.45
    Accessible.name: ScreenReader.nameOf(text, enabled)
    Accessible.onToggleAction: act()
    Accessible.onPressAction: act()
    Keys.onReturnPressed: press()
    Keys.onEnterPressed: press()

    function press() {
        toggle()
        toggled()
    }

    function act() {
        if (enabled && !T.ApplicationWindow.window?.isBehindSheet(control)) press()
    }

    indicator: Rectangle {
        anchors.fill: parent
        radius: height / 2
        color: control.checked ? Theme.accent : Theme.decoration

        Rectangle {
            x: control.checked ? parent.width - width - 3 : 3
            anchors.verticalCenter: parent.verticalCenter
            width: 18
            height: 18
            radius: 9
            color: Theme.dark && control.checked ? Theme.textOnColor : "#ffffff"

            Behavior on x {
                NumberAnimation {
                    duration: 120
                }
            }
        }
        Rectangle {
            anchors.fill: parent
            anchors.margins: -2 * Theme.focusRing
            radius: height / 2
            color: "transparent"
            border.color: Theme.accent
            border.width: Theme.focusRing
            visible: control.visualFocus
        }
    }
}

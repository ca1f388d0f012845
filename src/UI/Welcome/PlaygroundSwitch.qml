import QtQuick
import QtQuick.Templates as T
import Brivanta.UI

/// Something in the font playground that is on or off.
T.CheckBox {
    id: button

    implicitWidth: label.implicitWidth + 42
    implicitHeight: 24
    opacity: enabled ? 1 : 0.5
    Accessible.onToggleAction: clicked()

    contentItem: Item {
        Rectangle {
            anchors.verticalCenter: parent.verticalCenter
            width: 32
            height: 18
            radius: 9
            color: button.checked ? WelcomeBoardPalette.readyGreen : "#40000000"
            border.color: WelcomeBoardPalette.markerBlue
            border.width: button.visualFocus ? 2 : 0

            Rectangle {
                x: button.checked ? 16 : 2
                y: 2
                width: 14
                height: 14
                radius: 7
                color: "white"
            }
        }
        PlaygroundLabel {
            id: label

            x: 42
            anchors.verticalCenter: parent.verticalCenter
            text: button.text
        }
    }
}

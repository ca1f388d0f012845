import QtQuick
import Brivanta.Style
import Brivanta.UI

/// What the character says first.
Item {
    visible: opacity > 0
    implicitWidth: Math.min(greeting.implicitWidth + 40, 300)
    implicitHeight: greeting.implicitHeight + 28

    FloatingCard {
        anchors.fill: parent
        anchors.margins: -spread
        color: "white"
        radius: 22
        spread: 18
        drop: 6
        strength: 0.14
    }
    Text {
        id: greeting

        anchors.centerIn: parent
        width: Math.min(implicitWidth, 260)
        text: AppText.bilingual("嗨，我是岚序。", "Hi, I’m Pemble.")
        color: WelcomeBoardPalette.inkBlue
        font: Qt.font({family: Theme.body.family, pixelSize: 22, weight: Font.DemiBold})
        wrapMode: Text.Wrap
        Accessible.role: Accessible.Heading
        Accessible.name: text
    }
}

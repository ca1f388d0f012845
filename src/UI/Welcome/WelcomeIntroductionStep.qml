import QtQuick
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

RowLayout {
    id: step

    required property int number
    required property string title
    required property string detail
    property var handwriting: AppTypography.welcomeBoardFont

    spacing: 12
    Accessible.role: Accessible.StaticText
    Accessible.name: ScreenReader.sentences([AppText.bilingual("%1、%2", "%1. %2", [number, title]), detail])

    Rectangle {
        Layout.alignment: Qt.AlignTop
        implicitWidth: 28
        implicitHeight: 28
        radius: 14
        color: WelcomeBoardPalette.markerBlue

        Text {
            anchors.centerIn: parent
            text: step.number
            color: "white"
            font: Qt.font({family: Theme.body.family, pixelSize: 15, weight: Font.Black})
        }
    }
    ColumnLayout {
        spacing: 2

        WelcomeBoardText {
            Layout.fillWidth: true
            text: step.title
            handwriting: step.handwriting
            size: 19
            isBold: true
        }
        WelcomeBoardText {
            Layout.fillWidth: true
            text: step.detail
            handwriting: step.handwriting
            size: 14.5
            wrapMode: Text.Wrap
        }
    }
}

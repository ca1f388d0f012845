import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Brivanta.Style
import Brivanta.UI

/// One candidate of the font playground, in its own writing.
T.AbstractButton {
    id: option

    required property int candidate     ///< AppTypography.WhiteboardFontCandidate
    required property string description
    required property bool isSelected
    readonly property bool isLoaded: AppTypography.isLoaded(candidate)

    WhiteboardFontPreviewSettings {
        id: names
    }

    padding: 11
    implicitHeight: implicitContentHeight + 2 * padding
    enabled: isLoaded
    Accessible.name: names.letter(candidate) + "，" + names.name(candidate) + "，" + description
    Accessible.description: isSelected ? "已选" : "未选"
    Accessible.onPressAction: clicked()

    contentItem: ColumnLayout {
        spacing: 6

        RowLayout {
            spacing: 8

            Rectangle {
                implicitWidth: 23
                implicitHeight: 23
                radius: 6
                color: option.isSelected ? WelcomeBoardPalette.readyGreen : "#0f000000"

                PlaygroundLabel {
                    anchors.centerIn: parent
                    text: names.letter(option.candidate)
                    size: 12
                    color: option.isSelected ? "white" : WelcomeBoardPalette.inkBlue
                    font.bold: true
                }
            }
            PlaygroundLabel {
                Layout.fillWidth: true
                text: names.name(option.candidate)
                font.weight: Font.DemiBold
            }
            Icon {
                implicitWidth: 14
                implicitHeight: 14
                name: "checkmark.circle.fill"
                color: WelcomeBoardPalette.readyGreen
                visible: option.isSelected
            }
        }
        Text {
            Layout.fillWidth: true
            text: "像平时干活一样，演示一遍"
            font: AppTypography.previewFont(option.candidate, 17, false)
            color: WelcomeBoardPalette.inkBlue
            fontSizeMode: Text.HorizontalFit
            minimumPixelSize: 14
        }
        PlaygroundLabel {
            Layout.fillWidth: true
            text: option.isLoaded ? option.description : "字体未加载，不能参与试选"
            size: 11
            color: option.isLoaded ? "#5d6b70" : "#c4302b"
        }
    }
    background: Rectangle {
        radius: 12
        color: option.isSelected ? Qt.alpha(WelcomeBoardPalette.readyGreen, 0.075) : "#a6ffffff"
        border.color: option.visualFocus ? WelcomeBoardPalette.markerBlue
                      : option.isSelected ? Qt.alpha(WelcomeBoardPalette.readyGreen, 0.72) : "#14000000"
        border.width: option.visualFocus ? 2 : option.isSelected ? 1.5 : 1
    }
}

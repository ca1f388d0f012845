import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

/// The one button that finishes a recording from the desktop.
Panel {
    id: panel

    signal stopPressed()

    color: blends ? "transparent" : card.color  // or its round corners look frayed
    cardRadius: card.radius

    Rectangle {
        id: card

        anchors.fill: parent
        radius: 12
        color: Theme.background
        border.color: Theme.separator

        Button {
            id: button

            anchors.fill: parent
            anchors.margins: 6
            text: AppText.bilingual("停止录制并打包", "Stop Recording & Package")
            highlighted: true
            horizontalPadding: 10
            verticalPadding: 2
            focusPolicy: Qt.NoFocus
            Accessible.description: AppText.bilingual("立即结束本次演示并进入命名",
                                                      "Stop this demonstration and name the work")
            onClicked: panel.stopPressed()

            contentItem: RowLayout {
                spacing: 6

                Icon {
                    implicitWidth: 14
                    implicitHeight: 14
                    name: "stop.fill"
                    color: button.foreground
                }
                Label {
                    Layout.fillWidth: true
                    text: button.text
                    font.pixelSize: 12
                    font.weight: Font.DemiBold
                    color: button.foreground
                    verticalAlignment: Text.AlignVCenter
                    lineHeight: 0.95
                    wrapMode: Text.Wrap
                    maximumLineCount: 2
                }
            }
        }
    }
}

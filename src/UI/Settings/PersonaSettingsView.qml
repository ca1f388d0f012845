import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// Who speaks for the application.
ColumnLayout {
    id: view

    required property AppModel model

    spacing: 20

    Heading {
        text: AppText.bilingual("选择你的数字实习生", "Choose Your Digital Intern")
        font.pointSize: Theme.title3.pointSize
        font.weight: Font.DemiBold
    }
    RowLayout {
        spacing: 16

        Repeater {
            model: ["orvel", "irvessa"]

            ColumnLayout {
                id: column

                required property string modelData

                Layout.alignment: Qt.AlignTop
                Layout.fillWidth: true
                Layout.preferredWidth: 1  // equal columns
                spacing: 10

                PersonaSelectionCard {
                    Layout.fillWidth: true
                    personas: view.model.persona
                    persona: column.modelData
                }
                RuntimeResourceProgressView {
                    Layout.leftMargin: 10
                    Layout.rightMargin: 10
                    resources: view.model.runtimeResources
                    persona: true
                    visible: isNeeded && column.modelData === "irvessa"
                }
            }
        }
    }
    Label {
        Layout.fillWidth: true
        text: AppText.bilingual("人物挡住了你的工作？把它拖到屏幕左右边缘收纳，那里只留下一块工牌。",
                                "Is the character in your way? Drag it to the left or right edge of the screen to dock it. Only a badge stays there.")
        font: Theme.callout
        color: Theme.secondaryText
        wrapMode: Text.Wrap
    }
}

import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// All models by their providers. Lies over the button that opens it.
Popup {
    id: picker

    required property ModelSetup setup
    required property string selectedModelID

    signal chosen(string id)

    name: title.text
    anchors.centerIn: parent
    width: 340
    height: 390
    padding: 16
    focus: true
    closePolicy: Popup.CloseOnEscape | Popup.CloseOnPressOutside

    contentItem: ColumnLayout {
        spacing: 12

        RowLayout {
            Heading {
                id: title

                Layout.fillWidth: true
                text: AppText.bilingual("选择模型", "Choose a Model")
            }
            BusyIndicator {
                implicitWidth: 16
                implicitHeight: 16
                visible: picker.setup.isRefreshingModelCatalog
            }
        }
        ScrollingPage {
            Layout.fillWidth: true
            Layout.fillHeight: true
            margin: 2 * Theme.focusRing  // room for the ring around what has the keyboard
            ScrollBar.vertical: ScrollBar {
                id: bar

                policy: ScrollBar.AlwaysOn  // it shows that there is more below
            }

            ColumnLayout {
                width: parent.width - bar.width
                spacing: 4

                Repeater {
                    model: picker.visible ? picker.setup.providers : []  // folded away again each time

                    ModelProviderGroup {
                        models: picker.setup.models.filter(model => model.provider === modelData)
                        selectedModelID: picker.selectedModelID
                        onChosen: id => {
                            picker.chosen(id)
                            picker.close()
                        }
                    }
                }
            }
        }
        Label {
            Layout.fillWidth: true
            text: picker.setup.modelCatalogMessage
            font: Theme.caption
            color: Theme.secondaryText
            wrapMode: Text.Wrap
            visible: text
        }
    }
}

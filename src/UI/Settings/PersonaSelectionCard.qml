import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import QtQuick.Templates as T
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// One character, and whether it is the chosen one. A click chooses it.
T.RadioButton {
    id: card

    required property PersonaSetup personas
    required property string persona
    readonly property bool isSelected: personas.selectedPersona === persona
    readonly property bool isFirst: persona === "orvel"

    text: personas.badgeName(persona)
    enabled: personas.availablePersonas.includes(persona)
    padding: 10
    implicitHeight: implicitContentHeight + 2 * padding
    implicitWidth: implicitContentWidth + 2 * padding
    checked: isSelected
    Accessible.description: enabled ? AppText.bilingual("切换整个 App 的人物形象和对白",
                                                        "Switches the character and dialogue throughout the app")
                                    : AppText.bilingual("尚未就绪", "Not ready yet")
    Accessible.onPressAction: if (enabled) clicked()
    Accessible.onToggleAction: if (enabled) clicked()
    Keys.onReturnPressed: clicked()
    Keys.onEnterPressed: clicked()
    onClicked: personas.select(persona)

    contentItem: ColumnLayout {
        spacing: 9

        Rectangle {
            Layout.fillWidth: true
            implicitHeight: 236
            radius: 15
            color: card.isFirst ? Qt.alpha("#2f7bf6", Theme.dark ? 0.14 : 0.07)
                                : Qt.alpha("#f0468a", Theme.dark ? 0.16 : 0.08)

            Image {
                id: picture

                anchors.fill: parent
                anchors.topMargin: 8
                anchors.leftMargin: 12
                anchors.rightMargin: 12
                // Asked again once it was downloaded
                source: card.enabled || card.isSelected ? CharacterArtwork.sourceFor(card.persona, "OrvelCompanion") : ""
                sourceSize.height: height * Screen.devicePixelRatio
                fillMode: Image.PreserveAspectFit
                verticalAlignment: Image.AlignBottom
                mipmap: true
            }
            Icon {
                anchors.centerIn: parent
                width: 44
                height: 44
                name: card.isFirst ? "person.fill" : "star.fill"
                color: Theme.decoration
                visible: picture.status !== Image.Ready
            }
            Icon {
                anchors.top: parent.top
                anchors.right: parent.right
                anchors.margins: 9
                width: 22
                height: 22
                name: card.isSelected ? "checkmark.circle.fill" : "arrow.down.circle"
                color: card.isSelected ? Theme.accent : Theme.orange
                visible: card.isSelected || !card.enabled
            }
        }
        Label {
            Layout.fillWidth: true
            text: card.text
            font.pointSize: Theme.title3.pointSize
            font.weight: Font.DemiBold
            horizontalAlignment: Text.AlignHCenter
        }
        Label {
            Layout.fillWidth: true
            Layout.minimumHeight: 52
            text: card.isFirst ? AppText.bilingual("有点慢热，但很认真。\n你教过的工作，会耐心学好。",
                                                   "Quiet and earnest.\nPatiently learns the work you show him.")
                               : AppText.bilingual("有点呆萌，做事踏实。\n喜欢把细节一件件整理好。",
                                                   "Sweet and diligent.\nFinds joy in getting the details right.")
            font: Theme.callout
            color: Theme.secondaryText
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
        }
    }
    background: Rectangle {
        radius: 18
        color: card.hovered && !card.isSelected ? Qt.alpha(Theme.fill, Theme.fill.a / 3) : "transparent"
        border.color: card.isSelected ? Theme.accent : Theme.separator
        border.width: card.isSelected ? 2 : 1

        Rectangle {
            anchors.fill: parent
            anchors.margins: -2 * Theme.focusRing
            radius: parent.radius + 2 * Theme.focusRing
            color: "transparent"
            border.color: Theme.accent
            border.width: Theme.focusRing
            visible: card.visualFocus
        }
    }
}

import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

/// The models of one provider, folded away below its name until they are wanted.
ColumnLayout {
    id: group

    required property int index
    required property string modelData  ///< the provider's name
    required property var models
    required property string selectedModelID
    property bool isExpanded: false

    signal chosen(string id)

    spacing: 0

    DisclosureButton {
        Layout.fillWidth: true
        text: group.modelData
        isExpanded: group.isExpanded
        icon.width: 11
        icon.height: 11
        isLeading: true
        focus: group.index === 0
        onClicked: group.isExpanded = !group.isExpanded
    }
    Repeater {
        model: group.isExpanded ? group.models : []

        Button {
            id: row

            required property var modelData

            Layout.fillWidth: true
            Layout.leftMargin: 19
            text: modelData.name
            flat: true
            isLeading: true
            Accessible.description: mark.visible ? AppText.bilingual("已选择", "Selected") : ""
            onClicked: group.chosen(modelData.id)

            Icon {
                id: mark

                anchors.right: parent.right
                anchors.rightMargin: 12
                anchors.verticalCenter: parent.verticalCenter
                width: 14
                height: 14
                name: "checkmark"
                color: Theme.accent
                visible: row.modelData.id === group.selectedModelID
            }
        }
    }
}

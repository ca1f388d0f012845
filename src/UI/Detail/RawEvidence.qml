import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

/// What was said and done in the recording, for whoever wants to compare.
ColumnLayout {
    id: evidence

    required property TaskBundleDetailViewModel viewModel
    /// False when what was done is shown elsewhere
    property bool hasActions: true
    required property bool isOpen

    signal toggled

    spacing: 10

    DisclosureButton {
        Layout.leftMargin: -horizontalPadding
        text: evidence.hasActions
            ? AppText.bilingual("原始讲解与操作记录（未整理证据）", "Original Narration & Actions (Raw Evidence)")
            : AppText.bilingual("原始讲解（未整理证据）", "Original Narration (Raw Evidence)")
        isExpanded: evidence.isOpen
        icon.width: 12
        icon.height: 12
        font: Theme.headline
        onClicked: evidence.toggled()
    }
    Repeater {
        model: !evidence.isOpen ? []
            : [{name: AppText.bilingual("原始讲解", "Original Narration"),
                text: evidence.viewModel.originalNarration, font: Theme.body, color: Theme.text},
               {name: AppText.bilingual("操作记录", "Recorded Actions"),
                text: evidence.hasActions ? evidence.viewModel.observedActions : "", font: Theme.caption, color: Theme.secondaryText}]

        TextArea {
            required property var modelData

            Layout.fillWidth: true
            padding: 0
            leftPadding: 20
            text: modelData.text
            font: modelData.font
            color: modelData.color
            readOnly: true
            visible: text
            Accessible.name: modelData.name
            background: null
        }
    }
}

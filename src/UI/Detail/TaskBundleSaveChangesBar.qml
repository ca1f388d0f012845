import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

/// The two ends that changes can have.
RowLayout {
    id: bar

    required property bool isSaving
    required property bool canSave

    signal discarded
    signal saved

    spacing: 10
    Accessible.role: Accessible.Grouping
    Accessible.name: AppText.bilingual("保存或放弃未保存改动", "Save or discard unsaved changes")

    Button {
        text: AppText.bilingual("放弃改动", "Discard Changes")
        enabled: !bar.isSaving
        onClicked: bar.discarded()
    }
    Button {
        text: AppText.bilingual("保存改动", "Save Changes")
        icon.name: "square.and.arrow.down"
        highlighted: true
        enabled: bar.canSave
        foreground: bar.isSaving ? "transparent" : Theme.textOnColor
        ToolTip.text: "Ctrl+S"
        onClicked: bar.saved()

        BusyIndicator {
            anchors.centerIn: parent
            width: 18
            height: 18
            visible: bar.isSaving
        }
    }
    Shortcut {
        sequences: [StandardKey.Save]
        enabled: bar.visible && bar.canSave
        onActivated: bar.saved()
    }
}

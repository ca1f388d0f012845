import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

/// The two ends that changes can have.
RowLayout {
    id: bar

    required property TaskBundleChanges changes
    readonly property bool canSave: !changes.obstacles.saving
    /// The user has saved from here, by the button or its keys, and not from what they were writing.
    readonly property bool isAtSaving: saveButton.focus || discardButton.focus

    signal discarded

    function discard() {
        changes.discardChanges()
        ScreenReader.say(AppText.bilingual("改动已放弃。", "Changes discarded."))
        discarded()
    }

    spacing: 10
    Accessible.role: Accessible.Grouping
    Accessible.name: AppText.bilingual("保存或放弃未保存改动", "Save or discard unsaved changes")

    Button {
        id: discardButton

        text: AppText.bilingual("放弃改动", "Discard Changes")
        isDestructive: true
        foreground: Theme.text
        enabled: !bar.changes.obstacles.discarding
        onClicked: bar.changes.hasMuchToLose ? question.open() : bar.discard()
    }
    Button {
        id: saveButton

        text: AppText.bilingual("保存改动", "Save Changes")
        icon.name: "square.and.arrow.down"
        highlighted: true
        enabled: bar.canSave || isBusy
        isBusy: bar.changes.isSaving
        foreground: isBusy ? "transparent" : Theme.textOnColor
        Accessible.description: bar.changes.obstacles.saving
        ToolTip.text: "Ctrl+S"
        onClicked: bar.changes.save()

        BusyIndicator {
            anchors.centerIn: parent
            width: 18
            height: 18
            visible: saveButton.isBusy
        }
    }
    Shortcut {
        sequences: [StandardKey.Save]
        enabled: bar.visible && bar.canSave
        onActivated: bar.changes.save()
    }
    DiscardQuestion {
        id: question

        title: AppText.bilingual("要放弃这些改动吗？", "Discard these changes?")
        message: AppText.bilingual("刚才写下和添加的内容会消失，无法恢复。",
                                   "What you have written and added will be gone for good.")
        keepText: AppText.bilingual("继续编辑", "Go On Editing")
        discardText: AppText.bilingual("放弃改动", "Discard Changes")
        onDiscarded: bar.discard()
    }
}

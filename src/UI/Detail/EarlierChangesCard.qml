import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

/// Offers the changes that were neither saved nor discarded when the page was last open.
TintedCard {
    id: card

    required property TaskBundleChanges changes

    tint: Theme.accent
    symbol: "pencil.circle.fill"
    title: AppText.bilingual("这项工作有未保存的改动", "This task has unsaved changes")
    message: changes.earlierChanges
    visible: message

    RowLayout {
        Layout.topMargin: 8
        enabled: !card.changes.obstacles.discarding
        spacing: Theme.spacing

        Button {
            text: AppText.bilingual("继续编辑", "Continue Editing")
            highlighted: true
            visible: card.changes.canTakeUpEarlierChanges
            onClicked: card.changes.takeUpEarlierChanges()
        }
        Button {
            text: AppText.bilingual("放弃", "Discard")
            isDestructive: true
            foreground: Theme.text
            onClicked: question.open()
        }
    }
    DiscardQuestion {
        id: question

        title: AppText.bilingual("要放弃这些改动吗？", "Discard these changes?")
        message: AppText.bilingual("放弃后无法恢复。", "They will be gone for good.")
        keepText: AppText.bilingual("保留", "Keep")
        discardText: AppText.bilingual("放弃改动", "Discard Changes")
        onDiscarded: card.changes.discardEarlierChanges()
    }
}

import QtQuick
import QtQuick.Controls
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// Asks before tasks go into the trash.
Question {
    id: dialog

    required property AppModel model

    readonly property int count: model.library.pendingDeletionCount
    readonly property var titles: model.library.pendingDeletionTitles
    readonly property int namedTasks: 5

    title: AppText.bilingual("要把所选工作包移到废纸篓吗？", "Move the selected work bundles to the Trash?")
    details: titles.slice(0, namedTasks).join("\n") + (count > namedTasks ? "\n…" : "")
    message: AppText.bilingual("将移动 %1 个工作包，在设置里的废纸篓保留 %2 天，期间可以恢复。",
                               count === 1
                               ? "Move 1 work bundle. It stays in Settings → Trash for %2 days and can be restored."
                               : "Move %1 work bundles. They stay in Settings → Trash for %2 days and can be restored.",
                               [count, model.trash.retentionDays])
    // Whoever hears it doesn't see how many tasks are marked
    name: ScreenReader.sentences([title, count === 0 ? "" : AppText.bilingual(
        "共 %1 个", count === 1 ? "1 work bundle" : "%1 work bundles", [count]), details])
    visible: count > 0
    onClosed: model.library.cancelTaskDeletion()

    Button {
        text: AppText.bilingual("取消", "Cancel")
        focus: true
        onClicked: dialog.model.library.cancelTaskDeletion()
    }
    Button {
        text: AppText.bilingual("移到废纸篓", "Move to Trash")
        highlighted: true
        isDestructive: true
        enabled: dialog.model.activity.canMutateTaskLibraryStructure
        onClicked: dialog.model.library.deleteSelectedTasks()
    }
}

import QtQuick
import QtQuick.Controls
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// What can be done with a task of the library.
Menu {
    id: menu

    required property AppModel app
    property var task
    readonly property bool isOneOfSeveral: (task?.isSelected ?? false) && !app.selection.isShowingTask
    readonly property bool canMutate: app.activity.canMutateTaskLibraryStructure

    title: task?.title ?? ""

    MenuItem {
        readonly property bool isPinned: menu.task?.isPinned ?? false

        text: isPinned ? AppText.bilingual("取消置顶", "Unpin") : AppText.bilingual("置顶", "Pin to Top")
        icon.name: isPinned ? "pin.slash" : "pin"
        enabled: menu.canMutate
        onTriggered: menu.app.library.toggleTaskPinned(menu.task.id)
    }
    MenuItem {
        text: AppText.bilingual("重命名", "Rename")
        icon.name: "pencil"
        enabled: menu.canMutate && !menu.isOneOfSeveral
        onTriggered: if (menu.app.selection.chooseOnly(menu.task.id)) menu.app.revisions.beginRenameSelectedTask()
    }
    MenuItem {
        text: AppText.bilingual("在文件管理器中显示", "Show in File Manager")
        icon.name: "arrow.up.forward.app"
        onTriggered: menu.app.library.revealTask(menu.task.id)
    }
    MenuSeparator {}
    MenuItem {
        text: AppText.bilingual("移到废纸篓", "Move to Trash")
        icon.name: "trash"
        color: Theme.red
        enabled: menu.canMutate
        onTriggered: menu.app.library.requestTaskDeletion(menu.task.id)
    }
}

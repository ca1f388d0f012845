import QtQuick
import Brivanta.UI

/// Asks before entries of the trash are deleted for good.
DiscardQuestion {
    property var ids: []
    property bool isAll: false

    /// `name` tells a single entry from the others.
    function ask(entries: var, areAll: bool, name: string) {
        ids = entries
        details = name
        isAll = areAll
        open()
    }

    title: isAll ? AppText.bilingual("永久清空废纸篓？", "Permanently empty Trash?")
                 : AppText.bilingual("永久删除这项内容？", "Permanently delete this item?")
    message: AppText.bilingual("将永久删除 %1 项内容及其素材，无法撤销。",
                               ids.length === 1
                               ? "This permanently deletes 1 item and its files. It cannot be undone."
                               : "This permanently deletes %1 items and their files. It cannot be undone.", [ids.length])
    keepText: AppText.bilingual("取消", "Cancel")
    discardText: AppText.bilingual("永久删除", "Delete Permanently")
}

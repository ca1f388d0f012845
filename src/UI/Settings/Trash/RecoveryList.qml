import QtQuick
import QtQuick.Controls
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The entries of the trash with what can be done with each. Tab goes through all of it, the arrow keys from entry to
/// entry.
ListView {
    id: list

    required property TrashFlow trash
    required property bool canAct
    required property bool canRestore

    signal deletionRequested(row: var)

    /// Gives the keyboard to a button of another entry; returns false when there is none.
    function enter(index: int, toLast: bool): bool {
        if (index < 0 || index >= count) return false
        positionViewAtIndex(index, ListView.Contain)
        itemAtIndex(index).enter(toLast)
        return true
    }

    clip: true
    keyNavigationEnabled: false
    highlightFollowsCurrentItem: false
    boundsBehavior: Flickable.StopAtBounds
    ScrollBar.vertical: ScrollBar {}
    Accessible.role: Accessible.List
    Accessible.name: AppText.bilingual("废纸篓", "Trash")

    ReadingOrder {
        rows: list.contentItem
    }
    delegate: RecoveryRowView {
        width: ListView.view.width
        isLoadingPreview: list.trash.loadingPreviewID === row.id
        canAct: list.canAct
        canRestore: list.canRestore
        onPreviewRequested: list.trash.materializeRecoveryPreview(row.id)
        onRestoreRequested: list.trash.restoreRecoveryEntry(row.id)
        onDeletionRequested: list.deletionRequested(row)
    }
}

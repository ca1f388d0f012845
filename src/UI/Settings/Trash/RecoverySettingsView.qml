import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The trash: what was deleted and discarded, for as long as it can come back.
ColumnLayout {
    id: view

    required property AppModel model
    required property OrvelWorkbenchNavigation navigation
    readonly property Notices notices: model.trash.notices

    /// Looking at an entry and deleting it; not while another entry is being opened or the trash changes.
    readonly property bool canAct: !model.activity.isMutatingRecoveryEntries && !model.trash.isLoadingPreview

    spacing: 16
    Component.onDestruction: {
        model.trash.closeRecoveryPreview()
        notices.dismiss()
    }

    RecoveryRows {
        id: rows

        app: view.model
    }

    RowLayout {
        spacing: Theme.spacing

        Label {
            Layout.fillWidth: true
            text: AppText.bilingual("保留 7 天，到期自动删除", "Kept for 7 days, then automatically deleted")
            font: Theme.headline
            wrapMode: Text.Wrap
        }
        Button {
            text: AppText.bilingual("清空废纸篓…", "Empty Trash…")
            foreground: Theme.red
            enabled: rows.count > 0 && view.canAct
            onClicked: deletion.ask(rows.ids(), true)
        }
    }
    Rectangle {
        Layout.fillWidth: true
        implicitHeight: notice.implicitHeight + 24
        radius: 10
        color: Theme.fill
        visible: view.notices.isShown

        ColumnLayout {
            id: notice

            x: 12
            y: 12
            width: parent.width - 24
            spacing: 5

            Label {
                Layout.fillWidth: true
                text: view.notices.title
                font: Theme.headline
                wrapMode: Text.Wrap
            }
            Label {
                Layout.fillWidth: true
                text: view.notices.message
                color: Theme.secondaryText
                wrapMode: Text.Wrap
            }
            Button {
                Layout.topMargin: 5
                text: AppText.bilingual("查看工作包", "View Work Bundle")
                visible: view.model.trash.hasRestoredTask
                onClicked: {
                    rows.selectRestoredTask()
                    view.navigation.showBundles()
                }
            }
        }
    }
    Item {
        Layout.fillWidth: true
        Layout.fillHeight: true

        RecoveryList {
            anchors.fill: parent
            model: rows
            trash: view.model.trash
            canAct: view.canAct
            canRestore: view.model.activity.canRestoreRecoveryEntry && !view.model.trash.isLoadingPreview
            visible: rows.count > 0
            onDeletionRequested: id => deletion.ask([id], false)
        }
        Column {
            anchors.centerIn: parent
            spacing: 12
            visible: rows.isLoading

            BusyIndicator {
                anchors.horizontalCenter: parent.horizontalCenter
            }
            Label {
                text: AppText.bilingual("正在读取废纸篓…", "Loading Trash…")
                color: Theme.secondaryText
            }
        }
        ContentUnavailableView {
            anchors.centerIn: parent
            width: Math.min(parent.width, 360)
            symbol: "trash"
            title: AppText.bilingual("废纸篓是空的", "Trash is empty")
            description: AppText.bilingual("放弃的录制和删除的工作包会出现在这里。",
                                           "Recordings you discard and work bundles you delete will appear here.")
            visible: rows.count === 0 && !rows.isLoading
        }
    }
    Label {
        Layout.fillWidth: true
        text: AppText.bilingual("应用关闭期间到期的内容，会在下次启动时清理。永久删除后无法恢复。",
                                "Items that expire while the app is closed are removed on its next launch. Permanent deletion cannot be undone.")
        font: Theme.caption
        color: Theme.secondaryText
        wrapMode: Text.Wrap
    }

    PermanentDeletionQuestion {
        id: deletion

        onConfirmed: rows.permanentlyDelete(ids)
    }
    RecoveryPreviewView {
        trash: view.model.trash
    }
}

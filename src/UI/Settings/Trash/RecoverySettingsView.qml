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

    /// Not while a preview is being made or the trash changes.
    readonly property bool canAct: !model.activity.isMutatingRecoveryEntries && !model.trash.isLoadingPreview

    readonly property bool isEmpty: rows.count === 0 && !rows.isLoading
    onIsEmptyChanged: if (isEmpty) ScreenReader.say(nothing.title)

    /// The last entry is gone, and the keyboard with it.
    function passKeyboardOn() {
        const next = restored.visible ? restored : nextItemInFocusChain(false)
        next.forceActiveFocus(Qt.TabFocusReason)
    }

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
            Layout.leftMargin: 14
            text: AppText.bilingual("保留 %1 天，到期自动删除", "Kept for %1 days, then automatically deleted",
                                    [view.model.trash.retentionDays])
            font: Theme.headline
            wrapMode: Text.Wrap
        }
        Button {
            text: AppText.bilingual("清空废纸篓…", "Empty Trash…")
            isDestructive: true
            enabled: rows.count > 0 && view.canAct
            onClicked: deletion.ask(rows.ids(), true, "")
        }
    }
    Rectangle {
        Layout.fillWidth: true
        implicitHeight: notice.implicitHeight + 24
        radius: 12
        color: Qt.alpha(Theme.fill, Theme.fill.a / 2)
        visible: view.notices.isShown
        Accessible.role: Accessible.Grouping
        Accessible.name: view.notices.title

        ColumnLayout {
            id: notice

            x: 14
            y: 12
            width: parent.width - 2 * x
            spacing: 5

            Announcement {
                Layout.fillWidth: true
                text: view.notices.title
                font: Theme.headline
                wrapMode: Text.Wrap
            }
            Announcement {
                Layout.fillWidth: true
                text: view.notices.message
                isNews: !view.model.trash.hasRestoredTask  // the title has told it
                color: Theme.secondaryText
                wrapMode: Text.Wrap
            }
            Button {
                id: restored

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
    Rectangle {
        Layout.fillWidth: true
        Layout.fillHeight: true
        Layout.maximumHeight: implicitHeight
        // As high as all rows, before the page has its size, it would make them all.
        implicitHeight: Math.min(list.contentHeight, Screen.height)
        radius: 12
        color: Theme.sidebar
        visible: rows.count > 0

        RecoveryList {
            id: list

            anchors.fill: parent
            model: rows
            trash: view.model.trash
            canAct: view.canAct
            canRestore: view.model.activity.canRestoreRecoveryEntry
            onDeletionRequested: row => deletion.ask([row.id], false, row.title + " · " + row.version)
            onCountChanged: if (count === 0 && activeFocus) Qt.callLater(view.passKeyboardOn)
        }
    }
    Item {
        Layout.fillWidth: true
        Layout.fillHeight: true
        visible: rows.count === 0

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
            id: nothing

            anchors.centerIn: parent
            width: Math.min(parent.width, 360)
            symbol: "trash"
            title: AppText.bilingual("废纸篓是空的", "Trash is empty")
            description: AppText.bilingual("放弃的录制和删除的工作包会出现在这里。",
                                           "Recordings you discard and work bundles you delete will appear here.")
            visible: !rows.isLoading
        }
    }
    Label {
        Layout.fillWidth: true
        Layout.fillHeight: rows.count > 0  // the room that a short list leaves
        Layout.minimumHeight: implicitHeight
        Layout.leftMargin: 14
        Layout.rightMargin: 14
        text: AppText.bilingual("应用关闭期间到期的内容，会在下次启动后不久清理。永久删除后无法恢复。",
                                "Items that expire while the app is closed are removed soon after its next launch. Permanent deletion cannot be undone.")
        font: Theme.caption
        color: Theme.secondaryText
        wrapMode: Text.Wrap
    }

    PermanentDeletionQuestion {
        id: deletion

        onDiscarded: {
            rows.permanentlyDelete(ids)
            if (isAll) Qt.callLater(view.passKeyboardOn)  // the button that has asked is of no use afterwards
        }
    }
    RecoveryPreviewView {
        trash: view.model.trash
        notices: view.model.notices
    }
}

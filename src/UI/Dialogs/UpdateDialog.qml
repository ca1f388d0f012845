import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI
import Brivanta.Update

/// Shows what is new in a version, and installs it.
Popup {
    id: dialog

    required property UpdateService updates
    readonly property bool isDeciding: updates.offer === UpdateService.Shown
    readonly property bool isDownloading: updates.offer === UpdateService.Downloading

    name: updates.availableUpdateDescription
    isWanted: updates.offer !== UpdateService.Hidden
    modal: true
    focus: true
    closePolicy: updates.offer === UpdateService.Installing ? Popup.NoAutoClose : Popup.CloseOnEscape
    beginning: installButton
    // The button that had the keyboard is gone. A key that is still held down must not cancel the download.
    onIsDownloadingChanged: if (isDownloading) contentItem.forceActiveFocus()
    onClosed: updates.dismiss()

    contentItem: ColumnLayout {
        spacing: 12
        Keys.onPressed: event => scroller.scroll(event)

        Heading {
            Layout.preferredWidth: 440
            text: dialog.updates.availableUpdateDescription
            wrapMode: Text.Wrap
        }
        LongText {
            id: scroller

            Layout.fillWidth: true
            implicitHeight: Math.min(contentHeight, 240)
            contentHeight: notes.height
            visible: notes.text

            Label {
                id: notes

                width: scroller.textWidth
                text: dialog.updates.releaseNotes
                textFormat: Text.PlainText
                wrapMode: Text.Wrap
            }
        }
        ColumnLayout {
            spacing: 6
            visible: !dialog.isDeciding

            Label {
                id: progress

                text: dialog.updates.offer === UpdateService.Installing
                      ? AppText.bilingual("正在安装，完成后会重新打开岚序…", "Installing. Pemble opens again afterwards…")
                      : AppText.bilingual("正在下载更新…", "Downloading the update…")
                font: Theme.callout
                color: Theme.secondaryText
            }
            ProgressBar {
                Layout.fillWidth: true
                value: dialog.updates.downloadProgress
                indeterminate: dialog.updates.offer === UpdateService.Installing
                Accessible.name: progress.text
            }
            Button {
                Layout.alignment: Qt.AlignRight
                Layout.topMargin: 8
                text: AppText.bilingual("取消下载", "Cancel Download")
                visible: dialog.isDownloading
                onClicked: dialog.updates.dismiss()
            }
        }
        RowLayout {
            Layout.topMargin: 8
            spacing: Theme.spacing
            visible: dialog.isDeciding

            Button {
                text: AppText.bilingual("跳过此版本", "Skip This Version")
                flat: true
                onClicked: dialog.updates.skip()
            }
            Item {
                Layout.fillWidth: true
            }
            Button {
                text: AppText.bilingual("稍后", "Later")
                onClicked: dialog.updates.dismiss()
            }
            Button {
                id: installButton

                text: AppText.bilingual("安装并重新打开", "Install and Reopen")
                highlighted: true
                onClicked: dialog.updates.install()
            }
        }
    }
}

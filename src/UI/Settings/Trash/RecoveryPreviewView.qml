import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The files of an entry of the trash, and the selected one of them.
Popup {
    id: sheet

    required property TrashFlow trash
    required property Notices notices

    name: title.text
    modal: true
    focus: true
    beginning: files
    closePolicy: Popup.CloseOnEscape
    padding: 0
    width: Math.min(1100, parent.Window.width - 64)
    height: Math.min(760, parent.Window.height - 64)
    onClosed: trash.closeRecoveryPreview()

    RecoveryPreview {
        id: preview

        trash: sheet.trash
        onChanged: {
            files.currentIndex = 0
            if (isThere) sheet.open()
            else sheet.close()
        }
    }

    contentItem: ColumnLayout {
        spacing: 0

        RowLayout {
            Layout.margins: 18
            spacing: Theme.spacing

            Heading {
                id: title

                Layout.fillWidth: true
                text: AppText.bilingual("废纸篓素材预览", "Trash File Preview")
            }
            Button {
                text: AppText.bilingual("关闭", "Close")
                onClicked: sheet.close()
            }
        }
        RowLayout {
            Layout.leftMargin: 18
            Layout.rightMargin: 18
            Layout.bottomMargin: 12
            spacing: Theme.spacing
            visible: preview.warning

            Icon {
                name: "exclamationmark.triangle"
                color: Theme.orange
            }
            Label {
                Layout.fillWidth: true
                text: preview.warning
                font: Theme.callout
                color: Theme.orange
                wrapMode: Text.Wrap
            }
        }
        Rectangle {
            Layout.fillWidth: true
            implicitHeight: 1
            color: Theme.separator
        }
        RowLayout {
            spacing: 0

            RecoveryFileList {
                id: files

                Layout.fillHeight: true
                Layout.preferredWidth: 225
                focus: true
                model: preview.files
            }
            Rectangle {
                Layout.fillHeight: true
                implicitWidth: 1
                color: Theme.separator
            }
            Item {
                Layout.fillWidth: true
                Layout.fillHeight: true

                // A new one for each file, so that no sound goes on playing.
                Repeater {
                    model: preview.files.slice(files.currentIndex, files.currentIndex + 1)

                    RecoveryMediaPreview {
                        anchors.fill: parent
                        anchors.margins: 22
                        onRevealRequested: preview.reveal(modelData.path, sheet.notices)
                    }
                }
                ContentUnavailableView {
                    anchors.centerIn: parent
                    width: parent.width - 44
                    symbol: "doc.text"
                    title: AppText.bilingual("没有可预览的素材", "No previewable files")
                    visible: files.count === 0
                }
            }
        }
    }
}

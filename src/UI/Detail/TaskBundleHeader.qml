import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The name of a task, and what happens to the changes of it.
Rectangle {
    id: header

    required property AppModel model
    required property TaskBundleDetailViewModel viewModel
    readonly property TaskBundleChanges changes: viewModel.changes
    readonly property alias isAtSaving: savingBar.isAtSaving

    /// For the keyboard, when the button that it was at is gone
    function goOn() {
        rename.forceActiveFocus(Qt.TabFocusReason)
    }

    implicitHeight: rows.implicitHeight + 32
    color: Theme.background
    z: 1

    ColumnLayout {
        id: rows

        x: Math.max(28, (parent.width - 1120) / 2)
        y: 16
        width: parent.width - 2 * x
        spacing: 10

        RowLayout {
            id: top

            Layout.fillWidth: true
            spacing: 14

            Image {
                Layout.alignment: Qt.AlignTop
                Layout.preferredWidth: 48
                Layout.preferredHeight: 48
                source: CharacterArtwork.source("OrvelCompanion")
                sourceSize: Qt.size(96, 96)
                fillMode: Image.PreserveAspectFit
                mipmap: true
                visible: status === Image.Ready
                Accessible.ignored: true
            }
            Column {
                id: name

                Layout.fillWidth: true
                spacing: 2

                Row {
                    spacing: 4

                    Heading {
                        anchors.verticalCenter: parent.verticalCenter
                        // Beside the buttons for saving, also while they are not there: they push nothing down
                        width: Math.min(implicitWidth, top.width - name.x - savingBar.implicitWidth - top.spacing
                                                       - rename.width - parent.spacing)
                        text: header.viewModel.title
                        font: Theme.title2
                        wrapMode: Text.Wrap
                        maximumLineCount: 2
                        elide: Text.ElideRight

                        HoverHandler {
                            id: pointer
                        }
                        ToolTip.visible: pointer.hovered && truncated
                        ToolTip.delay: Theme.toolTipDelay
                        ToolTip.text: text
                    }
                    Button {
                        id: rename

                        readonly property string purpose: AppText.bilingual("修改工作名称", "Change workflow name")

                        flat: true
                        horizontalPadding: 7
                        icon.name: "pencil"
                        icon.width: 14
                        icon.height: 14
                        ToolTip.text: header.changes.obstacles.renaming || purpose
                        enabled: !header.changes.obstacles.renaming
                        Accessible.name: ScreenReader.nameOf(purpose, enabled)
                        Accessible.description: header.changes.obstacles.renaming
                        onClicked: header.model.revisions.beginRenameSelectedTask()
                    }
                }
                Label {
                    text: header.viewModel.date
                    font: Theme.callout
                    color: Theme.secondaryText
                    visible: !saved.visible
                }
                // In place of the date, so that the page below stays under the pointer
                StatusMessage {
                    id: saved

                    // Who has gone on writing meanwhile has the buttons for saving there, and little room
                    readonly property string title: savingBar.visible ? "" : header.changes.savedTitle
                    readonly property real room: width - 16 - spacing  // beside the symbol

                    function telling(title: string): string {
                        return AppText.bilingual("新版本“%1”已生成，原版本仍然保留。",
                                                 "The new version “%1” was created. The original version is still available.",
                                                 [title])
                    }

                    width: parent.width
                    symbol: "checkmark.circle.fill"
                    color: Theme.green
                    // A long name gives way to what is said of it
                    text: title && telling(letters.elidedText(title, Text.ElideRight, room - letters.advanceWidth(telling(""))))
                    maximumLineCount: 1
                    isNews: false  // the place where it can be handed over says so too

                    FontMetrics {
                        id: letters

                        font: Theme.callout
                    }
                }
            }
            TaskBundleSaveChangesBar {
                id: savingBar

                Layout.alignment: Qt.AlignTop
                Layout.fillWidth: false
                // The keyboard waits here for the next version, however long that is being read
                visible: header.changes.hasUnsavedChanges || (isAtSaving && header.changes.isSaving)
                changes: header.changes
                onDiscarded: header.goOn()
            }
        }
        RowLayout {
            spacing: 12
            visible: problem.text && header.changes.hasUnsavedChanges && !header.changes.isSaving

            StatusMessage {
                id: problem

                Layout.fillWidth: true
                symbol: "exclamationmark.circle.fill"
                color: header.changes.saveErrorMessage ? Theme.red : Theme.orange
                text: header.changes.saveErrorMessage || header.changes.obstacles.saving
            }
            Button {
                text: AppText.bilingual("重新打开", "Reopen")
                visible: header.changes.saveErrorMessage && header.changes.isFileChanged
                onClicked: header.changes.reopening()
            }
        }
        StatusMessage {
            symbol: "internaldrive"
            color: Theme.orange
            text: AppText.bilingual("改动还没有写入磁盘，请尽快保存：%1",
                                    "Your changes are not on the disk yet. Save them soon: %1",
                                    [header.changes.keepErrorMessage])
            visible: header.changes.keepErrorMessage && header.changes.hasUnsavedChanges
        }
    }
    Rectangle {
        anchors.bottom: parent.bottom
        width: parent.width
        height: 1
        color: Theme.separator
    }
}

import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// What is being done with a recording, and what the user can do about it.
Rectangle {
    id: view

    required property AppModel model
    required property var status

    implicitHeight: card.implicitHeight + 36
    radius: 12
    color: Qt.alpha(Theme.accent, 0.07)

    RowLayout {
        id: card

        x: 18
        y: 18
        width: parent.width - 36
        spacing: 14

        BusyIndicator {
            Layout.alignment: Qt.AlignTop
            visible: view.status.isActive
            Accessible.name: AppText.bilingual("正在整理", "Organizing")
        }
        Icon {
            Layout.alignment: Qt.AlignTop
            implicitWidth: 20
            implicitHeight: 20
            name: view.status.isFailed ? "exclamationmark.circle" : "pause.circle"
            color: view.status.isFailed ? Theme.orange : Theme.secondaryText
            visible: !view.status.isActive
        }
        ColumnLayout {
            spacing: 12

            Label {
                Layout.fillWidth: true
                text: view.status.message || AppText.bilingual("正在保存录制内容…", "Saving the recording…")
                font: Theme.headline
                wrapMode: Text.Wrap
            }
            ProgressBar {
                Layout.fillWidth: true
                value: view.status.progress
                visible: view.status.isTranscribing
                Accessible.name: AppText.bilingual("录音转写进度", "Transcription progress")
            }
            Button {
                text: AppText.bilingual("暂停，保留进度", "Pause and Keep Progress")
                visible: view.status.isTranscribing
                onClicked: view.model.processing.pauseTranscription()
            }
            Flow {
                Layout.fillWidth: true
                spacing: Theme.spacing
                visible: view.status.canResume

                Button {
                    text: AppText.bilingual("继续／重试未完成部分", "Continue / Retry Unfinished Audio")
                    highlighted: true
                    onClicked: view.model.worker.resumeBackgroundJob(view.status.id)
                }
                Button {
                    text: AppText.bilingual("保留现有材料继续", "Continue with Existing Material")
                    visible: view.status.canKeepMaterials
                    isDestructive: true  // what has no text by then never gets one
                    foreground: Theme.text
                    onClicked: view.model.worker.resumeBackgroundJobKeepingMaterials(view.status.id)
                }
            }
            Label {
                Layout.fillWidth: true
                text: AppText.bilingual("整理好后会显示在这里，现在可以先看图、听录音。",
                                        "The result will appear here. You can view screenshots and listen while you wait.")
                font: Theme.callout
                color: Theme.secondaryText
                wrapMode: Text.Wrap
            }
            Label {
                Layout.fillWidth: true
                text: AppText.bilingual("整理完成后才能编辑和派发工作包。",
                                        "You can edit it and hand it to AI when organization finishes.")
                font: Theme.caption
                color: Theme.secondaryText
                wrapMode: Text.Wrap
            }
        }
    }
}

import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

/// The sound of a work bundle, to be heard.
ColumnLayout {
    id: section

    required property TaskBundleDetailViewModel viewModel

    spacing: 10
    visible: rows.count > 0

    SectionHeading {
        title: AppText.bilingual("录音回放", "Recording Playback")
        details: AppText.bilingual("这里可以回听演示时的原始声音；播放不会修改工作包。",
                                   "Listen to the original demonstration audio here. Playback does not change the work bundle.")
    }
    StatusMessage {
        Layout.fillWidth: true
        symbol: "lock"
        isNews: false
        text: section.viewModel.wasSessionLocked
            ? AppText.bilingual("演示期间屏幕曾锁定：那段时间没有声音、画面和操作记录。",
                                "The screen was locked for a while. Of that time there is no sound, no picture and no input.")
            : ""
    }
    Repeater {
        id: rows

        model: Recordings {
            viewModel: section.viewModel
        }
        delegate: MediaRow {
            id: recording

            required property var row

            title: row.name
            details: row.words === undefined || section.viewModel.readOnlyReason ? row.origin
                : AppText.bilingual("%1 · 听错的地方可以改正", "%1 · correct what was misheard", [row.origin])
            below: SpokenWords {
                changes: section.viewModel.changes
                recording: recording.row
            }

            media: TaskBundleAudioPlaybackButton {
                name: recording.row.name
                isMediaActive: section.viewModel.isMediaActive

                controller: TaskBundleSupplementAudioController {
                    source: recording.row.source
                    durationMilliseconds: recording.row.duration
                }
            }
            Label {
                text: recording.row.size
                font: Theme.caption
                color: Theme.secondaryText
            }
        }
    }
}

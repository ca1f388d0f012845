import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// A recording while it becomes a task: its pictures and sound, what is being done, and what the user can do about it.
ColumnLayout {
    id: view

    required property AppModel model
    required property var status
    /// False while the settings lie over it: then nothing plays
    readonly property bool isMediaActive: visible

    spacing: 0
    onIsMediaActiveChanged: if (!isMediaActive) viewer.close()

    ScreenshotViewer {
        id: viewer

        onLeft: id => screenshots.goTo(Number(id))
    }

    Item {
        Layout.fillWidth: true
        implicitHeight: header.implicitHeight + 32

        RowLayout {
            id: header

            x: Math.max(28, (parent.width - 1120) / 2)
            y: 16
            width: parent.width - 2 * x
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
            ColumnLayout {
                spacing: 3

                Heading {
                    Layout.fillWidth: true
                    text: view.status.title
                    font: Theme.title2
                    wrapMode: Text.Wrap
                    maximumLineCount: 2
                    elide: Text.ElideRight
                }
                Label {
                    text: view.status.date
                    font: Theme.callout
                    color: Theme.secondaryText
                }
            }
        }
        Rectangle {
            anchors.bottom: parent.bottom
            width: parent.width
            height: 1
            color: Theme.separator
        }
    }
    ScrollingPage {
        Layout.fillWidth: true
        Layout.fillHeight: true

        Flow {
            width: parent.width
            spacing: 24

            StatusMessage {
                isNews: false
                symbol: "checkmark.circle"
                text: AppText.bilingual("录制已结束，可以先查看截图和录音",
                                        "Recording finished. Review screenshots and audio now.")
            }
            StatusMessage {
                isNews: false
                symbol: "photo"
                readonly property int count: view.status.screenshots.length

                text: AppText.bilingual("%1 张截图", count === 1 ? "1 screenshot" : "%1 screenshots", [count])
            }
            StatusMessage {
                isNews: false
                symbol: "waveform"
                readonly property int count: view.status.recordings.length

                text: AppText.bilingual("%1 段录音", count === 1 ? "1 recording" : "%1 recordings", [count])
            }
            StatusMessage {
                isNews: false
                symbol: "clock"
                text: view.status.length
            }
        }
        ColumnLayout {
            width: parent.width
            spacing: 10

            SectionHeading {
                title: AppText.bilingual("关键步骤截图", "Key-step Screenshots")
                details: screenshots.count > 0 ? ""
                       : AppText.bilingual("这次演示没有截图。", "This demonstration has no screenshots.")
            }
            PictureStrip {
                id: screenshots

                Layout.fillWidth: true
                model: view.status.screenshots
                visible: count > 0
                Accessible.name: AppText.bilingual("关键步骤截图", "Key-step Screenshots")

                delegate: Column {
                    id: screenshot

                    required property var modelData
                    required property int index

                    signal opened

                    onOpened: viewer.previews.openRecorded(view.status.screenshots, index)
                    spacing: 6
                    onActiveFocusChanged: if (activeFocus) picture.forceActiveFocus()

                    PictureButton {
                        id: picture

                        width: 180
                        height: 112
                        focusPolicy: Qt.NoFocus
                        hasRing: screenshot.ListView.isCurrentItem && screenshots.activeFocus
                        source: screenshot.modelData.source
                        text: AppText.bilingual("查看第 %1 张截图", "View screenshot %1", [screenshot.index + 1])
                        onClicked: screenshot.opened()
                    }
                    Label {
                        text: AppText.bilingual("第 %1 张", "Screenshot %1", [screenshot.index + 1])
                        font: Theme.caption
                        color: Theme.secondaryText
                    }
                }
            }
        }
        ColumnLayout {
            width: parent.width
            spacing: 10

            SectionHeading {
                title: AppText.bilingual("录音回放", "Recording Playback")
                details: recordings.count > 0 ? ""
                       : AppText.bilingual("这次演示没有可回放的录音。", "This demonstration has no audio recording.")
            }
            Repeater {
                id: recordings

                model: view.status.recordings
                delegate: MediaRow {
                    id: recording

                    required property var modelData

                    title: modelData.name

                    media: TaskBundleAudioPlaybackButton {
                        name: recording.modelData.name
                        isMediaActive: view.isMediaActive
                        unknownDurationTitle: AppText.bilingual("播放", "Play")

                        controller: TaskBundleSupplementAudioController {
                            source: recording.modelData.source
                        }
                    }
                }
            }
        }
        ColumnLayout {
            width: parent.width
            spacing: 12

            SectionHeading {
                title: AppText.bilingual("任务与步骤", "Task and Steps")
            }
            InitialWorkBundleStatusCard {
                Layout.fillWidth: true
                model: view.model
                status: view.status
            }
        }
    }
}

import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// How far the download is that the application can do without at first: the speech model, or the artwork of the second
/// character (`persona`). Not there once it is ready, and where nothing is downloaded.
ColumnLayout {
    id: view

    required property RuntimeResourceManager resources
    property bool persona: false
    property bool showsSpeechPurpose: false

    readonly property string phase: persona ? resources.personaPhase : resources.speechPhase
    readonly property real progress: Math.min(persona ? resources.personaFraction : resources.speechFraction, 1)
    readonly property bool isNeeded: (resources.managesResources || phase === "failed") && phase !== "ready"
    readonly property bool isWorking: phase !== "awaitingConsent"
                                      && phase !== "failed"

    spacing: 6
    visible: isNeeded

    RowLayout {
        spacing: 6

        RowLayout {
            Layout.fillHeight: false  // the symbol stands at the first line, however high the button beside them is
            spacing: 6

            Icon {
                Layout.alignment: Qt.AlignTop
                implicitWidth: 14
                implicitHeight: 14
                name: view.persona ? "person.crop.rectangle" : "waveform"
                color: Theme.accent
            }
            Flow {
                Layout.fillWidth: true
                spacing: 10

                Label {
                    width: Math.min(implicitWidth, parent.width)
                    text: view.persona ? view.resources.personaMessage : view.resources.speechMessage
                    font: Theme.caption
                    wrapMode: Text.Wrap
                }
                Label {
                    width: Math.min(implicitWidth, parent.width)
                    text: AppText.bilingual("用于离线识别录音，把你的讲解转成文字。",
                                            "Turns what you say in a recording into text, without the internet.")
                    font: Theme.caption
                    color: Theme.secondaryText
                    wrapMode: Text.Wrap
                    visible: view.showsSpeechPurpose && !view.persona
                }
            }
        }
        Button {
            text: view.persona ? AppText.bilingual("下载苓舟（%1 MB）", "Download Irvessa (%1 MB)",
                                                    [view.resources.personaMegabytes])
                               : AppText.bilingual("准备本机语音", "Prepare Speech")
            font: Theme.caption
            visible: view.phase === "awaitingConsent"
            onClicked: view.resources.approvePreparation(view.persona)
        }
        Button {
            text: AppText.bilingual("重试", "Retry")
            font: Theme.caption
            flat: true
            foreground: Theme.accent
            visible: view.phase === "failed"
            onClicked: view.resources.retry()
        }
        Label {
            text: Math.floor(view.progress * 100) + "%"
            font: Theme.caption
            color: Theme.secondaryText
            visible: view.isWorking && view.progress >= 0
        }
    }
    ProgressBar {
        Layout.fillWidth: true
        value: Math.max(0, view.progress)
        indeterminate: view.progress < 0
        visible: view.isWorking
        Accessible.name: view.persona ? AppText.bilingual("苓舟素材下载进度", "Progress of Irvessa's artwork")
                                      : AppText.bilingual("语音资源准备进度", "Progress of the speech resources")
    }
    Label {
        text: Math.floor(view.progress * view.resources.speechMegabytes) + " / " + view.resources.speechMegabytes + " MB"
        font: Theme.caption2
        color: Theme.secondaryText
        visible: !view.persona && view.phase === "downloading" && view.progress >= 0
    }
}

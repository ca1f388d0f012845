import QtQuick
import Brivanta.Style
import Brivanta.UI

/// Records a spoken note for the next revision, and ends it.
HelpfulButton {
    id: button

    required property TaskBundleDetailViewModel viewModel
    readonly property string obstacle: viewModel.changes.obstacles.narration
    readonly property TaskBundleSupplementAudioRecorder recorder: TaskBundleSupplementAudioRecorder {
        viewModel: button.viewModel
    }
    readonly property bool isRecording: recorder.isRecording

    text: isRecording ? AppText.bilingual("结束加录 %1", "Finish Recording %1", [recorder.elapsed])
                      : AppText.bilingual("加录一段", "Record More")
    // Without the time: screen readers would say each second into the recording.
    name: isRecording ? AppText.bilingual("结束加录", "Finish Recording") : text
    symbol: isRecording ? "stop.circle.fill" : "mic.badge.plus"
    highlighted: isRecording
    tint: Theme.red
    isUsable: isRecording || !obstacle
    isBusy: recorder.isFinishing
    help: isRecording
          ? AppText.bilingual("结束后，这段录音会先加入新版本草稿，可试听或移除。",
                              "The recording is added to the new-version draft first, where it can be previewed or removed.")
          : obstacle || AppText.bilingual("直接补录一段讲解，只进入新版本草稿",
                                          "Record an additional explanation directly into the new-version draft")
    onClicked: isRecording ? recorder.stopRecording() : recorder.startRecording()
}

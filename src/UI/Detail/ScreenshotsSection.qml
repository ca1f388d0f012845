import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The key-step screenshots of a work bundle, and the ways to add more pictures and sound to its next revision.
ColumnLayout {
    id: section

    required property AppModel model
    required property TaskBundleDetailViewModel viewModel
    readonly property TaskBundleChanges changes: viewModel.changes

    /// Something could not be added. The message may lie out of sight.
    signal complained(message: Item)

    /// Which pictures are in sight, for the page of the next version
    function place(): var {
        return { showsAll: frames.showsAllKeyFrames, left: strip.leftWithoutRemoved() }
    }
    function goOnAt(place: var) {
        frames.showsAllKeyFrames = place.showsAll
        strip.contentX = place.left
    }
    /// Where another press of the same key opens a picture, and takes none.
    function takeKeyboard() {
        if (strip.count > 0 && !UserHands.isAtMouse()) strip.goTo(strip.currentIndex)
    }

    spacing: 12

    KeyFrames {
        id: frames

        viewModel: section.viewModel
    }
    Supplements {
        id: supplements

        viewModel: section.viewModel
    }
    TaskBundleScreenshotCaptureController {
        id: camera

        app: section.model
        viewModel: section.viewModel
    }
    Connections {
        target: section.viewModel
        function onIsMediaActiveChanged() { if (!section.viewModel.isMediaActive) camera.cancel() }
    }
    ScreenshotViewer {
        id: viewer

        viewModel: section.viewModel
        onLeft: id => strip.goTo(frames.placeOf(id))
    }
    OpenPanel {
        id: audioFiles

        title: AppText.bilingual("导入录音", "Import Audio")
        prompt: AppText.bilingual("导入", "Import")
        nameFilter: AppText.bilingual("录音 (%1)", "Audio (%1)",
                                      ["*.m4a *.mp3 *.wav *.flac *.ogg *.aac *.aiff *.caf *.amr *.mka"])
        place: OpenPanel.Music
        takesSeveral: true
        onChosenSeveral: paths => supplements.importAudio(paths)
    }
    OpenPanel {
        id: screenshotFiles

        title: AppText.bilingual("导入截图", "Import Screenshots")
        prompt: AppText.bilingual("导入", "Import")
        nameFilter: AppText.bilingual("图片 (%1)", "Images (%1)", [supplements.pictureFileNames])
        place: OpenPanel.Pictures
        takesSeveral: true
        onChosenSeveral: paths => supplements.importScreenshots(paths)
    }

    RowLayout {
        spacing: 12

        SectionHeading {
            title: AppText.bilingual("关键步骤", "Key Steps")
            details: frames.keyFrameSummaryText
        }
        Button {
            Layout.alignment: Qt.AlignTop
            text: frames.showsAllKeyFrames ? AppText.bilingual("只看重点", "Show Highlights")
                                           : AppText.bilingual("查看全部", "Show All")
            visible: frames.hasMore
            onClicked: frames.showsAllKeyFrames = !frames.showsAllKeyFrames
        }
    }
    KeyFrameStrip {
        id: strip

        Layout.fillWidth: true
        viewModel: section.viewModel
        frames: frames
        visible: count > 0
        onOpened: assetID => viewer.openKeyFrame(assetID)
    }
    Label {
        Layout.fillWidth: true
        topPadding: 14
        bottomPadding: 14
        text: AppText.bilingual("这个工作包没有可预览的关键步骤截图。",
                                "This bundle has no key-step screenshots available to preview.")
        font: Theme.callout
        color: Theme.secondaryText
        wrapMode: Text.Wrap
        visible: strip.count === 0
    }
    Flow {
        Layout.fillWidth: true
        spacing: Theme.spacing

        NarrationButton {
            id: narration

            viewModel: section.viewModel
        }
        HelpfulButton {
            text: AppText.bilingual("导入录音…", "Import Audio…")
            symbol: "waveform.badge.plus"
            isUsable: !section.changes.obstacles.addition
            help: section.changes.obstacles.addition
                  || AppText.bilingual("也可以选择已有音频加入新版本草稿",
                                       "You can also choose an existing audio file for the new-version draft")
            onClicked: audioFiles.open()
        }
        HelpfulButton {
            text: camera.isCapturing ? AppText.bilingual("正在截图…", "Capturing…")
                                     : AppText.bilingual("截取屏幕", "Capture Screen")
            symbol: "camera.viewfinder"
            isUsable: !section.changes.obstacles.screenshot
            help: section.changes.obstacles.screenshot
                  || AppText.bilingual(
                      "隐藏岚序后使用系统截图，完成后加入新版本草稿",
                      "Hide Pemble, use the system screenshot tool, then add the capture to the new-version draft")
            onClicked: camera.captureSupplementScreenshot()
        }
        HelpfulButton {
            text: AppText.bilingual("导入截图…", "Import Screenshots…")
            symbol: "photo.badge.plus"
            isUsable: !section.changes.obstacles.addition
            help: section.changes.obstacles.addition
                  || AppText.bilingual("选择已有图片加入新版本草稿",
                                       "Choose existing images for the new-version draft")
            onClicked: screenshotFiles.open()
        }
    }
    Rectangle {
        Layout.fillWidth: true
        implicitHeight: undo.implicitHeight + 20
        radius: 9
        color: Theme.sidebar
        visible: frames.lastRemovedScreenshotID

        RowLayout {
            id: undo

            x: 10
            y: 10
            width: parent.width - 20
            spacing: 8

            Icon {
                name: "checkmark.circle"
                color: Theme.secondaryText
            }
            Label {
                Layout.fillWidth: true
                text: ScreenReader.sentences([
                    AppText.bilingual("已在草稿中标记移除，原工作包没有改变。",
                                      "Marked for removal in the draft. The original bundle is unchanged."),
                    frames.othersInWindow])
                font: Theme.callout
                color: Theme.secondaryText
                wrapMode: Text.Wrap
            }
            Button {
                text: AppText.bilingual("撤销移除", "Undo Removal")
                icon.name: "arrow.uturn.backward"
                flat: true
                onClicked: frames.restoreScreenshot(frames.lastRemovedScreenshotID)
            }
        }
    }
    StatusMessage {
        symbol: "hourglass.circle.fill"
        text: section.changes.checkMessage
    }
    Complaint {
        symbol: "exclamationmark.triangle.fill"
        text: section.changes.mediaErrorMessage
    }
    Complaint {
        symbol: "mic.slash.fill"
        text: narration.recorder.errorMessage
    }
    Complaint {
        symbol: "camera.fill"
        text: camera.errorMessage
    }

    component Complaint: StatusMessage {
        id: complaint

        property bool isNew: false
        /// Nobody is led away from what they are writing.
        readonly property bool isTimely: isNew && !UserHands.areBusy

        function present() {
            if (!isTimely) return
            isNew = false
            section.complained(complaint)
        }

        color: Theme.orange
        onTextChanged: isNew = text !== ""
        onIsTimelyChanged: Qt.callLater(present)
    }
}

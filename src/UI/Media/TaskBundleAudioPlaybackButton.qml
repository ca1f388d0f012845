import QtQuick
import QtQuick.Controls
import Brivanta.Style
import Brivanta.UI

/// Plays a recording and pauses it; below the symbol stands how long it is.
Button {
    id: button

    required property TaskBundleSupplementAudioController controller
    /// Of the recording
    required property string name
    /// False while the page is not to be seen: then nothing plays
    required property bool isMediaActive
    property string unknownDurationTitle: AppText.bilingual("时长不可读", "Length unknown")
    /// A file that was opened at once, and can't be read
    property bool isUnreadable: false

    implicitWidth: 76
    implicitHeight: 52
    enabled: isMediaActive && !isUnreadable
    isBusy: controller.isLoading
    text: {
        const action = controller.isPlaying ? AppText.bilingual("暂停录音 %1", "Pause recording %1", [name])
                                            : AppText.bilingual("播放录音 %1", "Play recording %1", [name])
        return controller.duration ? AppText.bilingual("%1，时长 %2", "%1, duration %2", [action, controller.duration])
                                   : action
    }
    ToolTip.text: AppText.bilingual("播放或暂停这段录音", "Play or pause this recording")
    onClicked: controller.togglePlayback()
    onIsMediaActiveChanged: if (!isMediaActive) controller.stop()

    contentItem: Item {
        BusyIndicator {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 18
            height: 18
            visible: button.controller.isLoading
        }
        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 18
            height: 18
            name: button.controller.isPlaying ? "pause.fill" : "play.fill"
            color: Theme.text
            visible: !button.controller.isLoading
        }
        Label {
            anchors.bottom: parent.bottom
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            text: button.controller.duration || button.unknownDurationTitle
            font: Theme.caption2
            fontSizeMode: Text.HorizontalFit
            minimumPointSize: 6
            color: Theme.secondaryText
            Accessible.ignored: true
        }
    }
}

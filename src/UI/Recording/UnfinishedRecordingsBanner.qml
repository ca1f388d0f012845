import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// Reminds of recordings that wait until the user goes on with them.
Rectangle {
    id: banner

    required property AppModel model
    /// It moves the page below: only what the user does may change that, and no work in the background.
    readonly property bool isShown: recordings.count > 0 && !model.activity.isAwaitingTaskName
    readonly property string reminder: AppText.bilingual("有一段录制等待继续", "An unfinished recording is waiting")
    /// Of how many screen readers have said so
    property int toldRecordings: 0

    onIsShownChanged: {
        if (!isShown) return
        if (recordings.count > toldRecordings) ScreenReader.say(reminder)
        toldRecordings = recordings.count
    }
    implicitHeight: isShown ? recordings.implicitHeight + 24 : 0
    visible: implicitHeight > 0
    clip: true
    color: Theme.sidebar

    Behavior on implicitHeight {
        NumberAnimation {
            duration: 180
            easing.type: Easing.InOutQuad
        }
    }

    ListView {
        id: recordings

        readonly property int rowsSeen: 3

        x: 12
        y: 12
        width: parent.width - 24
        implicitHeight: count > rowsSeen ? contentHeight / count * rowsSeen : contentHeight
        height: implicitHeight
        spacing: Theme.spacing
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        ScrollBar.vertical: ScrollBar {}

        model: UnfinishedRecordingRows {
            app: banner.model
        }
        delegate: RowLayout {
            id: recording

            required property var row

            width: ListView.view.width - 12
            spacing: 10

            Icon {
                name: "waveform.badge.exclamationmark"
                color: Theme.orange
            }
            Label {
                text: recording.row.title || banner.reminder
                elide: Text.ElideRight
                Layout.fillWidth: true
                Layout.maximumWidth: Math.ceil(implicitWidth)  // the layout knows whole pixels only
            }
            Label {
                Layout.fillWidth: true
                text: recording.row.details
                color: Theme.secondaryText
            }
            Button {
                focusPolicy: Qt.TabFocus  // it will be gone
                text: AppText.bilingual("继续处理", "Continue")
                subject: recording.row.title || recording.row.details
                enabled: !banner.model.activity.isRecording && !banner.model.activity.isPreparingOrPackaging
                onClicked: banner.model.naming.resumePendingTranscription(recording.row.id)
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

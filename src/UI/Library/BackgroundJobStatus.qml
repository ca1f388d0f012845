import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

/// How far a background job is.
RowLayout {
    id: status

    required property var job
    /// Not where the page beside the list offers the same
    property bool canResume: job.canResume
    readonly property color color: job.isFailed ? Theme.orange : Theme.secondaryText

    signal resumeRequested

    spacing: 6

    BusyIndicator {
        implicitWidth: 14
        implicitHeight: 14
        visible: status.job.isActive
    }
    Icon {
        implicitWidth: 13
        implicitHeight: 13
        name: status.job.isFailed ? "exclamationmark.circle" : "pause.circle"
        color: status.color
        visible: !status.job.isActive
    }
    Label {
        Layout.fillWidth: true
        text: status.job.phase
        font: Theme.caption
        color: status.color
        elide: Text.ElideRight
        Accessible.description: status.job.errorMessage

        HoverHandler {
            id: pointer
        }
        ToolTip.visible: pointer.hovered && status.job.errorMessage
        ToolTip.text: status.job.errorMessage
        ToolTip.delay: Theme.toolTipDelay
    }
    Button {
        text: AppText.bilingual("继续整理", "Resume")
        subject: status.job.title
        font: Theme.caption
        verticalPadding: 3
        horizontalPadding: 8
        visible: status.job.canResume
        enabled: status.canResume
        opacity: status.canResume ? 1 : 0
        onClicked: status.resumeRequested()
    }
}

import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI
import Brivanta.Update

/// Tells quietly of an update that does not show itself.
Rectangle {
    id: banner

    required property UpdateService updates

    implicitHeight: visible ? row.implicitHeight + 20 : 0
    visible: updates.gentleReminderAvailable && updates.availableUpdateDescription
    color: Theme.sidebar

    RowLayout {
        id: row

        x: 12
        y: 10
        width: parent.width - 24
        spacing: 10

        Icon {
            implicitWidth: 16
            implicitHeight: 16
            name: "arrow.down.circle"
            color: Theme.accent
        }
        Label {
            Layout.fillWidth: true
            text: [banner.updates.availableUpdateDescription, banner.updates.safetyMessage].filter(Boolean).join(" · ")
            font: Theme.callout
            elide: Text.ElideRight
        }
        Button {
            text: AppText.bilingual("查看更新", "View Update")
            onClicked: banner.updates.showAvailableUpdate()
        }
    }
    Rectangle {
        anchors.bottom: parent.bottom
        width: parent.width
        height: 1
        color: Theme.separator
    }
}

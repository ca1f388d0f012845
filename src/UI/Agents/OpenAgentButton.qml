import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

/// An agent in the settings; a click opens its application.
Button {
    id: button

    required property var agent
    required property bool isOpening

    flat: true
    text: agent.name
    horizontalPadding: 8
    // What is being opened shall not look as if it could not be.
    opacity: enabled || isOpening ? 1 : 0.45
    Accessible.description: AppText.bilingual("只打开本机 Agent，不会复制、粘贴或发送工作包。",
        "Opens only the local Agent without copying, pasting, or sending a work bundle.")

    contentItem: RowLayout {
        spacing: 10

        AgentIcon {
            icon: button.agent.icon
        }
        ColumnLayout {
            spacing: 2

            Label {
                Layout.fillWidth: true
                text: button.text
                elide: Text.ElideRight
            }
            Label {
                Layout.fillWidth: true
                text: AppText.bilingual("已检测到 · 点击打开检查", "Detected · click to open and check")
                font: Theme.caption
                color: Theme.secondaryText
                elide: Text.ElideRight
            }
        }
        BusyIndicator {
            implicitWidth: 16
            implicitHeight: 16
            visible: button.isOpening
        }
        Icon {
            implicitWidth: 14
            implicitHeight: 14
            name: "arrow.up.forward.app"
            color: Theme.accent
            visible: !button.isOpening
        }
        Label {
            text: AppText.bilingual("打开", "Open")
            font: Qt.font({
                family: Theme.callout.family,
                pointSize: Theme.callout.pointSize,
                weight: Font.DemiBold
            })
            color: Theme.accent
            visible: !button.isOpening
        }
    }
}

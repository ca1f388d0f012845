import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The agents on this computer: to be opened, added and removed. Nothing is delivered from here.
ColumnLayout {
    id: view

    required property InstalledAgents agents

    spacing: 20

    Connections {
        target: view.agents
        function onRemoved(name: string) {
            ScreenReader.say(AppText.bilingual("已移除“%1”", "%1 removed", [name]))
        }
    }
    SettingsGroup {
        Layout.fillWidth: true
        title: AppText.bilingual("此 Mac 上的 Agent", "Agents on This Mac")
        note: AppText.bilingual(
            "这里只用来检查并打开已安装的 Agent，不会读取、复制、粘贴或发送任何工作包。需要交付时，请回到工作包详情页开始。",
            "This section only checks and opens installed Agents. It never reads, copies, pastes, or sends a work bundle. "
            + "Return to a work bundle's detail page when you are ready to deliver it.")

        Label {
            Layout.fillWidth: true
            Layout.margins: 14
            text: AppText.bilingual("没有检测到已支持的桌面 Agent。", "No supported desktop agents were detected.")
            color: Theme.secondaryText
            wrapMode: Text.Wrap
            visible: view.agents.all.length === 0
        }
        Repeater {
            model: view.agents.all

            ColumnLayout {
                id: row

                required property var modelData
                required property int index

                Layout.fillWidth: true
                spacing: 0

                SettingsSeparator {
                    visible: row.index > 0
                }
                RowLayout {
                    Layout.margins: 6
                    spacing: 10

                    OpenAgentButton {
                        Layout.fillWidth: true
                        agent: row.modelData
                        isOpening: view.agents.openingAgentID === row.modelData.id
                        enabled: !view.agents.openingAgentID
                        onClicked: view.agents.openInstalledAgent(row.modelData.id)
                    }
                    Button {
                        text: AppText.bilingual("移除", "Remove")
                        flat: true
                        isDestructive: true
                        visible: row.modelData.isCustom
                        Accessible.description: row.modelData.name
                        onClicked: view.agents.removeCustomAgent(row.modelData.id)
                    }
                }
            }
        }
    }
    SettingsGroup {
        Layout.fillWidth: true
        title: AppText.bilingual("高级", "Advanced")
        note: AppText.bilingual(
            "选择一个已安装的应用。这里只登记它供你检查和打开，不运行 Shell 命令，也不会交付工作包。",
            "Choose an installed app. This registers it only for checking and opening; it never runs shell commands or "
            + "delivers a work bundle.")

        AddAgentButton {
            Layout.margins: 14
            text: AppText.bilingual("添加自定义 Agent…", "Add Custom Agent…")
            agents: view.agents
        }
    }
}

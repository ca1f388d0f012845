import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// Who may receive text from recordings, and the way to withdraw that.
SettingsGroup {
    id: view

    required property AIDataSharingConsentController consent
    readonly property bool hasRecipients: consent.recipients.length > 0

    title: AppText.bilingual("隐私与 AI 数据", "Privacy and AI Data")
    note: AppText.bilingual("AI 整理前会说明接收厂商并征求同意。只发送必要文字；原始录音、截图和完整工作包留在本机。",
                            "Before AI organization, you are asked to approve the named recipient. Only necessary text is sent; original audio, screenshots, and complete bundles stay on this Mac.")

    Repeater {
        model: view.consent.recipients

        // Not a ColumnLayout, which would keep the height that a wrapped text has in one line
        Column {
            id: recipient

            required property var modelData

            Layout.fillWidth: true
            topPadding: 14
            spacing: 14

            RowLayout {
                x: 14
                width: parent.width - 2 * x
                spacing: 14

                Label {
                    Layout.fillWidth: true
                    text: recipient.modelData.description
                    wrapMode: Text.Wrap
                }
                Label {
                    text: recipient.modelData.host
                    color: Theme.secondaryText
                }
            }
            SettingsSeparator {
                x: 14
                width: parent.width - x
            }
        }
    }
    RowLayout {
        Layout.margins: 14
        spacing: Theme.spacing

        Label {
            Layout.fillWidth: true
            text: view.hasRecipients ? AppText.bilingual("撤回适用于后续上传，已发送的请求不能收回。",
                                                         "Revocation applies to future uploads; sent requests cannot be recalled.")
                                     : AppText.bilingual("尚未允许向 AI 发送文字。", "AI text sharing has not been approved.")
            font: Theme.caption
            color: Theme.secondaryText
            wrapMode: Text.Wrap
        }
        Button {
            text: AppText.bilingual("撤回 AI 数据分享同意", "Revoke AI Data Sharing Consent")
            isDestructive: true
            foreground: Theme.text
            visible: view.hasRecipients
            onClicked: {
                view.consent.revokeAll()
                ScreenReader.say(AppText.bilingual("已撤回同意。", "Consent revoked."))
            }
        }
    }
    SettingsSeparator {}
    Button {
        Layout.margins: 14
        text: AppText.bilingual("查看隐私说明", "View Privacy Information")
        onClicked: disclosure.open()

        AIPrivacyDisclosureView {
            id: disclosure
        }
    }
}

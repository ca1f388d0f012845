import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// Tells what a recording captures, what stays on this computer and what may leave it.
Popup {
    id: sheet

    width: Math.min(580, Overlay.overlay ? Overlay.overlay.width - 2 * margins : 580)
    height: Math.min(600, Overlay.overlay ? Overlay.overlay.height - 2 * margins : 600)
    name: title.text
    modal: true
    focus: true
    closePolicy: Popup.CloseOnEscape
    beginning: closing
    onAboutToShow: scroller.contentY = 0

    component Section: ColumnLayout {
        property string heading
        property string body

        Layout.fillWidth: true
        spacing: 6

        Heading {
            text: parent.heading
        }
        TextEdit {
            Layout.fillWidth: true
            text: parent.body
            textFormat: TextEdit.PlainText
            font: Theme.body
            color: Theme.secondaryText
            selectionColor: Theme.accent
            selectedTextColor: Theme.textOnColor
            wrapMode: TextEdit.Wrap
            readOnly: true
            selectByMouse: true
            Accessible.role: Accessible.StaticText
            Accessible.name: text
        }
    }

    contentItem: ColumnLayout {
        spacing: 16
        Keys.onPressed: event => scroller.scroll(event)

        Heading {
            id: title

            text: AppText.bilingual("你的演示，如何被处理", "How Your Demonstration Is Processed")
            font: Theme.title2
        }
        LongText {
            id: scroller

            Layout.fillWidth: true
            Layout.fillHeight: true
            contentHeight: sections.height

            ColumnLayout {
                id: sections

                width: scroller.textWidth
                spacing: 16

                Section {
                    heading: AppText.bilingual("录制与本机资料", "Recording and Local Materials")
                    body: AppText.bilingual("仅在你明确开始录制并授予系统权限后，按界面说明采集画面、麦克风讲解、前台窗口与剪贴板上下文。还会通过辅助功能读取其他应用的控件。停止后结束采集，语音在本机转写；原始音频、截图、工作包与恢复资料保存在这台 Mac。已知密码管理器和敏感剪贴板会跳过，但无法识别所有网页或口述中的秘密，请在录制前关闭或避开敏感内容。",
                                            "Recording starts only after your explicit action and system permissions. It captures screen, microphone narration, foreground windows and clipboard context as described in the interface, and ends when stopped. It also reads the controls of other apps through accessibility. Speech is transcribed locally. Original audio, screenshots, bundles, and recovery materials remain on this Mac. Known password managers and sensitive clipboard data are skipped; secrets in every webpage or narration cannot be detected. Close or avoid sensitive content before recording.")
                }
                Section {
                    heading: AppText.bilingual("第三方 AI", "Third-Party AI")
                    body: AppText.bilingual("自带密钥发送到你选择的接口地址，自定义兼容接口不一定由标注厂商运营。上传前会显示实际接收方和地址，并单独征求同意。同意可在设置 → Agent 撤回；拒绝仍可保留材料和人工编辑。整理可发送本机识别的任务相关文字，接口不上传原始音频、截图或整包；接收方按其隐私规则处理，不能保证不留存或不用于训练。",
                                            "With your key, text goes to your selected endpoint; a custom compatible endpoint may be operated by a different organization. Before uploading, the actual recipient and address are disclosed and explicit consent is requested. Revoke in Settings → Agent; declining preserves local materials and manual editing. Organization may send task-related on-device recognized text; original audio, screenshots and complete bundles are not uploaded. Recipient privacy rules apply; no promise of zero retention or no training is made.")
                }
                Section {
                    heading: AppText.bilingual("交付、更新与删除", "Delivery, Updates, and Deletion")
                    body: AppText.bilingual("由你决定何时复制、粘贴和发送给其他 AI，其数据处理遵循目标软件规则。只有设定了更新网站的版本才会联网检查新版本，并且不会在忙碌时更新。可管理工作包和废纸篓、移除密钥或撤销系统权限。",
                                            "You decide when to copy, paste, and send to another AI; its data processing follows that app's rules. Only a version with an update service checks it, and it does not replace itself while busy. Manage bundles and trash, remove keys, or revoke system permissions.")
                }
                Button {
                    text: AppText.bilingual("在线隐私说明", "Online Privacy Information")
                    foreground: Theme.accent
                    flat: true
                    visible: PrivacyContact.page
                    onClicked: Qt.openUrlExternally(PrivacyContact.page)
                }
                Button {
                    text: PrivacyContact.mailAddress
                    foreground: Theme.accent
                    flat: true
                    visible: text
                    onClicked: Qt.openUrlExternally("mailto:" + text)
                }
            }
        }
        Button {
            id: closing

            Layout.alignment: Qt.AlignRight
            text: AppText.bilingual("关闭", "Close")
            focus: true
            onClicked: sheet.close()
        }
    }
}

import QtQuick
import QtQuick.Controls
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// Asks before text leaves this computer. Return and Escape both keep it here.
Question {
    id: dialog

    required property AIDataSharingConsentController consent

    title: AppText.bilingual("允许向这个 AI 分享文字吗？", "Allow text sharing with this AI?")
    message: !consent.isAsking ? "" : AppText.bilingual(
        "接收方：%1\n地址：%2\n\n"
        + "将发送讲解的转写文字、任务相关窗口／网页地址、界面文字（包括本机识别的文字）和剪贴板文字。"
        + "内容可能包含个人或工作信息；不上传原始录音、截图或完整工作包。\n\n"
        + "用于生成任务与步骤；接收厂商按其隐私规则处理。允许后相同接收方可继续自动整理，可在设置 → Agent 撤回。"
        + "拒绝仍保留本机材料和人工编辑。",
        "Recipient: %1\nAddress: %2\n\n"
        + "Sends narration transcripts, task-related window/web addresses, interface text, and clipboard text. This may "
        + "include personal or work information. Original audio, screenshots, and complete work bundles are not "
        + "uploaded.\n\n"
        + "Used to generate tasks and steps; the provider processes data under its privacy rules. Approval permits "
        + "future organization with this recipient. Revoke in Settings → Agent. Declining preserves local materials and "
        + "manual editing.",
        [consent.askedRecipient.description, consent.askedRecipient.address])
    isWanted: consent.isAsking
    // The next question may follow at once.
    closePolicy: Popup.NoAutoClose

    Button {
        text: AppText.bilingual("允许并继续", "Allow and Continue")
        // Only the space bar, on purpose
        Keys.onReturnPressed: event => event.accepted = true
        Keys.onEnterPressed: event => event.accepted = true
        Keys.onEscapePressed: dialog.consent.answer(false)
        onClicked: dialog.consent.answer(true)
    }
    Button {
        text: AppText.bilingual("保留本机材料", "Keep Materials Local")
        highlighted: true
        focus: true
        Keys.onEscapePressed: dialog.consent.answer(false)
        onClicked: dialog.consent.answer(false)
    }
}

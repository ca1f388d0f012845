import QtQuick
import QtQuick.Controls
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// Asks before text leaves this computer. Return and Escape both keep it here. What it says is written in
/// `AIDataSharingConsentController::question`.
Question {
    id: dialog

    required property AIDataSharingConsentController consent

    title: AppText.bilingual("允许向这个 AI 分享文字吗？", "Allow text sharing with this AI?")
    message: consent.question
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

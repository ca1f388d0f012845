import QtQuick
import QtQuick.Controls
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// Asks before a task without narration is handed over.
Question {
    id: dialog

    required property DeliveryFlow delivery
    /// What became of the narration; empty when nothing was said
    required property string narrationLoss

    title: narrationLoss
           ? AppText.bilingual("没有可用的讲解文字，是否继续复制工作包？",
                               "There is no usable text of your narration. Continue copying the work bundle?")
           : AppText.bilingual("没有录到有效语音，是否继续复制工作包？",
                               "No usable speech was recorded. Continue copying the work bundle?")
    message: ScreenReader.sentences([narrationLoss,
                                     AppText.bilingual("已录下的画面等材料会保留在工作包中。",
                                         "The captured screen images and other materials will remain in the work bundle.")])
    visible: delivery.isConfirmingNoNarrationCopy
    onClosed: delivery.answerNoNarrationCopy(false)

    Button {
        text: AppText.bilingual("取消", "Cancel")
        onClicked: dialog.delivery.answerNoNarrationCopy(false)
    }
    Button {
        text: AppText.bilingual("继续复制", "Continue Copying")
        highlighted: true
        focus: true
        onClicked: dialog.delivery.answerNoNarrationCopy(true)
    }
}

import QtQuick
import QtQuick.Controls
import Brivanta.App
import Brivanta.UI

/// Asks before a recording whether an important update should come first.
Question {
    id: dialog

    required property AppModel model

    title: AppText.bilingual("有重要更新可用", "An Important Update Is Available")
    message: AppText.bilingual("建议先更新，但不会锁住栖递功能或已有工作包。",
                               "Updating is recommended, but the app never locks sessions or existing work bundles.")
    visible: model.recording.isShowingStrongUpdateReminder
    onClosed: model.recording.closeUpdateReminder()

    Button {
        text: AppText.bilingual("取消", "Cancel")
        onClicked: dialog.model.recording.closeUpdateReminder()
    }
    Button {
        text: AppText.bilingual("稍后更新并开始", "Later — Start Vantle")
        onClicked: dialog.model.recording.startSessionAfterUpdateReminder()
    }
    Button {
        text: AppText.bilingual("检查更新", "Check for Updates")
        highlighted: true
        focus: true
        onClicked: {
            dialog.model.recording.closeUpdateReminder()
            dialog.model.updateService.showAvailableUpdate()
        }
    }
}

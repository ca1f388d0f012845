import QtQuick
import QtQuick.Controls
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// Starts the recording of a new task, and ends it.
Button {
    id: button

    required property AppModel model
    required property bool isFirstTask
    readonly property Activity activity: model.activity

    text: activity.isPreparing ? AppText.bilingual("正在准备录制…", "Preparing to Record…")
        : activity.isRecording ? AppText.bilingual("结束并打包", "Finish & Package")
        : isFirstTask ? AppText.bilingual("给岚序演示一次新任务", "Show Pemble a New Task")
        : AppText.bilingual("新任务", "New Task")
    icon.name: activity.isRecording ? "stop.fill" : "plus"
    ToolTip.text: activity.isRecording ? AppText.bilingual("结束并打包", "Finish & Package")
                : !model.permissions.hasCorePermissions
                  ? AppText.bilingual("完成必要设置后才能开始", "Finish the required setup before starting")
                : model.shortcut.displayText && !model.shortcut.error
                  ? AppText.bilingual("给岚序演示新工作（%1）", "Show Pemble a New Workflow (%1)",
                                      [model.shortcut.displayText])
                : AppText.bilingual("新任务", "New Task")
    focusPolicy: Qt.TabFocus  // after a click the keyboard stays with the tasks
    highlighted: true
    isLeading: true
    tint: activity.isRecording ? Theme.red : Theme.accent
    font: Theme.headline
    verticalPadding: 11
    enabled: !activity.isPreparingOrPackaging
    onClicked: model.recording.toggleSession()
}

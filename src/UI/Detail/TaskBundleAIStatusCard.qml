import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// Has a language model turn the recording into a clearer task.
TintedCard {
    id: card

    required property AppModel model
    required property OrvelWorkbenchNavigation navigation
    required property TaskBundleDetailViewModel viewModel

    readonly property ModelSetup languageModel: model.languageModel
    readonly property bool isRunning: viewModel.changes.isOrganizing
    readonly property string missingWords: viewModel.changes.missingWords
    readonly property string failure: missingWords ? "" : model.organizing.failure

    tint: Theme.accent
    symbol: "sparkles"
    title: AppText.bilingual("AI 整理任务与步骤", "AI Organize Task & Steps")
    message: AppText.bilingual("把录制证据整理成更清楚的任务、输入、完成标准和可执行步骤。",
                               "Turn recorded evidence into a clearer task, inputs, completion criteria, and executable steps.")

    Label {
        Layout.fillWidth: true
        text: card.missingWords
        font: Theme.callout
        wrapMode: Text.Wrap
        visible: text
    }
    Label {
        Layout.fillWidth: true
        // One takes the place of the other, so that what lies below stays under the pointer
        text: card.viewModel.changes.hasUnsavedChanges
              ? AppText.bilingual("先保存或放弃当前改动，再重新整理。",
                                  "Save or discard your changes before organizing again.")
              : card.languageModel.semanticTaskDraftSourceMessage
        font: Theme.caption
        color: Theme.secondaryText
        wrapMode: Text.Wrap
        visible: card.languageModel.hasSemanticTaskDraftSource && !card.missingWords
    }
    Label {
        Layout.fillWidth: true
        text: card.failure
        font: Theme.caption
        color: Theme.orange
        wrapMode: Text.Wrap
        visible: text
    }
    StatusMessage {
        symbol: "checkmark.circle.fill"
        color: Theme.green
        text: AppText.bilingual("AI 整理已完成", "AI organization complete")
        visible: card.viewModel.hasSavedBaseline && !card.isRunning && !card.failure
    }
    RowLayout {
        Layout.topMargin: 6
        spacing: Theme.spacing
        visible: card.isRunning

        BusyIndicator {
            implicitWidth: 16
            implicitHeight: 16
        }
        Label {
            text: card.model.aiDataSharingConsent.waitingMessage
                  || AppText.bilingual("AI 正在整理任务与步骤…", "AI is organizing the task and steps…")
            font: Theme.callout
        }
    }
    Button {
        Layout.topMargin: 8
        text: card.viewModel.hasSavedBaseline ? AppText.bilingual("重新整理", "Reorganize")
                                              : AppText.bilingual("AI 整理", "Organize with AI")
        icon.name: "sparkles"
        highlighted: !card.viewModel.hasSavedBaseline
        enabled: card.languageModel.canGenerateSemanticTaskDraft && !card.viewModel.changes.obstacles.organizing
                 && card.model.organizing.canOrganize
        Accessible.description: card.viewModel.changes.obstacles.organizing
        visible: card.languageModel.hasSemanticTaskDraftSource && !card.isRunning && !card.missingWords
        onClicked: card.viewModel.hasUserTexts ? question.open()
                                               : card.model.organizing.organizeTaskWithAI(card.viewModel.taskID)
    }
    Button {
        Layout.topMargin: 8
        text: card.viewModel.changes.hasUnsavedChanges
            ? AppText.bilingual("先保存当前草稿，再查看 AI 新结果", "Save This Draft, Then View the New AI Result")
            : AppText.bilingual("查看 AI 新结果（原版本保留）", "View New AI Result (Original Preserved)")
        enabled: !card.viewModel.changes.isSaving && !card.model.activity.isBackgroundWorking
        visible: card.model.organizing.hasNewAIResult
        onClicked: {
            const result = card.model.organizing.newAIResult
            if (card.viewModel.changes.hasUnsavedChanges) card.viewModel.changes.saveAndShow(card.model.selection, result)
            else card.model.selection.chooseOnly(result)
        }
    }
    Button {
        Layout.topMargin: 8
        text: AppText.bilingual("添加自己的 API Key", "Add Your API Key")
        icon.name: "key.fill"
        visible: !card.languageModel.hasSemanticTaskDraftSource && !card.missingWords
        onClicked: card.navigation.showApiKeyField()
    }
    Question {
        id: question

        title: AppText.bilingual("整理出不含你所写文字的新版本？", "Make a New Version Without Your Own Text?")
        message: AppText.bilingual("AI 只根据录制内容整理，看不到你写的任务或步骤。你写的文字保留在当前版本中。",
            "AI works from the recording alone and doesn't see the task or steps that you wrote. They stay in this version.")

        Button {
            text: AppText.bilingual("取消", "Cancel")
            focus: true
            onClicked: question.close()
        }
        Button {
            text: AppText.bilingual("AI 整理", "Organize with AI")
            highlighted: true
            onClicked: {
                question.close()
                card.model.organizing.organizeTaskWithAI(card.viewModel.taskID)
            }
        }
    }
}

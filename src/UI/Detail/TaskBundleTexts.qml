import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The words of a work bundle: the task and its steps, who may improve them, and what was said and done.
ColumnLayout {
    id: texts

    required property AppModel model
    required property OrvelWorkbenchNavigation navigation
    required property TaskBundleDetailViewModel viewModel

    readonly property alias taskInstruction: taskInstruction
    readonly property alias workflow: workflow
    /// Only who has tried it can try it again
    readonly property bool hasTriedAI: model.organizing.failure && model.languageModel.hasSemanticTaskDraftSource
    /// The recorded steps stand under their heading until a language model has put them into words. What the user
    /// writes there adds to them.
    readonly property bool isToldByActions: !viewModel.hasSavedBaseline && viewModel.observedActions
    readonly property int evidenceLength: viewModel.originalNarration.length
                                          + (isToldByActions ? 0 : viewModel.observedActions.length)
    /// What was said is all that an agent is told: it comes first, so that it is checked, unless it fills pages.
    property bool isToldByNarration: viewModel.isTaskUnorganized && viewModel.originalNarration && evidenceLength < 1500
    /// Open at first when it is all that there is, or when much of it may have been misheard.
    property bool isEvidenceOpen: viewModel.isTaskUnorganized || viewModel.isNarrationUncertain
    readonly property string emptyText: AppText.bilingual("这个工作包没有这项文字。",
                                                          "This bundle does not contain this text.")

    /// For the page of the next version, on which everything has the same place. This one ends.
    function handOn(): var {
        return { taskInstruction: taskInstruction.handOn(), workflow: workflow.handOn(),
                 isToldByNarration: isToldByNarration, isEvidenceOpen: isEvidenceOpen }
    }
    function goOnAt(place: var) {
        isToldByNarration = place.isToldByNarration
        isEvidenceOpen = place.isEvidenceOpen
        for (const [editor, text] of [[taskInstruction, place.taskInstruction], [workflow, place.workflow]]) {
            editor.goOnAt(text)
            viewModel.beginUndoStep(editor.area.textDocument)
        }
    }

    spacing: 24

    Evidence {
        visible: texts.isToldByNarration
    }
    TaskBundleTextEditor {
        id: taskInstruction

        Layout.fillWidth: true
        title: AppText.bilingual("岚序理解的任务", "What Pemble Understood")
        explanation: AppText.bilingual("这里只写要做什么、输入和完成标准；AI 需要的其他说明由岚序补充。",
            "Describe the goal, inputs, and completion standard here. Pemble adds whatever else the AI needs to know.")
        text: texts.viewModel.changes.taskInstructionText
        placeholder: texts.viewModel.isTaskUnorganized && texts.hasTriedAI && texts.viewModel.originalNarration
            ? AppText.bilingual("尚无有效整理正文。可以用下方的“AI 整理”再试一次，或在这里手动补写：要做什么、输入是什么、怎样算完成。%1",
                "No valid organized text yet. Choose “Organize with AI” below to try again, or write the goal, inputs, and completion standard here. %1",
                [texts.isToldByNarration ? AppText.bilingual("原始讲解保留在上方。", "Original narration is preserved above.")
                 : AppText.bilingual("原始讲解保留在下方证据区。", "Original narration is preserved below.")])
            : texts.viewModel.isTaskUnorganized && texts.viewModel.originalNarration
            ? AppText.bilingual("讲解里有听错或没说清的地方吗？在这里写下要做什么、输入和完成标准。",
                "Was something misheard or left out? Write the goal, inputs, and completion criteria here.")
            : AppText.bilingual("写下要做什么、输入和完成标准…", "Describe the goal, inputs, and completion criteria…")
        emptyText: texts.emptyText
        isEditable: texts.viewModel.canEditTask
        obstacle: texts.viewModel.changes.obstacles.writing
        onEdited: text => texts.viewModel.changes.taskInstructionText = text
    }
    TaskBundleTextEditor {
        id: workflow

        Layout.fillWidth: true
        title: AppText.bilingual("岚序记录的步骤", "Steps Pemble Recorded")
        explanation: AppText.bilingual("检查步骤、重点和完成标准是否正确；必要时可以补充。",
            "Check whether the steps, important details, and completion criteria are correct, and add anything missing.")
        recorded: texts.isToldByActions ? texts.viewModel.observedActions : ""
        text: texts.viewModel.changes.workflowText
        placeholder: texts.viewModel.isWorkflowUnorganized && texts.hasTriedAI
            ? AppText.bilingual("尚无有效整理步骤。可以用下方的“AI 整理”再试一次，或手动补写：先做什么、接着做什么、怎样确认完成。",
                "No valid organized steps yet. Choose “Organize with AI” below to try again, or write what to do first, what follows, and how to confirm completion.")
            : AppText.bilingual("补充需要的步骤或注意事项…", "Add useful steps or cautions…")
        emptyText: texts.emptyText
        isEditable: texts.viewModel.canEditWorkflow
        obstacle: texts.viewModel.changes.obstacles.writing
        minimumHeight: 190
        onEdited: text => texts.viewModel.changes.workflowText = text
    }
    StatusMessage {
        Layout.fillWidth: true
        Layout.topMargin: -12
        symbol: "info.circle"
        isNews: false
        text: texts.viewModel.hadAccessibilityEnded
            ? AppText.bilingual("桌面的辅助功能服务中断过，当时已打开的程序没有告诉岚序你点了什么。下次录制前，请重新启动这些程序。",
                "The desktop’s accessibility service had stopped, so the programs that were open didn’t tell Pemble what you clicked. Start them again before the next recording.")
            : texts.viewModel.wasBrowserSilent
            ? AppText.bilingual("浏览器在辅助功能启用之前就已打开，所以没有告诉岚序你点了什么。下次录制前，请重新启动浏览器。",
                "Your browser was open before accessibility was turned on, so it didn’t tell Pemble what you clicked. Start it again before the next recording.")
            : ""
    }
    TaskBundleAIStatusCard {
        Layout.fillWidth: true
        enabled: !texts.viewModel.changes.isSaving
        model: texts.model
        navigation: texts.navigation
        viewModel: texts.viewModel
    }
    Evidence {
        visible: texts.evidenceLength > 0 && !texts.isToldByNarration
    }

    component Evidence: RawEvidence {
        Layout.fillWidth: true
        viewModel: texts.viewModel
        hasActions: !texts.isToldByActions
        isOpen: texts.isEvidenceOpen
        onToggled: texts.isEvidenceOpen = !texts.isEvidenceOpen
    }
}

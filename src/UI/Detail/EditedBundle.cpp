#include "UI/Detail/EditedBundle.h"

#include "Core/ErrorReport.h"
#include "Core/Text/WhiteSpace.h"
#include "UI/Detail/TaskBundleDetailPresentation.h"

#include <algorithm>

using namespace TaskBundleDetailPresentation;

EditedBundle::EditedBundle(std::shared_ptr<const VantleBundleInspection> bundle, bool canBeEdited)
    : source(std::move(bundle)) {
    if (canBeEdited) draft.emplace(source);
    taskInstruction.text = taskInstruction.original = initialTaskInstruction(*source);
    workflow.text = workflow.original = initialWorkflow(*source);
}

bool EditedBundle::isChanged() const {
    return draft && (draft->isDirty() || taskInstruction.isChanged() || workflow.isChanged());
}

bool EditedBundle::hasMuchToLose() const {
    const auto isMuch = [&](const auto& correction) {
        const auto& [id, words] = correction;
        return EditedText{words, source->wordsIn(id).value_or(SpokenText()).words}.hasMuchToLose();
    };
    return (draft && (!draft->supplements().empty() || std::ranges::any_of(draft->correctedWords(), isMuch))) ||
           taskInstruction.hasMuchToLose() || workflow.hasMuchToLose();
}

QString EditedBundle::textProblem() const {
    if (taskInstruction.isChanged() && Text::isBlank(taskInstruction.text)) return taskInstructionIsEmpty();
    if (workflow.isChanged() && Text::isBlank(workflow.text) && !leavesRecordedSteps()) return workflowIsEmpty();
    return {};
}

bool EditedBundle::leavesRecordedSteps() const {
    return Text::isBlank(workflow.text) && !Text::isBlank(workflow.original) && source->taskDocument &&
           !source->taskDocument->semanticBaseline;
}

/// An earlier save may have left a text in the draft that the user has taken back since.
VantleBundleDraft EditedBundle::draftWithTexts() const {
    VantleBundleDraft result = *draft;
    if (taskInstruction.isChanged()) {
        result.setUserTaskInstruction(taskInstruction.text);
    } else if (result.userTaskInstruction()) {
        result.setUserTaskInstruction({});
    }
    if (leavesRecordedSteps()) {
        const std::optional<QString> instruction =
            result.userTaskInstruction() ? result.userTaskInstruction() : result.sourceUserTaskInstruction();
        result.leaveOutUserTexts();
        result.setUserTaskInstruction(instruction);
    } else if (workflow.isChanged()) {
        result.setUserWorkflow(workflow.text);
    } else if (result.userWorkflow()) {
        result.setUserWorkflow({});
    }
    return result;
}

UnsavedWork EditedBundle::unsavedWork(const QString& folder) const {
    UnsavedWork work;
    if (taskInstruction.isChanged()) work.taskInstruction = taskInstruction.text;
    if (workflow.isChanged()) work.workflow = workflow.text;
    if (!draft) return work;
    work.removedScreenshots.assign(draft->deletedScreenshotAssetIDs().begin(),
                                   draft->deletedScreenshotAssetIDs().end());
    work.correctedWords = draft->correctedWords();
    for (const VantleBundleSupplement& file : draft->supplements()) {
        work.files.push_back({.path = file.sourcePath.sliced(folder.size() + 1),
                              .kind = file.kind,
                              .addedAt = file.importedAt,
                              .isUnfinished = file.isUnfinished,
                              .mayBeFromLoudspeakers = file.mayBeFromLoudspeakers,
                              .transcript = file.transcript});
    }
    return work;
}

void EditedBundle::takeUp(const UnsavedWork& work) {
    for (const QString& id : work.removedScreenshots) {
        ignoringErrors([&] { draft->markScreenshotDeleted(id); });
    }
    for (const auto& [id, words] : work.correctedWords) draft->correctWords(id, words);
    if (work.taskInstruction) taskInstruction.text = *work.taskInstruction;
    if (work.workflow) workflow.text = *work.workflow;
}

void EditedBundle::add(const std::vector<UnsavedFile>& files, const QString& folder) {
    for (const UnsavedFile& file : files) {
        const QString id = draft->importSupplement(file.kind, folder + u'/' + file.path, file.addedAt,
                                                   file.mayBeFromLoudspeakers, file.isUnfinished);
        draft->setTranscript(id, file.transcript);
        draft->setDuration(id, file.durationMs);
    }
}

void EditedBundle::discardChanges() {
    if (draft) draft.emplace(source);
    taskInstruction.text = taskInstruction.original;
    workflow.text = workflow.original;
}

#include "UI/Detail/TaskBundleDetailViewModel.h"

#include "Bundle/Editing/VantleBundleDraftError.h"
#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Core/Async/Background.h"
#include "Core/ErrorReport.h"
#include "Core/Models/Transcription/TranscriptionFailures.h"
#include "Core/Text/AppText.h"
#include "Core/Text/ValueTexts.h"
#include "Core/Text/WhiteSpace.h"
#include "Core/Uuid.h"
#include "UI/Detail/ImportedFiles.h"
#include "UI/Detail/TaskBundleDetailPresentation.h"

#include <algorithm>

using namespace TaskBundleDetailPresentation;

TaskBundleDetailViewModel::TaskBundleDetailViewModel(const Clock& clock, VantleTaskRecord task, QString archivePath,
                                                     QString temporaryFolder, SaveRevision saveRevision)
    : clock_(clock),
      task_(std::move(task)),
      archivePath_(std::move(archivePath)),
      temporaryFolder_(std::move(temporaryFolder)),
      saveRevision_(std::move(saveRevision)) {
    work_.start(load());
}

QString TaskBundleDetailViewModel::date() const { return AppText::dateAndTime(task_.createdAt); }

Async<> TaskBundleDetailViewModel::load() {
    loadState_ = LoadState::Loading;
    loadErrorMessage_.clear();
    Q_EMIT changed();
    const auto read = [path = archivePath_, folder = temporaryFolder_](std::stop_token stop) {
        auto session =
            std::make_shared<VantleBundleMaterializationSession>(VantleBundleInspector(folder).inspect(path, stop));
        session->requireInspectedArchive(stop);
        auto assessment = VantleSinglePasteArchiveAssessment::assess(session->inspection());
        return std::pair(std::shared_ptr<const VantleBundleMaterializationSession>(std::move(session)),
                         std::move(assessment));
    };
    try {
        auto [session, assessment] = co_await inBackground(read);
        assessment_ = std::move(assessment);
        show(std::move(session));
    } catch (const CancelledError&) {
        throw;
    } catch (const std::exception&) {
        loadErrorMessage_ = userFacingReadError(std::current_exception());
        loadState_ = LoadState::Failed;
        Q_EMIT changed();
    }
}

void TaskBundleDetailViewModel::show(std::shared_ptr<const VantleBundleMaterializationSession> session) {
    session_ = std::move(session);
    inspection_ = {session_, &session_->inspection()};
    if (readOnlyReason().isEmpty()) {
        draft_.emplace(inspection_);
    }
    taskInstruction_.text = taskInstruction_.original = initialTaskInstruction(*inspection_);
    workflow_.text = workflow_.original = initialWorkflow(*inspection_);
    submittedCurrentDraft_ = false;
    loadState_ = LoadState::Loaded;
    Q_EMIT inspectionChanged();
    Q_EMIT draftChanged();
    Q_EMIT textsChanged();
    Q_EMIT changed();
}

void TaskBundleDetailViewModel::reload() {
    if (isSaving_ || isGeneratingSemanticDraft_) return;
    work_.endAll();
    session_.reset();
    inspection_.reset();
    assessment_.reset();
    draft_.reset();
    cache_.reset();
    Q_EMIT inspectionChanged();
    Q_EMIT draftChanged();
    work_.start(load());
}

bool TaskBundleDetailViewModel::needsUpgrade() const {
    return assessment_ && assessment_->kind == VantleSinglePasteArchiveAssessment::Kind::upgradeRequired;
}

bool TaskBundleDetailViewModel::isReadyForManualDelivery() const {
    return task_.titleOrigin != VantleTaskTitleOrigin::automatic && inspection_ &&
           inspection_->manifest.bundleID == task_.id && assessment_->allowsManualCopy();
}

bool TaskBundleDetailViewModel::requiresNoNarrationConfirmation() const {
    return assessment_ && assessment_->kind == VantleSinglePasteArchiveAssessment::Kind::contentNotReady &&
           assessment_->readiness && assessment_->readiness->canCopyRecordingWithoutNarration();
}

bool TaskBundleDetailViewModel::hasTranscriptionFailure() const {
    return inspection_ && std::ranges::any_of(inspection_->manifest.failureReasons, TranscriptionFailures::isOne);
}

TaskBundleReadinessPresentation TaskBundleDetailViewModel::readiness(
    const VantleClipboardDeliveryState& delivery) const {
    return TaskBundleReadinessPresentation::of(task_, delivery);
}

QVariantList TaskBundleDetailViewModel::metrics() const {
    QVariantList metrics;
    if (!inspection_) return metrics;
    for (const auto& metric : TaskBundleMetric::of(*inspection_, draft())) metrics.append(QVariant::fromValue(metric));
    return metrics;
}

QString TaskBundleDetailViewModel::readOnlyReason() const {
    return inspection_ ? TaskBundleDetailPresentation::readOnlyReason(*inspection_, task_.id) : QString();
}

QString TaskBundleDetailViewModel::originalNarration() const {
    return hasTaskDocument() ? TaskBundleDetailPresentation::originalNarration(*inspection_) : QString();
}

QString TaskBundleDetailViewModel::observedActions() const {
    return hasTaskDocument() ? TaskBundleDetailPresentation::observedActions(*inspection_->taskDocument) : QString();
}

std::shared_ptr<const ScratchFolder> TaskBundleDetailViewModel::cache() {
    if (!cache_) {
        cache_ = std::make_shared<const ScratchFolder>(temporaryFolder_ + QStringLiteral("/Brivanta-Detail-") +
                                                       uuidText(QUuid::createUuid()));
    }
    return cache_;
}

bool TaskBundleDetailViewModel::capability(VantleBundleCapability capability) const {
    return draft_ && inspection_->capabilities[capability].isAvailable();
}

bool TaskBundleDetailViewModel::changeDraft(const std::function<void(VantleBundleDraft&)>& change) {
    if (!canChangeDraft()) return false;
    VantleBundleDraft draft = *draft_;
    change(draft);
    draft_ = std::move(draft);
    noteChange();
    Q_EMIT draftChanged();
    return true;
}

void TaskBundleDetailViewModel::noteChange() {
    submittedCurrentDraft_ = false;
    saveErrorMessage_.clear();
    Q_EMIT changed();
}

void TaskBundleDetailViewModel::importSupplements(const QStringList& paths, VantleBundleSupplementKind kind) {
    if (canChangeDraft()) work_.start(importUsable(paths, kind));
}

Async<> TaskBundleDetailViewModel::importUsable(QStringList paths, VantleBundleSupplementKind kind) {
    const ImportedFiles files =
        co_await inBackground([=](const std::stop_token&) { return ImportedFiles(paths, kind); });
    QString message = files.complaint();
    const auto add = [&](VantleBundleDraft& draft) {
        for (const QString& path : files.usable) draft.importSupplement(kind, path, clock_.now());
    };
    try {
        if (!files.usable.isEmpty()) changeDraft(add);
    } catch (const VantleBundleDraftError& error) {
        message = error.message();
    }
    setMediaErrorMessage(message);
}

void TaskBundleDetailViewModel::setMediaErrorMessage(const QString& message) {
    if (message == mediaErrorMessage_) return;
    mediaErrorMessage_ = message;
    Q_EMIT changed();
}

void TaskBundleDetailViewModel::updateText(EditedText& edited, const QString& text) {
    if (!canChangeDraft() || text == edited.text) return;
    edited.text = text;
    Q_EMIT textsChanged();
    noteChange();
}

bool TaskBundleDetailViewModel::hasUnsavedChanges() const {
    return !submittedCurrentDraft_ && draft_ &&
           (draft_->isDirty() || taskInstruction_.isChanged() || workflow_.isChanged());
}

QString TaskBundleDetailViewModel::validationMessage() const {
    if (taskInstruction_.isChanged() && Text::isBlank(taskInstruction_.text)) return taskInstructionIsEmpty();
    if (workflow_.isChanged() && Text::isBlank(workflow_.text)) return workflowIsEmpty();
    return {};
}

bool TaskBundleDetailViewModel::canSave() const {
    return canChangeDraft() && hasUnsavedChanges() && validationMessage().isEmpty();
}

bool TaskBundleDetailViewModel::canUpgradeForSinglePaste() const {
    return canChangeDraft() && !hasUnsavedChanges() && needsUpgrade();
}

bool TaskBundleDetailViewModel::canGenerateSemanticDraft() const {
    return canChangeDraft() && !hasUnsavedChanges() && inspection_->taskDocument &&
           capability(VantleBundleCapability::editUserTask) && capability(VantleBundleCapability::editWorkflow);
}

void TaskBundleDetailViewModel::save(const QUuid& nextTaskID) {
    if (canSave()) beginSaving(nextTaskID);
}

void TaskBundleDetailViewModel::upgrade() {
    if (canUpgradeForSinglePaste()) beginSaving();
}

void TaskBundleDetailViewModel::beginSaving(const QUuid& nextTaskID) {
    saveErrorMessage_.clear();
    try {
        work_.start(commitRevision(draftWithTexts(), nextTaskID));
        isSaving_ = true;
    } catch (const std::exception&) {
        saveErrorMessage_ = userFacingEditError(std::current_exception());
    }
    Q_EMIT changed();
}

/// An earlier save may have left a text in the draft that the user has taken back since.
VantleBundleDraft TaskBundleDetailViewModel::draftWithTexts() const {
    VantleBundleDraft draft = *draft_;
    if (taskInstruction_.isChanged()) {
        draft.setUserTaskInstruction(taskInstruction_.text);
    } else if (draft.userTaskInstruction()) {
        draft.setUserTaskInstruction({});
    }
    if (workflow_.isChanged()) {
        draft.setUserWorkflow(workflow_.text);
    } else if (draft.userWorkflow()) {
        draft.setUserWorkflow({});
    }
    return draft;
}

Async<> TaskBundleDetailViewModel::commitRevision(VantleBundleDraft draft, QUuid nextTaskID) {
    const auto saved = co_await saveRevision_(draft, cache_, nextTaskID).result();
    isSaving_ = false;
    if (const auto error = saved.error()) {
        if (!isCancellation(error)) {
            saveErrorMessage_ = AppText::bilingual(
                u"新版本没有生成，原工作包保持不变：%1",
                u"The new version was not created. The original bundle is unchanged: %1", {messageOf(error)});
        }
    } else {
        draft_ = std::move(draft);
        submittedCurrentDraft_ = true;
    }
    Q_EMIT changed();
}

void TaskBundleDetailViewModel::discardChanges() {
    if (!canChangeDraft()) return;
    draft_.emplace(inspection_);
    taskInstruction_.text = taskInstruction_.original;
    workflow_.text = workflow_.original;
    mediaErrorMessage_.clear();
    noteChange();
    Q_EMIT draftChanged();
    Q_EMIT textsChanged();
    Q_EMIT discarded();
}

#include "UI/Detail/TaskBundleDetailViewModel.h"

#include "Bundle/Editing/VantleBundleUserAuthoredText.h"
#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Core/Async/Background.h"
#include "Core/Models/Session/KnownGaps.h"
#include "Core/Models/Transcription/TranscriptionFailures.h"
#include "Core/Text/ValueTexts.h"
#include "Core/Uuid.h"
#include "UI/Detail/TaskBundleDetailPresentation.h"

#include <QTextDocument>

#include <algorithm>

using namespace TaskBundleDetailPresentation;

TaskBundleDetailViewModel::TaskBundleDetailViewModel(Clock& clock, UnsavedChanges& unsaved, VantleTaskRecord task,
                                                     QString archivePath, IsWrittenHere isWrittenHere,
                                                     QString temporaryFolder,
                                                     TaskBundleChanges::SaveRevision saveRevision,
                                                     NoteTexts::Transcribe transcribe)
    : unsaved_(unsaved),
      task_(std::move(task)),
      archivePath_(std::move(archivePath)),
      isWrittenHere_(std::move(isWrittenHere)),
      temporaryFolder_(std::move(temporaryFolder)),
      changes_(clock, unsaved, task_, std::move(saveRevision), std::move(transcribe)) {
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
        const bool isWrittenHere = isWrittenHere_(session->inspection().archiveSHA256());
        assessment_ = isWrittenHere ? std::move(assessment) : assessment.ofForeignBundle();
        show(std::move(session), co_await unsaved_.find(task_.id).result());
    } catch (const CancelledError&) {
        throw;
    } catch (const std::exception&) {
        loadErrorMessage_ = userFacingReadError(std::current_exception(), task_.title);
        loadState_ = LoadState::Failed;
        Q_EMIT changed();
    }
}

void TaskBundleDetailViewModel::show(std::shared_ptr<const VantleBundleMaterializationSession> session,
                                     AsyncResult<std::optional<UnsavedWork>> earlier) {
    session_ = std::move(session);
    inspection_ = {session_, &session_->inspection()};
    changes_.set(&TaskPageState::needsUpgrade,
                 assessment_->kind == VantleSinglePasteArchiveAssessment::Kind::upgradeRequired);
    changes_.begin(inspection_, std::move(earlier));
    loadState_ = LoadState::Loaded;
    Q_EMIT inspectionChanged();
    Q_EMIT changed();
}

/// Qt joins adjoining letters, but none to those of an unmodified document.
void TaskBundleDetailViewModel::beginUndoStep(QQuickTextDocument* field) { field->textDocument()->setModified(false); }

void TaskBundleDetailViewModel::reload() {
    if (changes_.isBusy()) return;
    work_.endAll();
    session_.reset();
    inspection_.reset();
    assessment_.reset();
    cache_.reset();
    changes_.end();
    Q_EMIT inspectionChanged();
    work_.start(load());
}

void TaskBundleDetailViewModel::endWork() {
    work_.endAll();
    changes_.endWork();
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

bool TaskBundleDetailViewModel::lacksSpeechModel() const {
    return inspection_ && TranscriptionFailures::tellOfLackOfEngine(inspection_->manifest.failureReasons);
}

bool TaskBundleDetailViewModel::isNarrationLost() const {
    return inspection_ && TranscriptionFailures::tellOfLostNarration(inspection_->manifest.failureReasons);
}

TaskBundleReadinessPresentation TaskBundleDetailViewModel::readiness(
    const VantleClipboardDeliveryState& delivery) const {
    return TaskBundleReadinessPresentation::of(task_, delivery);
}

QString TaskBundleDetailViewModel::readOnlyReason() const {
    return inspection_ ? TaskBundleDetailPresentation::readOnlyReason(*inspection_, task_.id) : QString();
}

QString TaskBundleDetailViewModel::unavailableReason() const {
    const bool isInvalid = assessment_ && assessment_->kind == VantleSinglePasteArchiveAssessment::Kind::invalid;
    const QString reason = readOnlyReason();
    return reason.isEmpty() && isInvalid ? VantleClipboardDeliveryState::cannotBeHandedOver() : reason;
}

bool TaskBundleDetailViewModel::hasUserTexts() const {
    namespace Written = VantleBundleUserAuthoredText;
    return inspection_ && (Written::instruction(*inspection_) || Written::workflow(*inspection_));
}

bool TaskBundleDetailViewModel::isNarrationUncertain() const { return inspection_ && mayBeMisheard(*inspection_); }

bool TaskBundleDetailViewModel::hasGap(const QString& reason) const {
    if (!inspection_ || !inspection_->manifest.captureCompleteness) return false;
    const auto& gaps = inspection_->manifest.captureCompleteness->evidenceGaps;
    return std::ranges::count(gaps, reason, &BundleEvidenceGap::reason) > 0;
}

bool TaskBundleDetailViewModel::wasSessionLocked() const { return hasGap(KnownGaps::sessionLocked); }

bool TaskBundleDetailViewModel::wasBrowserSilent() const { return hasGap(KnownGaps::silentBrowser); }

bool TaskBundleDetailViewModel::hadAccessibilityEnded() const { return hasGap(KnownGaps::accessibilityEnded); }

QString TaskBundleDetailViewModel::originalNarration() const {
    return inspection_ ? TaskBundleDetailPresentation::originalNarration(*inspection_) : QString();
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

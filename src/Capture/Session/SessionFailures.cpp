#include "Capture/Session/SessionFailures.h"

#include "Capture/EvidenceGap.h"
#include "Core/Models/Capture/CaptureSessionError.h"

namespace {

QString reasonText(const CaptureFailure& failure) {
    return rawValue(failure.channel) + QStringLiteral(": ") + failure.message;
}

}  // namespace

SessionFailures::SessionFailures(CaptureSessionContext context, const CaptureSessionState& state)
    : context_(std::move(context)), state_(state) {}

void SessionFailures::handleCoreFailure(const CaptureFailure& failure) {
    switch (state_.phase) {
        case CaptureSessionState::preparing:
            if (!startFailure_) startFailure_ = failure;
            break;
        case CaptureSessionState::recording:
            reportOnce(failure);
            Q_EMIT coreFailed();
            break;
        case CaptureSessionState::finalizing:
            recordFinalizationIssue(failure);
            break;
        case CaptureSessionState::idle:
        case CaptureSessionState::failed:
            break;
    }
}

void SessionFailures::handleOptionalFailure(const CaptureFailure& failure) {
    if (state_.phase == CaptureSessionState::finalizing) return;
    add(reasonText(failure));
    // Without its transcript the recording still has the narration itself.
    if (failure.channel != CaptureChannel::transcription) Q_EMIT reported(reasonText(failure));
    recordGap(failure, QStringLiteral("collector-unavailable"));
}

void SessionFailures::recordFinalizationIssue(const CaptureFailure& issue) {
    reportOnce(issue);
    recordGap(issue, QStringLiteral("collector-finalization-failed"));
}

Async<> SessionFailures::noteIssue(CaptureChannel channel, Async<> work) {
    const AsyncResult<void> result = co_await std::move(work).result();
    if (const auto error = result.error()) recordFinalizationIssue({channel, messageOf(error)});
}

void SessionFailures::throwIfStartFailed() const {
    if (startFailure_) throw CaptureSessionError::collectorFailed(startFailure_->channel, startFailure_->message);
}

void SessionFailures::reportOnce(const CaptureFailure& failure) {
    const QString reason = reasonText(failure);
    if (std::ranges::find(reasons_, reason) == reasons_.end()) add(reason);
    Q_EMIT reported(reason);
}

void SessionFailures::recordGap(const CaptureFailure& failure, const QString& reason) const {
    const EvidenceGap gap{
        .channel = failure.channel,
        .reason = reason,
        .startMs = context_.clock->offsetMilliseconds(),
        .detail = failure.message,
    };
    recordEvidenceGap(*context_.recorder, gap);
}

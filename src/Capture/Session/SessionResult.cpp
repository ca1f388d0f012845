#include "Capture/Session/SessionResult.h"

#include "Capture/EvidenceTexts.h"
#include "Capture/Screen/ScreenCapturePolicy.h"
#include "Core/Models/Session/KnownGaps.h"

namespace {

std::vector<CapturedAsset> assets(const SessionEquipment& equipment) {
    std::vector<CapturedAsset> all = equipment.screen->capturedAssets();
    std::ranges::move(equipment.accessibility->assets(), std::back_inserter(all));
    std::ranges::move(equipment.clipboard->assets(), std::back_inserter(all));
    if (auto audio = equipment.audio->capturedAsset()) all.push_back(*std::move(audio));
    return all;
}

}  // namespace

CaptureSessionResult recordedSoFar(const CaptureSession& session, qint64 offsetMs) {
    const SessionEquipment& equipment = session.equipment;
    CaptureSessionResult result{
        .descriptor = session.context.descriptor,
        .workingDirectory = session.context.workingDirectory,
        .events = session.context.recorder->snapshot(),
        .contexts = equipment.context->snapshots(),
        .assets = assets(equipment),
        .riskFindings = equipment.clipboard->risks(),
        .failureReasons = session.failures.reasons(),
        .audioPath = equipment.audio->outputPath(),
        .warnings = {EvidenceTexts::pixelsAreNotRedacted, EvidenceTexts::materialsAreUntrusted},
        .capturePolicy = ScreenCapturePolicy().bundlePolicy(),
    };
    result.descriptor.endedAt = result.descriptor.startedAt + std::chrono::milliseconds(offsetMs);
    return result;
}

std::optional<SessionEventRecorder::Observation> pendingTranscription(const CaptureSession& session, qint64 offsetMs) {
    const TranscriptionEngine& engine = *session.equipment.transcription;
    if (!engine.usesSealedAudioFile() || !session.equipment.audio->outputPath()) return std::nullopt;
    return SessionEventRecorder::Observation{
        .type = QStringLiteral("transcription.file.pending"),
        .source = CaptureChannel::transcription,
        .occurredAtMs = offsetMs,
        .payload = {{QStringLiteral("engine"), engine.engineIdentifier()}},
    };
}

CaptureSessionResult interruptedRecording(const CaptureSession& session) {
    const qint64 offsetMs = session.context.clock->offsetMilliseconds();
    CaptureSessionResult result = recordedSoFar(session, offsetMs);
    if (auto pending = pendingTranscription(session, offsetMs)) {
        const qint64 last = result.events.empty() ? 0 : result.events.back().seq;
        result.events.push_back((*std::move(pending)).event(last + 1, offsetMs));
    }
    result.stopReason = CaptureStopReason::applicationTermination;
    result.completeness = SessionCompleteness::partial;
    result.failureReasons.push_back(KnownGaps::applicationEnded);
    return result;
}

#include "Capture/Session/SessionResult.h"

#include "Capture/EvidenceGap.h"
#include "Capture/EvidenceTexts.h"
#include "Capture/Screen/ScreenCapturePolicy.h"
#include "Core/Models/Session/KnownGaps.h"
#include "Core/Text/ValueTexts.h"
#include "Platform/SessionLock.h"

namespace {

std::vector<CapturedAsset> assets(const SessionEquipment& equipment) {
    std::vector<CapturedAsset> all = equipment.screen->capturedAssets();
    std::ranges::move(equipment.accessibility->assets(), std::back_inserter(all));
    std::ranges::move(equipment.clipboard->assets(), std::back_inserter(all));
    if (auto audio = equipment.audio->capturedAsset()) all.push_back(*std::move(audio));
    return all;
}

std::vector<SessionEventRecorder::Observation> lockedTimes(const CaptureSession& session, qint64 offsetMs) {
    const auto offset = [&](std::chrono::nanoseconds moment) {
        const auto nanoseconds = static_cast<quint64>(std::max(moment, std::chrono::nanoseconds(0)).count());
        return std::min(session.context.clock->offsetMilliseconds(nanoseconds), offsetMs);
    };
    std::vector<SessionEventRecorder::Observation> gaps;
    for (const auto& [begin, end] : SessionLock::times()) {
        const qint64 from = offset(begin), to = offset(end);
        if (from == to) continue;  // before or after this recording
        gaps.push_back(EvidenceGap{
            .channel = CaptureChannel::application,
            .reason = KnownGaps::sessionLocked,
            .startMs = from,
            .durationMs = to - from,
            .detail = EvidenceTexts::sessionLocked(AppText::formatDuration(from), AppText::formatDuration(to))}
                           .observation());
    }
    return gaps;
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

std::vector<SessionEventRecorder::Observation> closingNotes(const CaptureSession& session, qint64 offsetMs) {
    std::vector<SessionEventRecorder::Observation> notes = lockedTimes(session, offsetMs);
    const TranscriptionEngine& engine = *session.equipment.transcription;
    if (engine.usesSealedAudioFile() && session.equipment.audio->outputPath()) {
        notes.push_back({
            .type = QStringLiteral("transcription.file.pending"),
            .source = CaptureChannel::transcription,
            .occurredAtMs = offsetMs,
            .payload = {{QStringLiteral("engine"), engine.engineIdentifier()}},
        });
    }
    return notes;
}

CaptureSessionResult interruptedRecording(const CaptureSession& session) {
    const qint64 offsetMs = session.context.clock->offsetMilliseconds();
    CaptureSessionResult result = recordedSoFar(session, offsetMs);
    for (auto& note : closingNotes(session, offsetMs)) {
        const qint64 last = result.events.empty() ? 0 : result.events.back().seq;
        result.events.push_back(std::move(note).event(last + 1, offsetMs));
    }
    result.stopReason = CaptureStopReason::applicationTermination;
    result.completeness = SessionCompleteness::partial;
    result.failureReasons.push_back(KnownGaps::applicationEnded);
    return result;
}

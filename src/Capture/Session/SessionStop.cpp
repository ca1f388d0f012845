#include "Capture/Session/SessionStop.h"

#include "Capture/Audio/LoudspeakerEvents.h"
#include "Capture/EvidenceGap.h"
#include "Capture/EvidenceTexts.h"
#include "Capture/Session/SessionResult.h"
#include "Capture/Transcription/TranscriptEvents.h"
#include "Core/Uuid.h"

SessionStop::SessionStop(CaptureSession& session, CaptureStopReason reason)
    : session_(session), reason_(reason), offsetMs_(session.context.clock->offsetMilliseconds()) {
    session_.time.stop();
    session_.closeIntake();
}

Async<CaptureSessionResult> SessionStop::run() {
    const SessionEquipment& equipment = session_.equipment;
    co_await stopCollectors();
    const ScreenObservationResult lastLook = co_await lookAgain();
    // Pictures and sound are worth keeping without a transcript.
    auto heard = co_await equipment.transcription->segments().result();
    std::vector<TranscriptSegment> transcript;
    if (const auto error = heard.error()) {
        session_.failures.recordFinalizationIssue({CaptureChannel::transcription, messageOf(error)});
    } else {
        transcript = heard.take();
        LoudspeakerEvents::markSpeech(transcript, session_.context.recorder->snapshot());
        recordTranscriptEvents(transcript, *session_.context.recorder);
    }
    for (auto& note : closingNotes(session_, offsetMs_)) session_.context.recorder->record(std::move(note));
    recordEnd(lastLook);

    CaptureSessionResult result = recordedSoFar(session_, offsetMs_);
    result.stopReason = reason_;
    result.transcript = std::move(transcript);
    result.completeness = completenessOf(result.failureReasons, result.events);
    co_return result;
}

/// The regular looks at the screen end first, so that they don't compete with the markers under way. The screen
/// itself is needed to the end.
Async<> SessionStop::stopCollectors() {
    const SessionEquipment& equipment = session_.equipment;
    co_await session_.failures.noteIssue(CaptureChannel::screen, equipment.screen->stop());
    co_await session_.markers.finished();
    co_await equipment.stopCollecting(session_.failures);
    for (const QString& issue : equipment.transcription->finalizationIssues()) {
        session_.failures.recordFinalizationIssue({CaptureChannel::transcription, issue});
    }
}

Async<ScreenObservationResult> SessionStop::lookAgain() {
    auto look =
        co_await session_.equipment.screen->finish(QStringLiteral("session.stop.") + rawValue(reason_)).result();
    if (const auto error = look.error()) {
        co_return {.freshness = ScreenObservationFreshness::unavailable, .errorMessage = messageOf(error)};
    }
    co_return look.take();
}

void SessionStop::recordEnd(const ScreenObservationResult& lastLook) const {
    const QUuid stoppedEventID = QUuid::createUuid();
    const std::vector<ContextSnapshot> contexts = session_.equipment.context->snapshots();
    const auto contextRef = contexts.empty() ? std::nullopt : std::optional(contexts.back().id);
    const QString freshness = rawValue(lastLook.freshness);

    if (lastLook.freshness != ScreenObservationFreshness::fresh || lastLook.errorMessage) {
        const QString detail = lastLook.errorMessage.value_or(EvidenceTexts::noPictureOfTheEnd);
        session_.failures.add(QStringLiteral("Final screen evidence gap (") + freshness + QStringLiteral("): ") +
                              detail);
        EvidenceGap gap{
            .channel = CaptureChannel::screen,
            .reason = QStringLiteral("final-screen-") + freshness,
            .startMs = offsetMs_,
            .detail = detail,
            .contextRef = contextRef,
        };
        if (lastLook.eventID) gap.affectedEvents.push_back(*lastLook.eventID);
        gap.affectedEvents.push_back(stoppedEventID);
        recordEvidenceGap(*session_.context.recorder, gap);
    }

    const auto lastLookID = lastLook.eventID ? JSONValue(uuidText(*lastLook.eventID)) : JSONValue();
    session_.context.recorder->record({
        .eventID = stoppedEventID,
        .type = SessionEvent::stopType,
        .source = CaptureChannel::application,
        .occurredAtMs = offsetMs_,
        .contextRef = contextRef,
        .assetRefs = lastLook.assetRefs,
        .payload = {{QStringLiteral("reason"), rawValue(reason_)},
                    {QStringLiteral("finalScreenObservationEventID"), lastLookID},
                    {QStringLiteral("finalScreenFreshness"), freshness},
                    {QStringLiteral("finalScreenError"), lastLook.errorMessage}},
    });
}

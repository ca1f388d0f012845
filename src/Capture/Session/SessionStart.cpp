#include "Capture/Session/SessionStart.h"

#include "Core/Models/Capture/CaptureSessionError.h"

#include <QStringList>

Async<> SessionStart::run() {
    AsyncResult<void> result = co_await startAll().result();
    if (result.error()) co_await stopAll();
    result.take();
}

Async<> SessionStart::startAll() {
    const SessionEquipment& equipment = session_.equipment;
    const CaptureSessionContext& context = session_.context;
    // People click, type and talk as soon as the countdown has ended. Pictures wait until it has left the screen.
    co_await step(startInteraction());
    co_await step(startTranscription());
    co_await step(equipment.audio->start(context));
    co_await requireReadiness();
    co_await step(equipment.screen->start(context));
    equipment.sentinel->start(context);
    co_await step(equipment.context->start(context));
    co_await step(equipment.clipboard->start(context));
    equipment.interaction->noteAllStarted();
    session_.markers.start();

    const ScreenObservationResult screen =
        co_await step(equipment.screen->captureObservation(QStringLiteral("session.start")));
    context.recorder->record({
        .type = QStringLiteral("session.started"),
        .source = CaptureChannel::application,
        .assetRefs = screen.assetRefs,
        .payload = {{QStringLiteral("locale"), context.descriptor.localeIdentifier}},
    });
}

Async<> SessionStart::requireReadiness() {
    const SessionEquipment& equipment = session_.equipment;
    const std::array<CaptureCollector*, 5> collectors{equipment.screen.get(), equipment.audio.get(),
                                                      equipment.context.get(), equipment.clipboard.get(),
                                                      equipment.interaction.get()};
    bool isReady = true;
    QStringList messages;
    for (CaptureCollector* const collector : collectors) {
        const CollectorReadiness answer = co_await step(collector->prepare());
        isReady = isReady && answer.status == CollectorStatus::ready;
        if (answer.message) messages << *answer.message;
    }
    if (!isReady) throw CaptureSessionError::collectorFailed(CaptureChannel::screen, messages.join(u' '));
}

/// A recording without clicks and keys is still useful.
Async<> SessionStart::startInteraction() {
    const auto result = co_await session_.equipment.interaction->start(session_.context).result();
    if (const auto error = result.error()) {
        session_.failures.handleOptionalFailure({CaptureChannel::interaction, messageOf(error)});
    }
}

/// For an engine that listens while the user speaks. Without it the recording still has the narration itself.
Async<> SessionStart::startTranscription() {
    TranscriptionEngine& engine = *session_.equipment.transcription;
    if (engine.usesSealedAudioFile()) co_return;
    const auto result = co_await engine.start(session_.equipment.audio->makePCMStream()).result();
    if (const auto error = result.error()) {
        session_.failures.handleOptionalFailure({CaptureChannel::transcription, messageOf(error)});
        co_await engine.stop();
    }
}

Async<> SessionStart::stopAll() {
    session_.closeIntake();
    co_await session_.markers.finished();
    co_await session_.equipment.stopCollecting(session_.failures);
    co_await session_.equipment.screen->stop();
}

template <typename T>
Async<T> SessionStart::step(Async<T> work) {
    AsyncResult<T> result = co_await std::move(work).result();
    if (state_.phase != CaptureSessionState::preparing) throw CaptureSessionError::sessionStartCancelled();
    session_.failures.throwIfStartFailed();
    co_return result.take();
}

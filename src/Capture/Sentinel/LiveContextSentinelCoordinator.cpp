#include "Capture/Sentinel/LiveContextSentinelCoordinator.h"

#include "Capture/EvidenceGap.h"
#include "Core/Text/Canonical.h"

using namespace Qt::StringLiterals;

namespace {

/// Pictures of the moment that the collector has taken already.
std::vector<QString> existingEvidence(const SentinelObservation& observation, const SessionEventRecorder& recorder) {
    std::vector<QString> refs;
    if (const auto* const listed = valueIn(observation.attributes, u"existingEvidenceAssetRefs"_s).array()) {
        for (const JSONValue& ref : *listed) {
            if (ref.string()) refs.push_back(*ref.string());
        }
    }
    if (refs.empty() && observation.trigger == u"weak.pointer-click") {
        const QString* const ref = valueIn(observation.attributes, u"semanticEventRef"_s).string();
        const std::optional<QUuid> eventID = ref ? uuidFromText(*ref) : std::nullopt;
        if (const auto event = eventID ? recorder.find(*eventID) : std::nullopt) refs = event->assetRefs;
    }
    return Text::withoutRepeats(refs);
}

}  // namespace

LiveContextSentinelCoordinator::LiveContextSentinelCoordinator(Clock& clock, KeyframeProvider keyframes,
                                                               std::unique_ptr<SentinelInferenceClient> model)
    : clock_(clock), keyframes_(std::move(keyframes)), decider_(clock, std::move(model)) {}

void LiveContextSentinelCoordinator::start(CaptureSessionContext context) {
    context_ = std::move(context);
    isRecording_ = true;
    decider_.prepare();
}

Async<> LiveContextSentinelCoordinator::stop() {
    isRecording_ = false;
    moments_.clear();
    co_await captures_.finished();
}

void LiveContextSentinelCoordinator::observe(SentinelObservation observation) {
    if (!isRecording_) return;
    const QString key = observation.key();
    if (!observation.extendsExistingWindowOnly) {
        Moment& moment = moments_[key];
        moment.work.endAll();
        moment.work.start(decide(std::move(observation), moment));
        return;
    }
    const auto known = moments_.find(key);
    if (known == moments_.end()) return;
    Moment& moment = known->second;
    if (!moment.window) {
        moment.extension = std::move(observation);
        return;
    }
    moment.window->add(observation, nowMs());
    moment.work.endAll();
    moment.work.start(complete(*moment.window));
}

Async<> LiveContextSentinelCoordinator::decide(SentinelObservation observation, Moment& moment) {
    const qint64 startMs = nowMs();
    CaptureDirective directive = co_await decider_.decide(observation);
    if (moment.window) {
        moment.window->directive = moment.window->directive.conservativelyMerged(directive);
        moment.window->add(observation, startMs);
    } else {
        ActiveCaptureWindow window(observation, std::move(directive), startMs);
        co_await collectImmediateEvidence(window);
        if (const auto& extension = moment.extension) {
            window.add(extension->offsetMs > observation.offsetMs ? *extension : observation, nowMs());
        }
        recordDirective(window);
        moment.window = std::move(window);
    }
    co_await complete(*moment.window);
}

Async<> LiveContextSentinelCoordinator::collectImmediateEvidence(ActiveCaptureWindow& window) {
    if (window.directive.captureProfile == SentinelCaptureProfile::keepMinimal) co_return;
    window.immediateEvidence = existingEvidence(window.firstObservation, *context_.recorder);
    window.immediateEvidenceDisposition = u"reused-existing"_s;
    if (!window.immediateEvidence.empty()) co_return;
    window.immediateEvidence = co_await capture(u"sentinel."_s + rawValue(window.directive.eventClass).toLower());
    window.immediateEvidenceDisposition = u"captured"_s;
}

void LiveContextSentinelCoordinator::recordDirective(const ActiveCaptureWindow& window) const {
    context_.recorder->record(window.directiveEvent());
    const bool isWanted = window.directive.captureProfile != SentinelCaptureProfile::keepMinimal;
    if (isWanted && window.immediateEvidence.empty()) {
        recordGap(u"sentinel-immediate-capture-empty"_s, window.firstObservation, window.directiveEventID);
    }
}

/// Waits until the window ends and takes a last picture. Then nothing is left of the moment.
Async<> LiveContextSentinelCoordinator::complete(const ActiveCaptureWindow& window) {
    if (window.directive.extendWindow != SentinelExtendWindow::none) {
        co_await clock_.sleep(std::chrono::milliseconds(window.requestedEndMs - nowMs()));
        const std::vector<QString> evidence = co_await capture(u"sentinel.window-end"_s);
        const SessionEvent event = context_.recorder->record(window.completedEvent(evidence, nowMs()));
        if (evidence.empty()) {
            recordGap(u"sentinel-window-end-capture-empty"_s, window.latestObservation, event.id);
        }
    }
    moments_.erase(window.firstObservation.key());
}

/// Goes on when the moment that wants the picture ends: then it remains as evidence of the screen.
Async<std::vector<QString>> LiveContextSentinelCoordinator::capture(QString reason) {
    return captures_.run(keyframes_(std::move(reason)));
}

void LiveContextSentinelCoordinator::recordGap(const QString& reason, const SentinelObservation& observation,
                                               const QUuid& affectedEvent) const {
    recordEvidenceGap(*context_.recorder, {.channel = CaptureChannel::screen,
                                           .reason = reason,
                                           .startMs = observation.offsetMs,
                                           .contextRef = observation.contextRef,
                                           .affectedEvents = {affectedEvent}});
}

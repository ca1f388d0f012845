#include "Capture/Sentinel/LocalModelLiveContextSentinel.h"

#include "Capture/Sentinel/RuleBasedLiveContextSentinel.h"
#include "Core/Async/AsyncDeadline.h"
#include "Core/Json/JsonRecord.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

constexpr std::chrono::milliseconds patience(1500);

bool isWorthAQuestion(const SentinelObservation& observation) {
    const double change = observation.visualChangeScore.value_or(0);
    return observation.isWindowUnreadable() || !observation.candidateReferentIDs.empty() ||
           RuleBasedLiveContextSentinel::pointsAtSomething(observation.recentTranscript) ||
           (change > 0.01 && change < 0.25) || observation.trigger.contains(u"weak"_s) ||
           observation.trigger.contains(u"content-growth"_s);
}

/// The part of a directive that a model decides.
struct ModelPayload {
    CaptureDirective directive;

    void describe(JsonMembers& json) {
        json.member("schemaVersion", directive.schemaVersion);
        json.member("eventClass", directive.eventClass);
        json.member("captureProfile", directive.captureProfile);
        json.member("extendWindow", directive.extendWindow);
        json.member("referentId", directive.referentId);
        json.member("suspectedGap", directive.suspectedGap);
        json.member("confidence", directive.confidence);
    }
};

bool concerns(const SentinelObservation& observation, const QString& referent) {
    return std::ranges::count(observation.candidateReferentIDs, referent) > 0 ||
           std::ranges::count(observation.targetLocatorRefs, referent) > 0;
}

/// People copy whole books, and to look through one takes seconds.
Async<CaptureDirective> decideByRules(SentinelObservation observation) {
    constexpr qsizetype quicklyRead = 100'000;
    const auto decide = [observation](const std::stop_token&) {
        return RuleBasedLiveContextSentinel::decide(observation);
    };
    if (observation.observedText.value_or(QString()).size() > quicklyRead) co_return co_await inBackground(decide);
    co_return decide({});
}

}  // namespace

void LocalModelLiveContextSentinel::prepare() {
    if (model_) preparation_.start(model_->prepare());
}

Async<CaptureDirective> LocalModelLiveContextSentinel::decide(SentinelObservation observation) {
    const CaptureDirective directive = co_await decideByRules(observation);
    if (!model_ || !isWorthAQuestion(observation)) co_return directive;
    const std::chrono::nanoseconds now = clock_.monotonic();
    if (lastInvocation_ && now - *lastInvocation_ < patience) co_return directive;
    lastInvocation_ = now;

    auto answer = co_await AsyncDeadline::run(clock_, patience.count(), consult(std::move(observation)));
    co_return answer.isSuccess() ? directive.conservativelyMerged(answer.take()) : directive.failOpen(u"model-error"_s);
}

Async<CaptureDirective> LocalModelLiveContextSentinel::consult(SentinelObservation observation) {
    const std::chrono::nanoseconds start = clock_.monotonic();
    const QByteArray payload = co_await model_->infer(observation);
    CaptureDirective answer = fromJson<ModelPayload>(parseJson(payload)).directive;
    if (answer.schemaVersion != CaptureDirective::currentSchemaVersion) throw JsonError(u"unexpected schema version"_s);
    if (answer.referentId && !concerns(observation, *answer.referentId)) {
        answer.referentId.reset();
        answer.suspectedGap = SentinelSuspectedGap::missingVisual;
        answer.confidence = SentinelConfidence::low;
    }
    answer.decisionSource = u"local-model"_s;
    answer.modelID = model_->modelID();
    answer.modelVersion = model_->modelVersion();
    answer.latencyMs = std::chrono::duration_cast<std::chrono::milliseconds>(clock_.monotonic() - start).count();
    co_return answer;
}

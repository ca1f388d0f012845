#include "Capture/Sentinel/LiveContextSentinelCoordinator.h"
#include "Core/Json/JsonText.h"
#include "Support/CaptureContext.h"
#include "Support/FakeClock.h"
#include "Support/FakeSentinelModel.h"
#include "Support/Printing.h"
#include "Support/RunAsync.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using testing::ElementsAre;

namespace {

const QString segment = u"0190A000-0000-4000-8000-000000000001"_s;

class LiveContextSentinelCoordinatorTest : public testing::Test {
  protected:
    void SetUp() override { start(nullptr); }
    void start(std::unique_ptr<SentinelInferenceClient> model) {
        const auto takePictures = [this](QString reason) -> Async<std::vector<QString>> {
            requests.push_back(reason);
            co_await clock.sleep(10ms);
            co_return pictures;
        };
        sentinel.emplace(clock, takePictures, std::move(model));
        sentinel->start(context);
    }

    void observe(const SentinelObservation& observation) {
        sentinel->observe(observation);
        runPendingEvents();
    }
    /// The text or the number that the last event of a type holds.
    QString last(const QString& type, const QString& key) const {
        QString found;
        for (const SessionEvent& event : context.recorder->snapshot()) {
            if (event.type == type) found = QString::fromUtf8(writeJson(valueIn(event.payload, key).toQJson()));
        }
        return found.remove(u'"');
    }
    std::vector<QString> eventTypes() const {
        std::vector<QString> types;
        for (const SessionEvent& event : context.recorder->snapshot()) types.push_back(event.type);
        return types;
    }

    FakeClock clock;
    const CaptureSessionContext context = beginningNow({}, clock);
    std::vector<QString> requests;  ///< the reasons for pictures
    std::vector<QString> pictures{u"picture"_s};
    std::optional<LiveContextSentinelCoordinator> sentinel;

    const QString directive = u"capture.directive"_s;
    const QString completed = u"capture.window-completed"_s;
    const QString gap = u"evidence.gap"_s;
};

}  // namespace

TEST_F(LiveContextSentinelCoordinatorTest, LooksAtOnceAndAgainWhenTheWindowEnds) {
    clock.advance(10s);
    const SentinelObservation paste{.offsetMs = 9900,
                                    .trigger = u"semantic.paste"_s,
                                    .contextRef = u"context"_s,
                                    .targetLocatorRefs = {u"cell"_s},
                                    .attributes = {{u"segmentID"_s, 1}, {u"segmentId"_s, segment}}};
    observe(paste);
    clock.advance(10ms);
    ASSERT_THAT(eventTypes(), ElementsAre(directive));
    clock.advance(2990ms);
    EXPECT_THAT(requests, ElementsAre(u"sentinel.paste_destination"_s, u"sentinel.window-end"_s));
    clock.advance(10ms);
    ASSERT_THAT(eventTypes(), ElementsAre(directive, completed));

    const auto events = context.recorder->snapshot();
    const JSONValue::Array picture{u"picture"_s};
    const JSONValue::Object decided{
        {u"schemaVersion"_s, u"recorder-signal.v1"_s},
        {u"observationId"_s, uuidText(paste.id)},
        {u"coalescingKey"_s, uuidText(paste.id)},
        {u"trigger"_s, u"semantic.paste"_s},
        {u"eventClass"_s, u"PASTE_DESTINATION"_s},
        {u"captureProfile"_s, u"RESULT_RICH"_s},
        {u"extendWindow"_s, u"MS_3000"_s},
        {u"referentId"_s, nullptr},
        {u"suspectedGap"_s, u"MISSING_FINAL_STATE"_s},
        {u"confidence"_s, u"HIGH"_s},
        {u"decisionSource"_s, u"rules-v1"_s},
        {u"modelId"_s, nullptr},
        {u"modelVersion"_s, nullptr},
        {u"latencyMs"_s, nullptr},
        {u"requestedEndMs"_s, 13000},
        {u"targetLocatorRefs"_s, JSONValue::Array{u"cell"_s}},
        {u"transcriptSegmentRefs"_s, JSONValue::Array{segment}},
        {u"immediateEvidenceAssetRefs"_s, picture},
        {u"immediateEvidenceDisposition"_s, u"captured"_s},
    };
    EXPECT_EQ(events[0].payload, decided);
    EXPECT_EQ(events[0].offsetMs, 9900);
    EXPECT_EQ(events[0].assetRefs, pictures);

    const JSONValue::Object ended{
        {u"observationId"_s, uuidText(paste.id)},
        {u"observationIds"_s, JSONValue::Array{uuidText(paste.id)}},
        {u"coalescingKey"_s, uuidText(paste.id)},
        {u"coalescedObservationCount"_s, 1},
        {u"directiveEventRef"_s, uuidText(events[0].id)},
        {u"extendWindow"_s, u"MS_3000"_s},
        {u"effectiveEventClass"_s, u"PASTE_DESTINATION"_s},
        {u"effectiveCaptureProfile"_s, u"RESULT_RICH"_s},
        {u"effectiveConfidence"_s, u"HIGH"_s},
        {u"effectiveDecisionSource"_s, u"rules-v1"_s},
        {u"suspectedGap"_s, u"MISSING_FINAL_STATE"_s},
        {u"requestedEndMs"_s, 13000},
        {u"actualCapturedAtMs"_s, 13010},
        {u"transcriptSegmentRefs"_s, JSONValue::Array{segment}},
        {u"immediateEvidenceAssetRefs"_s, picture},
        {u"finalEvidenceAssetRefs"_s, picture},
    };
    EXPECT_EQ(events[1].payload, ended);
    EXPECT_EQ(events[1].offsetMs, 13010);
    EXPECT_EQ(events[1].contextRef, u"context"_s);
    EXPECT_EQ(events[1].assetRefs, pictures);
}

TEST_F(LiveContextSentinelCoordinatorTest, UsesPicturesThatExist) {
    const SessionEvent click = context.recorder->record({.type = u"click"_s, .assetRefs = {u"a"_s, u"a"_s}});
    const auto clicked = [](const QString& eventRef) {
        return SentinelObservation{
            .trigger = u"weak.pointer-click"_s,
            .attributes = {{u"existingEvidenceAssetRefs"_s, JSONValue::Array()}, {u"semanticEventRef"_s, eventRef}}};
    };
    const JSONValue::Array listed{u"b"_s, 7, u"a"_s, u"b"_s};
    const std::tuple<SentinelObservation, QString, QString> cases[] = {
        {clicked(uuidText(click.id)), u"reused-existing"_s, u"[a]"_s},
        {clicked(uuidText(QUuid::createUuid())), u"captured"_s, u"[picture]"_s},
        {clicked(u"click"_s), u"captured"_s, u"[picture]"_s},
        {{.trigger = u"copy"_s, .attributes = {{u"existingEvidenceAssetRefs"_s, listed}}},
         u"reused-existing"_s,
         u"[b,a]"_s},
        {{.trigger = u"scroll"_s, .attributes = {{u"existingEvidenceAssetRefs"_s, listed}}},
         u"not-requested"_s,
         u"[]"_s},
    };
    for (const auto& [observation, disposition, evidence] : cases) {
        observe(observation);
        clock.advance(10ms);
        EXPECT_EQ(last(directive, u"immediateEvidenceDisposition"_s), disposition);
        EXPECT_EQ(last(directive, u"immediateEvidenceAssetRefs"_s), evidence);
    }
    EXPECT_EQ(requests.size(), 2);
}

TEST_F(LiveContextSentinelCoordinatorTest, TellsWhenThereIsNoPicture) {
    pictures.clear();
    observe({.offsetMs = 7, .trigger = u"copy"_s});
    clock.advance(2s);
    ASSERT_THAT(eventTypes(), ElementsAre(directive, gap, completed, gap));
    const auto events = context.recorder->snapshot();
    for (const int place : {1, 3}) {
        const SessionEvent& missing = events[static_cast<std::size_t>(place)];
        const SessionEvent& affected = events[static_cast<std::size_t>(place) - 1];
        EXPECT_EQ(missing.source, CaptureChannel::screen);
        EXPECT_EQ(missing.offsetMs, 7);
        EXPECT_EQ(valueIn(missing.payload, u"affectedEventRefs"_s), JSONValue::Array{uuidText(affected.id)});
    }
    EXPECT_EQ(valueIn(events[1].payload, u"reason"_s), u"sentinel-immediate-capture-empty"_s);
    EXPECT_EQ(last(gap, u"reason"_s), u"sentinel-window-end-capture-empty"_s);
}

TEST_F(LiveContextSentinelCoordinatorTest, JoinsObservationsOfOneMoment) {
    const SentinelObservation copy{.coalescingKey = u"key"_s, .offsetMs = 1, .trigger = u"copy"_s};
    SentinelObservation extension = copy;
    extension.id = QUuid::createUuid();
    extension.extendsExistingWindowOnly = true;
    observe(extension);
    for (int time = 0; time < 3; ++time) sentinel->observe(copy);
    clock.advance(500ms);
    ASSERT_THAT(eventTypes(), ElementsAre(directive));
    EXPECT_EQ(last(directive, u"requestedEndMs"_s), u"1000"_s);

    observe(extension);  // until 1500
    clock.advance(500ms);
    observe({.coalescingKey = u"key"_s, .trigger = u"save"_s});  // until 4000
    observe({.trigger = u"click"_s});                            // a moment of its own, until 2000
    clock.advance(1500ms);
    EXPECT_THAT(eventTypes(), ElementsAre(directive, directive, completed));
    EXPECT_EQ(last(completed, u"effectiveEventClass"_s), u"TARGET_FOCUS"_s);
    clock.advance(2s);
    EXPECT_THAT(eventTypes(), ElementsAre(directive, directive, completed, completed));
    EXPECT_EQ(last(completed, u"coalescedObservationCount"_s), u"3"_s);
    EXPECT_EQ(last(completed, u"requestedEndMs"_s), u"4000"_s);
    EXPECT_EQ(last(completed, u"effectiveDecisionSource"_s), u"rules-v1+rules-v1"_s);

    observe(extension);
    clock.advance(10s);
    EXPECT_EQ(eventTypes().size(), 4) << "the moment is over";
}

TEST_F(LiveContextSentinelCoordinatorTest, KeepsAnExtensionThatComesBeforeTheDecision) {
    std::optional<Promise<QByteArray>> question;  // which the model does not answer
    start(std::make_unique<FakeSentinelModel>(question));
    const SentinelObservation doubtful{.coalescingKey = u"key"_s, .offsetMs = 100, .trigger = u"weak.click"_s};
    SentinelObservation extension{.coalescingKey = u"key"_s, .extendsExistingWindowOnly = true, .offsetMs = 90};
    for (const qint64 offset : {90, 110}) {
        observe(doubtful);
        extension.offsetMs = offset;
        observe(extension);
        clock.advance(10s);
        EXPECT_EQ(last(completed, u"coalescedObservationCount"_s), u"2"_s);
        const QString ids =
            offset < doubtful.offsetMs ? uuidText(doubtful.id) : uuidText(doubtful.id) + u',' + uuidText(extension.id);
        EXPECT_EQ(last(completed, u"observationIds"_s), u'[' + ids + u']');
        EXPECT_EQ(last(completed, u"requestedEndMs"_s), offset == 90 ? u"4510"_s : u"14510"_s);
    }
}

TEST_F(LiveContextSentinelCoordinatorTest, EndsWithTheRecording) {
    observe({.trigger = u"copy"_s});
    clock.advance(10ms);
    observe({.trigger = u"save"_s});
    AsyncScope scope;
    bool hasStopped = false;
    scope.start([&]() -> Async<> {
        co_await sentinel->stop();
        hasStopped = true;
    });
    runPendingEvents();
    EXPECT_FALSE(hasStopped) << "a picture is still being taken";
    observe({.trigger = u"copy"_s});
    clock.advance(10s);
    EXPECT_TRUE(hasStopped);
    EXPECT_THAT(eventTypes(), ElementsAre(directive));
    EXPECT_EQ(requests.size(), 2);
}

#include "Capture/Markers/FocusMarkers.h"
#include "Core/Uuid.h"
#include "Support/CaptureContext.h"
#include "Support/FakeClock.h"
#include "Support/FakeEquipment.h"
#include "Support/Printing.h"
#include "Support/RunAsync.h"

#include <gmock/gmock.h>
#include <thread>

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::SizeIs;

namespace {

class FocusMarkersTest : public testing::Test {
  protected:
    FocusMarkersTest() {
        markers.start();
        markers.open();
    }

    /// A gesture as the tap sees it, on a thread of its own.
    void mark(FocusGesture gesture) {
        std::thread([&] { test.gesture(std::move(gesture)); }).join();
    }
    void finish() {
        markers.close();
        runAsync(markers.finished());
    }
    std::vector<SessionEvent> events() const { return context.recorder->snapshot(); }
    static JSONValue value(const SessionEvent& event, const char* key) {
        return event.payload.at(QString::fromUtf8(key));
    }

    static quint64 nanoseconds(std::chrono::nanoseconds time) { return static_cast<quint64>(time.count()); }

    FakeClock clock;
    FakeEquipment test;
    const CaptureSessionState state{CaptureSessionState::recording, {}};
    const CaptureSessionContext context = [this] {
        clock.advance(1h);
        return beginningNow({}, clock);
    }();
    const FocusGesture point{
        .displayID = 7,
        .displayBounds = QRectF(1000, 0, 500, 0),
        .points = {QPointF(900, 30)},
        .startedAtNanoseconds = nanoseconds(1h + 2s),
        .endedAtNanoseconds = nanoseconds(1h + 2s + 40ms),
        .originProcessIdentifier = 42,
    };
    const SessionEquipment equipment = test.maker()({});
    SessionFailures failures{context, state};
    FocusMarkers markers{context, equipment, failures};
};

TEST_F(FocusMarkersTest, KeepsThePicturesAndTheElementOfAMarker) {
    test.snapshots = {{.id = QStringLiteral("context-3")}};
    test.pictures = {.originalRelativePath = QStringLiteral("a.png"),
                     .assetRefs = {QStringLiteral("frame"), QStringLiteral("crop")},
                     .screenCapturedAtMs = 2050};
    test.element = {.asset = test.asset("ax"),
                    .role = QStringLiteral("table cell"),
                    .name = QStringLiteral("C4"),
                    .window = QStringLiteral("Prices")};
    mark(point);
    finish();

    ASSERT_THAT(events(), SizeIs(1));
    const SessionEvent event = events()[0];
    EXPECT_EQ(event.type, u"focus.point");
    EXPECT_EQ(event.source, CaptureChannel::focus);
    EXPECT_EQ(event.offsetMs, 2000);
    EXPECT_EQ(event.durationMs, 40);
    EXPECT_EQ(event.contextRef, u"context-3");
    EXPECT_THAT(event.assetRefs, ElementsAre(u"frame", u"crop", u"ax"));
    EXPECT_EQ(event.payload, (JSONValue::Object{
                                 {QStringLiteral("markerNumber"), 1},
                                 {QStringLiteral("displayID"), 7},
                                 {QStringLiteral("points"), JSONValue::Array{JSONValue::Object{
                                                                {QStringLiteral("x"), 900},
                                                                {QStringLiteral("y"), 30},
                                                                {QStringLiteral("normalizedX"), -0.2},
                                                                {QStringLiteral("normalizedY"), 30},
                                                            }}},
                                 {QStringLiteral("originalImage"), QStringLiteral("a.png")},
                                 {QStringLiteral("annotatedImage"), nullptr},
                                 {QStringLiteral("cropImage"), nullptr},
                                 {QStringLiteral("screenCapturedAtMs"), 2050},
                                 {QStringLiteral("screenFreshness"), QStringLiteral("fresh")},
                                 {QStringLiteral("freshCaptureSucceeded"), true},
                                 {QStringLiteral("screenCaptureError"), nullptr},
                                 {QStringLiteral("originProcessIdentifier"), 42},
                                 {QStringLiteral("originBundleIdentifier"), nullptr},
                                 {QStringLiteral("accessibilityStatus"), QStringLiteral("ok")},
                                 {QStringLiteral("accessibilityError"), nullptr},
                                 {QStringLiteral("elementRole"), QStringLiteral("table cell")},
                                 {QStringLiteral("elementName"), QStringLiteral("C4")},
                                 {QStringLiteral("elementWindow"), QStringLiteral("Prices")},
                                 {QStringLiteral("elementApplication"), nullptr},
                             }));
}

TEST_F(FocusMarkersTest, BelongsToTheWindowThatWasInFront) {
    test.snapshots = {{.id = QStringLiteral("context-3")}};
    test.latestWindow = 1;
    test.acts["application.lookAt"] = [this]() -> Async<> {
        test.snapshots.push_back({.id = QStringLiteral("context-4")});
        test.latestWindow = 2;
        co_return;
    };
    FocusGesture gesture = point;
    gesture.originWindowID = 2;
    mark(gesture);
    finish();
    ASSERT_THAT(events(), SizeIs(1));
    EXPECT_EQ(events()[0].contextRef, u"context-4");
}

TEST_F(FocusMarkersTest, SaysWhyAMarkerHasNoPicturesOrElement) {
    test.element = {.status = AccessibilityReadStatus::blocked};
    test.pictures.freshness = ScreenObservationFreshness::staleFallback;
    test.acts["screen.captureFocusAssets 2"] = []() -> Async<> {
        throw FocusCaptureError();
        co_return;
    };
    test.failures["screen.captureFocusAssets 3"] = QStringLiteral("disk full");
    for (int count = 0; count < 3; ++count) mark(point);
    finish();

    const std::vector<SessionEvent> all = events();
    ASSERT_THAT(all, SizeIs(9));
    const std::array screenGaps{
        QStringLiteral("No fresh screen frame was captured for the focus gesture."),
        QStringLiteral("focus-origin-application-changed-during-screen-capture"),
        QStringLiteral("focus-screen-capture-failed:disk full"),
    };
    for (std::size_t index = 0; index < screenGaps.size(); ++index) {
        const SessionEvent& marker = all[3 * index];
        const SessionEvent& screen = all[3 * index + 1];
        const SessionEvent& element = all[3 * index + 2];
        EXPECT_EQ(value(marker, "markerNumber"), JSONValue(index + 1));
        EXPECT_EQ(value(marker, "screenCaptureError"), JSONValue(screenGaps.at(index)));
        EXPECT_EQ(screen.source, CaptureChannel::screen);
        EXPECT_EQ(value(screen, "reason"), JSONValue(QStringLiteral("focus-screen-evidence-unavailable")));
        EXPECT_EQ(value(screen, "detail"), JSONValue(screenGaps.at(index)));
        EXPECT_EQ(value(screen, "endMs"), JSONValue(2040));
        EXPECT_EQ(value(screen, "affectedEventRefs"), JSONValue(JSONValue::Array{uuidText(marker.id)}));
        EXPECT_EQ(element.source, CaptureChannel::accessibility);
        EXPECT_EQ(value(element, "reason"), JSONValue(QStringLiteral("blocked")));
        EXPECT_EQ(value(element, "detail"), JSONValue());
    }
    EXPECT_THAT(failures.reasons(), ElementsAre(u"Unable to materialize marker 3: disk full"));
}

TEST_F(FocusMarkersTest, FinishesOneMarkerAfterTheOtherAndTakesNoneAfterTheEnd) {
    test.calls.clear();
    const Promise<> release;
    test.acts["screen.captureFocusAssets 1"] = [&] { return release.future(); };
    FocusGesture region = point;
    region.kind = FocusGestureKind::region;
    region.points.clear();
    region.startedAtNanoseconds = nanoseconds(1h - 1s);  // before the recording
    mark(point);
    mark(region);
    markers.close();
    mark(point);
    clock.advance(5s);
    release.resolve();
    runAsync(markers.finished());

    EXPECT_THAT(test.calls, ElementsAre("tap.stop", "overlay.stop", "overlay.flash 1", "screen.captureFocusAssets 1",
                                        "accessibility.capture", "overlay.flash 2", "screen.captureFocusAssets 2",
                                        "accessibility.capture"));
    ASSERT_THAT(events(), SizeIs(2));
    EXPECT_EQ(events()[1].type, u"focus.region");
    EXPECT_EQ(events()[1].offsetMs, 5000);
}

TEST_F(FocusMarkersTest, AMarkerThatFailsHoldsUpNoOther) {
    test.failures["accessibility.capture"] = QStringLiteral("broken");
    mark(point);
    runPendingEvents();
    test.failures.clear();
    mark(point);
    finish();
    ASSERT_THAT(events(), SizeIs(2));
    EXPECT_EQ(events()[0].type, u"evidence.gap");
    EXPECT_EQ(events()[1].type, u"focus.point");
    EXPECT_THAT(failures.reasons(), ElementsAre(u"focus: broken"));
}

TEST_F(FocusMarkersTest, NotesAGestureWithoutAnApplication) {
    FocusGesture lost = point;
    lost.originProcessIdentifier.reset();
    mark(lost);
    mark(point);
    finish();

    ASSERT_THAT(events(), SizeIs(2));
    EXPECT_EQ(events()[0].type, u"evidence.gap");
    EXPECT_EQ(events()[0].durationMs, std::nullopt);
    EXPECT_EQ(events()[0].payload,
              (JSONValue::Object{
                  {QStringLiteral("startMs"), 2000},
                  {QStringLiteral("endMs"), 2000},
                  {QStringLiteral("channel"), QStringLiteral("focus")},
                  {QStringLiteral("reason"), QStringLiteral("focus-origin-application-unavailable")},
                  {QStringLiteral("affectedEventRefs"), JSONValue::Array()},
              }));
    EXPECT_EQ(value(events()[1], "markerNumber"), JSONValue(1));
}

}  // namespace

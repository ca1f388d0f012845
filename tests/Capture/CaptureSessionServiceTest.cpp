#include "Capture/CaptureSessionService.h"
#include "Core/Models/Capture/CaptureSessionError.h"
#include "Core/Uuid.h"
#include "Platform/SessionLock.h"
#include "Support/FakeClock.h"
#include "Support/FakeEquipment.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using Phase = CaptureSessionState::Phase;

namespace {

/// Listens while the user speaks, and ends with the same trouble twice.
class LiveEngine final : public TranscriptionEngine {
  public:
    QString engineIdentifier() const override { return QStringLiteral("live"); }
    bool usesSealedAudioFile() const override { return false; }
    Async<> prepare(QString) override { co_return; }
    Async<> start(std::shared_ptr<PcmStream>) override {
        hasStarted_ = true;
        co_return;
    }
    Async<> stop() override { co_return; }
    Async<std::vector<TranscriptSegment>> segments() override {
        co_return std::vector<TranscriptSegment>(hasStarted_ ? 1 : 0);
    }
    std::vector<QString> finalizationIssues() const override { return {2, QStringLiteral("late")}; }

  private:
    bool hasStarted_ = false;
};

class CaptureSessionServiceTest : public testing::Test {
  protected:
    /// Leaves the text of its failure in startError.
    void start() {
        startError.clear();
        caller.start([this]() -> Async<> {
            const auto result = co_await service.start(QStringLiteral("de_DE")).result();
            if (const auto error = result.error()) startError = messageOf(error);
        });
        runPendingEvents();
    }
    void stop(CaptureStopReason reason = CaptureStopReason::user) {
        caller.start(service.stop(reason));
        runPendingEvents();
    }
    CaptureSessionResult recordAndStop() {
        start();
        stop();
        return service.lastCompletedSession().value();
    }
    /// Makes this call wait until the promise is resolved.
    Promise<> hold(const std::string& call) {
        const Promise<> release;
        equipment.acts[call] = [release] { return release.future(); };
        return release;
    }

    std::vector<SessionEvent> eventsOfType(const QString& type) const {
        std::vector<SessionEvent> found = service.lastCompletedSession().value().events;
        std::erase_if(found, [&](const SessionEvent& event) { return event.type != type; });
        return found;
    }
    QStringList sessionFolders() const {
        return QDir(service.captureRootDirectory()).entryList(QDir::AllEntries | QDir::NoDotAndDotDot);
    }
    Phase phase() const { return service.state().phase; }

    FakeClock clock;
    TemporaryFolder folder;
    FakeEquipment equipment;
    PermissionSnapshot permissions{.screenRecording = true, .microphone = true, .accessibility = true};
    CapturePermissionService permissionService{
        clock,
        {.screenPreflight = [this] { return permissions.screenRecording; },
         .microphoneProbe = [this]() -> Async<bool> { co_return permissions.microphone; },
         .accessibilityProbe = [this]() -> Async<bool> {
             co_await equipment.call("permissions");
             co_return permissions.accessibility;
         }}};
    CaptureSessionService service{clock, folder.path(u"Data/Captures"), permissionService, equipment.maker()};
    QString startError;
    AsyncScope caller;
};

TEST_F(CaptureSessionServiceTest, IsAsLongAsItWasWhateverTheCalendarSays) {
    start();
    clock.advance(70s);
    clock.setCalendar(clock.now() - 8760h);
    EXPECT_EQ(service.interruptedSession()->descriptor.durationMilliseconds(), 70'000);
    clock.setCalendar(clock.now() + 2 * 8760h);
    stop();
    EXPECT_EQ(service.lastCompletedSession()->descriptor.durationMilliseconds(), 70'000);
}

TEST_F(CaptureSessionServiceTest, RecordsWithAllCollectorsInTheirOrder) {
    equipment.snapshots = {{.id = QStringLiteral("context-1")}, {.id = QStringLiteral("context-2")}};
    clock.advance(1h);
    start();
    EXPECT_EQ(phase(), Phase::recording);
    EXPECT_THAT(equipment.calls,
                ElementsAre("permissions", "interaction.start", "microphone.start", "screen.start", "application.start",
                            "clipboard.start", "interaction.noteAllStarted", "overlay.rebuildPanels", "tap.start",
                            "screen.captureObservation session.start"));

    equipment.calls.clear();
    clock.advance(2500ms);
    equipment.report.level(0.5);
    EXPECT_EQ(service.elapsedMilliseconds(), 2500);
    EXPECT_EQ(service.microphoneLevel(), 0.5);
    stop();
    EXPECT_THAT(equipment.calls,
                ElementsAre("microphone.seal", "tap.stop", "overlay.stop", "screen.stop", "interaction.stop",
                            "clipboard.stop", "microphone.stop", "application.stop", "screen.finish session.stop.user",
                            "tap.stop", "overlay.stop"));
    EXPECT_EQ(service.state(), CaptureSessionState());
    EXPECT_EQ(service.microphoneLevel(), 0);

    const CaptureSessionResult result = service.lastCompletedSession().value();
    EXPECT_EQ(result.completeness, SessionCompleteness::complete);
    EXPECT_EQ(result.descriptor.durationMilliseconds(), 2500);
    EXPECT_EQ(result.descriptor.localeIdentifier, u"de_DE");
    EXPECT_EQ(result.workingDirectory, folder.path(u"Data/Captures/") + uuidText(result.descriptor.id));
    EXPECT_TRUE(QFileInfo(result.workingDirectory).isDir());
    EXPECT_THAT(result.assets, ElementsAre(equipment.asset("screen"), equipment.asset("accessibility"),
                                           equipment.asset("clipboard"), equipment.asset("audio")));
    EXPECT_EQ(result.audioPath, equipment.narration);
    EXPECT_THAT(result.contexts, SizeIs(2));
    EXPECT_THAT(result.riskFindings, SizeIs(1));

    ASSERT_THAT(result.events, SizeIs(3));
    EXPECT_EQ(result.events[0].type, u"session.started");
    EXPECT_EQ(result.events[0].payload, (JSONValue::Object{{QStringLiteral("locale"), QStringLiteral("de_DE")}}));
    EXPECT_THAT(result.events[0].assetRefs, ElementsAre(u"frame-1"));
    EXPECT_EQ(result.events[1].type, u"transcription.file.pending");
    const SessionEvent& stopped = result.events[2];
    EXPECT_EQ(stopped.type, u"session.stopped");
    EXPECT_EQ(stopped.offsetMs, 2500);
    EXPECT_EQ(stopped.contextRef, u"context-2");
    EXPECT_EQ(stopped.payload,
              (JSONValue::Object{
                  {QStringLiteral("reason"), QStringLiteral("user")},
                  {QStringLiteral("finalScreenObservationEventID"), uuidText(*equipment.lastLook.eventID)},
                  {QStringLiteral("finalScreenFreshness"), QStringLiteral("fresh")},
                  {QStringLiteral("finalScreenError"), nullptr},
              }));
}

TEST_F(CaptureSessionServiceTest, StartsNothingWithoutPermissionsOrFolder) {
    const PermissionSnapshot all = permissions;
    const std::array missing{&PermissionSnapshot::screenRecording, &PermissionSnapshot::microphone,
                             &PermissionSnapshot::accessibility};
    for (const auto permission : missing) {
        permissions = all;
        permissions.*permission = false;
        start();
        EXPECT_EQ(startError, CaptureSessionError::corePermissionsMissing().message());
        EXPECT_EQ(phase(), Phase::idle);
        EXPECT_EQ(service.permissionSnapshot(), permissions);
    }
    EXPECT_THAT(folder.snapshot(), IsEmpty());

    permissions = all;
    folder.write(u"Data/Captures");
    start();
    EXPECT_THAT(startError.toStdString(), testing::StartsWith("Unable to create the capture workspace: "));
    EXPECT_EQ(phase(), Phase::idle);
}

TEST_F(CaptureSessionServiceTest, LeavesNothingOfAStartThatFails) {
    for (const char* call : {"screen.start", "application.start", "clipboard.start", "microphone.start", "tap.start"}) {
        SCOPED_TRACE(call);
        equipment.failures = {{call, QStringLiteral("broken")}};
        equipment.calls.clear();
        start();
        EXPECT_EQ(startError, u"broken");
        EXPECT_EQ(service.state(), (CaptureSessionState{Phase::failed, QStringLiteral("broken")}));
        EXPECT_EQ(service.lastErrorMessage(), u"broken");
        EXPECT_THAT(equipment.calls,
                    testing::IsSupersetOf({"tap.stop", "microphone.seal", "interaction.stop", "clipboard.stop",
                                           "microphone.stop", "application.stop", "screen.stop"}));
        EXPECT_THAT(sessionFolders(), IsEmpty());
    }

    equipment.failures.clear();
    start();
    EXPECT_EQ(phase(), Phase::recording);
    EXPECT_EQ(service.lastErrorMessage(), std::nullopt);
}

TEST_F(CaptureSessionServiceTest, NamesAllCollectorsThatAreNotReady) {
    equipment.refusals = {{CaptureChannel::microphone, QStringLiteral("No microphone.")},
                          {CaptureChannel::screen, QStringLiteral("No screen.")}};
    start();
    EXPECT_EQ(startError, u"The screen collector failed: No screen. No microphone.");
}

TEST_F(CaptureSessionServiceTest, StopsAStartThatIsUnderWay) {
    for (const char* call : {"permissions", "clipboard.start"}) {
        SCOPED_TRACE(call);
        const Promise<> release = hold(call);
        start();
        stop();
        EXPECT_EQ(phase(), Phase::finalizing);
        const bool hasMicrophone = std::ranges::count(equipment.calls, "screen.start") > 0;
        EXPECT_EQ(std::ranges::count(equipment.calls, "microphone.seal"), hasMicrophone) << "it must not be waited for";

        release.resolve();
        runPendingEvents();
        EXPECT_EQ(startError, CaptureSessionError::sessionStartCancelled().message());
        EXPECT_EQ(service.state(), CaptureSessionState());
        EXPECT_EQ(service.lastErrorMessage(), std::nullopt);
        EXPECT_EQ(service.lastCompletedSession(), std::nullopt);
        EXPECT_THAT(sessionFolders(), IsEmpty());
    }
    EXPECT_THAT(equipment.calls, testing::Not(testing::Contains("interaction.noteAllStarted")));
    EXPECT_THAT(equipment.calls, testing::Contains("screen.stop"));
}

TEST_F(CaptureSessionServiceTest, KeepsTheRecordingWhenTheTranscriptIsLost) {
    class BrokenEngine final : public TranscriptionEngine {
        QString engineIdentifier() const override { return QStringLiteral("broken"); }
        bool usesSealedAudioFile() const override { return false; }
        Async<> prepare(QString) override { co_return; }
        Async<> start(std::shared_ptr<PcmStream>) override { co_return; }
        Async<> stop() override { co_return; }
        Async<std::vector<TranscriptSegment>> segments() override {
            throw Error(QStringLiteral("The engine has crashed."));
            co_return {};
        }
    };
    equipment.makeTranscription = [] { return std::make_unique<BrokenEngine>(); };
    start();
    stop();
    ASSERT_TRUE(service.lastCompletedSession());
    EXPECT_THAT(service.lastCompletedSession()->failureReasons,
                testing::Contains(QStringLiteral("transcription: The engine has crashed.")));
}

TEST_F(CaptureSessionServiceTest, KeepsTheRecordingWhateverFailsAtItsEnd) {
    for (const std::string call : {"screen.stop", "interaction.stop", "clipboard.stop", "microphone.stop",
                                   "application.stop", "screen.finish session.stop.user"}) {
        SCOPED_TRACE(call);
        equipment.calls.clear();
        equipment.failures = {{call, QStringLiteral("broken")}};
        const CaptureSessionResult result = recordAndStop();
        EXPECT_EQ(result.completeness, SessionCompleteness::partial);
        EXPECT_THAT(result.failureReasons.at(0).toStdString(), testing::HasSubstr("broken"));
        EXPECT_THAT(result.assets, SizeIs(4));
        EXPECT_THAT(equipment.calls, testing::Contains("application.stop"));
    }
}

TEST_F(CaptureSessionServiceTest, FinishesAMarkerThatWasSetJustBeforeTheEnd) {
    start();
    const Promise<> release = hold("screen.captureFocusAssets 1");
    equipment.gesture({.originProcessIdentifier = 42});
    stop();
    clock.advance(1s);
    EXPECT_EQ(service.elapsedMilliseconds(), 0) << "the recording is over";

    std::size_t markersAtTheEnd = 0;
    QObject::connect(&service, &CaptureSessionService::stateChanged,
                     [&] { markersAtTheEnd = eventsOfType(QStringLiteral("focus.point")).size(); });
    release.resolve();
    runPendingEvents();
    EXPECT_EQ(markersAtTheEnd, 1) << "who hears of the end finds the recording";
}

TEST_F(CaptureSessionServiceTest, ASecondStopWaitsForTheResultToo) {
    start();
    const Promise<> release = hold("microphone.stop");
    stop();
    bool hasReturned = false;
    caller.start([&]() -> Async<> {
        co_await service.stop(CaptureStopReason::applicationTermination);
        hasReturned = true;
    });
    runPendingEvents();
    EXPECT_FALSE(hasReturned);
    release.resolve();
    runPendingEvents();
    EXPECT_TRUE(hasReturned);
    EXPECT_TRUE(service.lastCompletedSession());
}

TEST_F(CaptureSessionServiceTest, RefusesASecondStart) {
    start();
    start();
    EXPECT_EQ(startError, CaptureSessionError::sessionAlreadyRunning().message());
    EXPECT_EQ(phase(), Phase::recording);
}

TEST_F(CaptureSessionServiceTest, RecordsAgainAfterAStartThatWasSlowToStop) {
    // The start has failed already and is clearing up when the stop comes.
    equipment.failures = {{"microphone.start", QStringLiteral("broken")}};
    const Promise<> release = hold("clipboard.stop");
    start();
    stop();
    clock.advance(4999ms);
    EXPECT_EQ(service.lastErrorMessage(), std::nullopt);
    clock.advance(1ms);
    EXPECT_EQ(service.lastErrorMessage(), u"Capture startup cancellation is still draining in the background.");
    EXPECT_EQ(phase(), Phase::finalizing);

    release.resolve();
    runPendingEvents();
    EXPECT_EQ(phase(), Phase::idle);
    equipment.failures.clear();
    start();
    EXPECT_EQ(phase(), Phase::recording);
}

TEST_F(CaptureSessionServiceTest, GoesOnStartingWhenTheCallerStopsWaiting) {
    const Promise<> release = hold("screen.start");
    start();
    caller.endAll();
    release.resolve();
    runPendingEvents();
    EXPECT_EQ(phase(), Phase::recording);
}

TEST_F(CaptureSessionServiceTest, FailsToStartWhenACoreCollectorFailsMeanwhile) {
    const Promise<> release = hold("screen.captureObservation session.start");
    start();
    equipment.report.coreFailure({CaptureChannel::microphone, QStringLiteral("disk full")});
    EXPECT_EQ(service.lastErrorMessage(), std::nullopt);
    release.resolve();
    runPendingEvents();
    EXPECT_EQ(startError, u"The microphone collector failed: disk full");
    EXPECT_EQ(phase(), Phase::failed);
}

TEST_F(CaptureSessionServiceTest, StopsWhenACoreCollectorFails) {
    equipment.acts["interaction.stop"] = [this]() -> Async<> {
        equipment.report.coreFailure({CaptureChannel::screen, QStringLiteral("gone")});
        equipment.report.optionalFailure({CaptureChannel::interaction, QStringLiteral("dropped")});
        co_return;
    };
    start();
    equipment.report.coreFailure({CaptureChannel::microphone, QStringLiteral("disk full")});
    equipment.tapFailure({CaptureChannel::microphone, QStringLiteral("disk full")});
    EXPECT_EQ(service.lastErrorMessage(), u"microphone: disk full");
    runPendingEvents();

    const CaptureSessionResult result = service.lastCompletedSession().value();
    EXPECT_EQ(result.stopReason, CaptureStopReason::coreCollectorFailure);
    EXPECT_EQ(result.completeness, SessionCompleteness::partial);
    EXPECT_THAT(result.failureReasons, ElementsAre(u"microphone: disk full", u"screen: gone"));
    EXPECT_EQ(service.state(), (CaptureSessionState{Phase::failed, QStringLiteral("screen: gone")}));
    EXPECT_THAT(equipment.calls, testing::Contains("screen.finish session.stop.coreCollectorFailure"));
}

TEST_F(CaptureSessionServiceTest, GoesOnWithoutAnOptionalCollector) {
    equipment.failures = {{"interaction.start", QStringLiteral("no tap")}};
    start();
    clock.advance(700ms);
    equipment.report.optionalFailure({CaptureChannel::transcription, QStringLiteral("full")});
    EXPECT_EQ(phase(), Phase::recording);
    EXPECT_EQ(service.lastErrorMessage(), u"interaction: no tap");
    stop();

    EXPECT_THAT(service.lastCompletedSession()->failureReasons,
                ElementsAre(u"interaction: no tap", u"transcription: full"));
    const std::vector<SessionEvent> gaps = eventsOfType(QStringLiteral("evidence.gap"));
    ASSERT_THAT(gaps, SizeIs(2));
    EXPECT_EQ(gaps[1].source, CaptureChannel::transcription);
    EXPECT_EQ(gaps[1].offsetMs, 700);
    EXPECT_EQ(gaps[1].payload, (JSONValue::Object{
                                   {QStringLiteral("startMs"), 700},
                                   {QStringLiteral("endMs"), 700},
                                   {QStringLiteral("channel"), QStringLiteral("transcription")},
                                   {QStringLiteral("reason"), QStringLiteral("collector-unavailable")},
                                   {QStringLiteral("detail"), QStringLiteral("full")},
                                   {QStringLiteral("affectedEventRefs"), JSONValue::Array()},
                               }));
}

TEST_F(CaptureSessionServiceTest, KeepsWhatALiveEngineHeard) {
    equipment.makeTranscription = [] { return std::make_unique<LiveEngine>(); };
    const CaptureSessionResult result = recordAndStop();
    EXPECT_THAT(result.transcript, SizeIs(1));
    EXPECT_THAT(result.failureReasons, ElementsAre(u"transcription: late"));
    EXPECT_THAT(eventsOfType(QStringLiteral("evidence.gap")), SizeIs(2));
    EXPECT_THAT(eventsOfType(QStringLiteral("transcription.file.pending")), IsEmpty());
}

TEST_F(CaptureSessionServiceTest, NotesALongRecordingAndEndsItAfterHalfAnHour) {
    // The last look needs time of its own, which the end of the recording must not take away.
    equipment.acts["screen.finish session.stop.durationLimit"] = [this] { return clock.sleep(3s); };
    start();
    clock.advance(30min - 1ms);
    EXPECT_EQ(phase(), Phase::recording);
    clock.advance(1ms);
    EXPECT_EQ(phase(), Phase::finalizing);
    clock.advance(3s);

    EXPECT_EQ(service.state(), CaptureSessionState());
    EXPECT_EQ(service.elapsedMilliseconds(), 1'800'000);
    EXPECT_EQ(service.lastCompletedSession()->stopReason, CaptureStopReason::durationLimit);
    EXPECT_EQ(service.lastCompletedSession()->completeness, SessionCompleteness::complete);
    const std::vector<SessionEvent> reminders = eventsOfType(QStringLiteral("session.duration-reminder"));
    ASSERT_THAT(reminders, SizeIs(1));
    EXPECT_EQ(reminders[0].offsetMs, 600'000);
}

TEST_F(CaptureSessionServiceTest, TellsWhenTheSessionWasLocked) {
    const auto lock = [&](bool isLocked) { SessionLock::note(isLocked, clock.monotonic()); };
    clock.advance(1h);
    lock(true);
    clock.advance(10s);
    lock(false);
    clock.advance(10s);
    start();
    clock.advance(20s);
    lock(true);
    clock.advance(70s);
    lock(false);
    clock.advance(1min);
    lock(true);
    clock.advance(5s);
    const auto gapsIn = [](std::vector<SessionEvent> events) {
        std::erase_if(events, [](const SessionEvent& event) { return event.type != SessionEvent::gapType; });
        std::vector<std::pair<qint64, qint64>> gaps;
        for (const SessionEvent& gap : events) gaps.emplace_back(gap.offsetMs, gap.endMs());
        return gaps;
    };
    const auto expected = ElementsAre(std::pair(19'700, 90'500), std::pair(149'700, 155'000));
    EXPECT_THAT(gapsIn(service.interruptedSession()->events), expected) << "when the process ends meanwhile";
    stop();
    EXPECT_THAT(gapsIn(service.lastCompletedSession()->events), expected);
    EXPECT_EQ(
        eventsOfType(SessionEvent::gapType)[0].payload.at(QStringLiteral("detail")),
        JSONValue(QStringLiteral("The user's screen was locked from 0:19 to 1:30. There are no pictures, input or "
                                 "sound of that time.")));
}

TEST_F(CaptureSessionServiceTest, TellsWhenTheLastLookAtTheScreenIsMissing) {
    using Freshness = ScreenObservationFreshness;
    const struct {
        Freshness freshness;
        std::optional<QString> errorMessage;
        QString reason;
        QString gap;
    } cases[] = {
        {Freshness::staleFallback, std::nullopt,
         QStringLiteral("Final screen evidence gap (stale-fallback): No fresh final screen frame was captured."),
         QStringLiteral("final-screen-stale-fallback")},
        {Freshness::unavailable, QStringLiteral("dark"),
         QStringLiteral("Final screen evidence gap (unavailable): dark"), QStringLiteral("final-screen-unavailable")},
        {Freshness::fresh, QStringLiteral("Display 2: full"),
         QStringLiteral("Final screen evidence gap (fresh): Display 2: full"), QStringLiteral("final-screen-fresh")},
    };
    for (const auto& [freshness, errorMessage, reason, gap] : cases) {
        equipment.lastLook.freshness = freshness;
        equipment.lastLook.errorMessage = errorMessage;
        const CaptureSessionResult result = recordAndStop();
        EXPECT_EQ(service.state(), (CaptureSessionState{Phase::failed, reason}));
        EXPECT_EQ(result.completeness, SessionCompleteness::partial);
        const SessionEvent event = eventsOfType(QStringLiteral("evidence.gap")).at(0);
        EXPECT_EQ(event.payload.at(QStringLiteral("reason")), JSONValue(gap));
        EXPECT_EQ(event.payload.at(QStringLiteral("affectedEventRefs")),
                  (JSONValue::Array{uuidText(*equipment.lastLook.eventID), uuidText(result.events.back().id)}));
    }
}

}  // namespace

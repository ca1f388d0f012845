#include "App/Recording/RecordingFlow.h"
#include "Core/Files/FileError.h"
#include "Support/FakeClock.h"
#include "Support/FakeEquipment.h"
#include "Support/FullDisk.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

namespace {

class RecordingFlowTest : public testing::Test {
  protected:
    RecordingFlowTest() {
        QObject::connect(&flow, &RecordingFlow::completed, [this](const CaptureSessionResult& recording) {
            recordings.push_back(recording);
            activity.set(&Activity::State::recording, RecordingPhase::naming);
        });
    }
    /// With the countdown over.
    void start() {
        flow.startSession();
        runPendingEvents();
        countdown.resolve(true);
        runPendingEvents();
    }
    RecordingPhase phase() const { return activity.state().recording; }

    FakeClock clock;
    TemporaryFolder folder;
    FakeEquipment equipment;
    PermissionSnapshot permissions{.screenRecording = true, .microphone = true, .accessibility = true};
    CapturePermissionService permissionService{
        clock,
        {.screenPreflight = [this] { return permissions.screenRecording; },
         .screenAccessProbe = [this]() -> Async<bool> { co_return permissions.screenRecording; },
         .microphoneProbe = [this]() -> Async<bool> { co_return permissions.microphone; },
         .accessibilityProbe = [this]() -> Async<bool> { co_return permissions.accessibility; }}};
    CaptureSessionService service{clock, folder.path(), permissionService, equipment.maker()};
    Activity activity;
    Notices notices;
    EditsFirst edits{activity, notices};
    PermissionSetup setup{service, permissionService, notices};
    Promise<bool> countdown;
    bool isMicrophoneAwake = false;
    std::vector<CaptureSessionResult> recordings;
    std::vector<CaptureSessionResult> stored;
    std::optional<Promise<>> slowDisk;
    bool isUpdateImportant = false;
    int libraryError = 0;
    RecordingFlow flow{clock,
                       activity,
                       notices,
                       edits,
                       setup,
                       service,
                       [this] { return countdown.future(); },
                       [this]() -> Async<> {
                           isMicrophoneAwake = true;
                           const auto sleep = qScopeGuard([this] { isMicrophoneAwake = false; });
                           co_await Promise<>().future();
                       },
                       [this](CaptureSessionResult soFar) -> Async<> {
                           stored.push_back(std::move(soFar));
                           if (slowDisk) co_await slowDisk->future();
                       },
                       [this] { return isUpdateImportant; },
                       [this] {
                           if (libraryError) throw FileError(FileError::Task::write, folder.path(), libraryError);
                       }};
};

TEST_F(RecordingFlowTest, RecordsAfterTheCountdownAndHandsTheRecordingOn) {
    flow.toggleSession();
    runPendingEvents();
    EXPECT_EQ(phase(), RecordingPhase::countingDown);
    flow.toggleSession();  // too early for a second one
    bool wasAwake = false;
    equipment.acts["microphone.start"] = [&]() -> Async<> {
        wasAwake = isMicrophoneAwake;
        co_return;
    };
    countdown.resolve(true);
    runPendingEvents();
    EXPECT_EQ(phase(), RecordingPhase::recording);
    EXPECT_TRUE(wasAwake) << "or the first words would be missing";
    EXPECT_FALSE(isMicrophoneAwake);

    flow.toggleSession();
    runPendingEvents();
    EXPECT_EQ(phase(), RecordingPhase::naming);
    ASSERT_EQ(recordings.size(), 1);
    EXPECT_EQ(recordings[0].stopReason, CaptureStopReason::user);
    EXPECT_FALSE(notices.isShown());
}

TEST_F(RecordingFlowTest, StartsNothingWhenTheUserStopsTheCountdownOrQuits) {
    flow.startSession();
    runPendingEvents();
    EXPECT_TRUE(isMicrophoneAwake);
    countdown.resolve(false);
    runPendingEvents();
    EXPECT_EQ(phase(), RecordingPhase::idle);
    EXPECT_FALSE(isMicrophoneAwake);

    countdown = {};
    flow.startSession();
    runPendingEvents();
    runAsync(flow.stopSession(CaptureStopReason::applicationTermination));
    EXPECT_EQ(phase(), RecordingPhase::idle);
    EXPECT_FALSE(isMicrophoneAwake);
    EXPECT_THAT(equipment.calls, testing::IsEmpty());
    EXPECT_FALSE(notices.isShown());
}

TEST_F(RecordingFlowTest, RemindsOfAnImportantUpdateBeforeARecording) {
    isUpdateImportant = true;
    flow.toggleSession();
    EXPECT_TRUE(flow.isShowingStrongUpdateReminder());
    EXPECT_EQ(phase(), RecordingPhase::idle);
    flow.closeUpdateReminder();
    EXPECT_FALSE(flow.isShowingStrongUpdateReminder());

    flow.toggleSession();
    flow.startSessionAfterUpdateReminder();
    EXPECT_FALSE(flow.isShowingStrongUpdateReminder());
    EXPECT_EQ(phase(), RecordingPhase::preparing);
}

TEST_F(RecordingFlowTest, DisturbsNoScreenshotThatTheUserIsTaking) {
    activity.set(&Activity::State::isEditing, true);
    activity.set(&Activity::State::isCapturingSupplementScreenshot, true);
    flow.toggleSession();
    EXPECT_EQ(phase(), RecordingPhase::idle);
    EXPECT_FALSE(notices.isShown());
}

TEST_F(RecordingFlowTest, AsksForWhatIsMissing) {
    permissions.accessibility = false;
    flow.startSession();
    runPendingEvents();
    EXPECT_TRUE(setup.isShowingOnboarding());
    EXPECT_EQ(phase(), RecordingPhase::idle);
}

TEST_F(RecordingFlowTest, TellsWhyAStartFailed) {
    equipment.failures["screen.start"] = QStringLiteral("no picture");
    start();
    EXPECT_EQ(phase(), RecordingPhase::idle);
    EXPECT_EQ(notices.title(), u"Could Not Start Vantle");
    EXPECT_THAT(notices.message().toStdString(), testing::HasSubstr("no picture"));
}

TEST_F(RecordingFlowTest, SaysBeforeADemonstrationThatNoTaskCouldBeKept) {
    libraryError = EROFS;
    flow.startSession();
    runPendingEvents();
    EXPECT_EQ(phase(), RecordingPhase::idle);
    EXPECT_EQ(notices.message(), u"A work bundle could not be saved: the disk is read-only.");
    EXPECT_THAT(equipment.calls, testing::IsEmpty());

    libraryError = ENOSPC;
    start();
    EXPECT_EQ(phase(), RecordingPhase::recording) << "there may be room again when it ends";
}

TEST_F(RecordingFlowTest, BeginsNoRecordingWithoutRoomForItsBeginning) {
    // A full disk still takes a few bytes here and there.
    withFilesLimitedTo(100'000, [this] { start(); });
    EXPECT_EQ(phase(), RecordingPhase::idle);
    EXPECT_EQ(notices.title(), u"Could Not Start Vantle");
    EXPECT_THAT(notices.message().toStdString(), testing::StartsWith("The recording could not be saved: the disk "));
    EXPECT_THAT(equipment.calls, testing::IsEmpty());
    EXPECT_THAT(QDir(folder.path()).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot),
                testing::IsEmpty());

    countdown = {};
    start();
    EXPECT_EQ(phase(), RecordingPhase::recording);
}

TEST_F(RecordingFlowTest, SaysWhatWasLostDuringTheCountdown) {
    flow.startSession();
    runPendingEvents();
    permissions.microphone = false;
    countdown.resolve(true);
    runPendingEvents();
    EXPECT_EQ(phase(), RecordingPhase::idle);
    EXPECT_EQ(notices.message(), setup.reasonFor(PermissionSetup::AppPermissionKind::Microphone));
}

TEST_F(RecordingFlowTest, HandsOnWhatWasRecordedWhenACollectorBreaks) {
    start();
    equipment.report.coreFailure({CaptureChannel::microphone, QStringLiteral("the microphone is gone")});
    runPendingEvents();
    ASSERT_EQ(recordings.size(), 1);
    EXPECT_EQ(recordings[0].stopReason, CaptureStopReason::coreCollectorFailure);
}

TEST_F(RecordingFlowTest, StoresTheRunningRecordingAtOnceAndEveryFiveSeconds) {
    start();
    EXPECT_EQ(stored.size(), 1);
    clock.advance(std::chrono::seconds(12));
    ASSERT_EQ(stored.size(), 3);
    EXPECT_EQ(stored[1].completeness, SessionCompleteness::partial);
    EXPECT_EQ(stored[1].descriptor.endedAt, stored[0].descriptor.endedAt.value() + std::chrono::seconds(5));
    EXPECT_EQ(std::ranges::count(stored[1].events, QStringLiteral("transcription.file.pending"), &SessionEvent::type),
              1);
    flow.toggleSession();
    clock.advance(std::chrono::seconds(70));
    EXPECT_EQ(stored.size(), 3);
    EXPECT_EQ(recordings.size(), 1);
}

TEST_F(RecordingFlowTest, HandsARecordingOnWhenNobodyWritesInItsFolderAnyMore) {
    slowDisk.emplace();
    start();
    AsyncScope quitting;
    quitting.start(flow.stopSession(CaptureStopReason::applicationTermination));
    runPendingEvents();
    EXPECT_THAT(recordings, testing::IsEmpty());
    EXPECT_TRUE(quitting.isBusy());
    slowDisk->resolve();
    runPendingEvents();
    EXPECT_EQ(recordings.size(), 1);
    EXPECT_FALSE(quitting.isBusy());
}

}  // namespace

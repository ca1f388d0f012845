#include "Support/ScreenReaderUser.h"
#include "Support/TestApplication.h"
#include "UI/Shell/SpokenNews.h"

#include <QGuiApplication>

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(SpokenNews, TellsWhatHappensWhileTheUserIsElsewhere) {
    const ScreenReaderUser user;
    const TemporaryFolder home;
    TestApplication app(home);
    const SpokenNews news(*app.model);
    Activity& activity = *app.model->activity();

    app.model->notices()->post(u"Not Saved"_s, u"The disk is full."_s);
    EXPECT_THAT(user.hears(), ElementsAre(u"Not Saved: The disk is full."_s));
    activity.set(&Activity::State::recording, RecordingPhase::countingDown);
    EXPECT_THAT(user.hears(), ElementsAre(u"End it in Pemble’s window."_s));
    activity.set(&Activity::State::recording, RecordingPhase::recording);
    app.model->notices()->post(u"Capture Stopped"_s, u"The disk is full."_s);
    activity.set(&Activity::State::recording, RecordingPhase::finishing);
    EXPECT_THAT(user.hears(), IsEmpty());  // the recording would hear it
    activity.set(&Activity::State::recording, RecordingPhase::idle);
    EXPECT_THAT(user.hears(), ElementsAre(u"Capture Stopped: The disk is full."_s, u"Recording ended."_s));

    const auto hearsAfterNaming = [&](const CaptureSessionResult& recording) {
        app.model->naming()->handleCompletedCapture(recording);
        app.model->naming()->setNewTaskNameDraft(u"Report"_s);
        app.model->naming()->confirmNewTaskName();
        app.waitForRest();
        return user.hearsSoon();
    };
    EXPECT_THAT(hearsAfterNaming(app.demonstrated()), ElementsAre(u"The work bundle “Report” is ready."_s));
    EXPECT_THAT(hearsAfterNaming(app.recorded()),
                ElementsAre(u"The work bundle “Report” is there, but incomplete: Your narration is not there in "
                            "writing. Write down the task and its steps."_s));
}

TEST(SpokenNews, TellsWhyARecordingHasEndedByItself) {
    const ScreenReaderUser user;
    const TemporaryFolder home;
    const TestApplication app(home);
    const SpokenNews news(*app.model);
    CaptureSessionResult recording = app.recorded();
    recording.stopReason = CaptureStopReason::durationLimit;
    app.model->activity()->set(&Activity::State::recording, RecordingPhase::recording);
    app.model->naming()->handleCompletedCapture(recording);
    EXPECT_THAT(user.hears(), ElementsAre(u"The recording has reached its time limit and ended."_s));
    app.model->naming()->abandon();
    app.waitForRest();
    EXPECT_THAT(user.hears(), ElementsAre(u"The recording was discarded."_s));
}

TEST(SpokenNews, TellsThatARecordingWaitsForTheUser) {
    const ScreenReaderUser user;
    const TemporaryFolder home;
    TestApplication app(home);
    const SpokenNews news(*app.model);
    const auto nameIt = [&] {
        app.model->naming()->handleCompletedCapture(app.narrated());
        app.model->naming()->setNewTaskNameDraft(u"Report"_s);
        app.model->naming()->confirmNewTaskName();
    };

    app.speech.failure = u"The sound can't be read."_s;
    nameIt();
    app.waitForRest();
    ASSERT_EQ(app.model->jobs()->all().at(0).phase, BackgroundWorkJob::Phase::paused);
    EXPECT_THAT(user.hears(), ElementsAre(u"“Report” is not ready yet: The sound can't be read."_s));

    BackgroundWorkJob job = app.model->jobs()->all().at(0);
    job.phase = BackgroundWorkJob::Phase::organizing;
    app.model->jobs()->saveBackgroundJob(job);
    job.waitForKeyring(u"Open the keyring."_s);
    app.model->jobs()->saveBackgroundJob(job);
    EXPECT_THAT(user.hears(), ElementsAre(u"“Report” is not ready yet: Open the keyring."_s));
}

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    ScreenReaderUser::arrives();
    const QGuiApplication application(argc, argv);
    return endBackgroundWork(RUN_ALL_TESTS());
}

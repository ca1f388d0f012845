#include "Support/TestApplication.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

struct UnfinishedRecordingsTest : testing::Test {
    const TemporaryFolder home;
    TestApplication app{home};
};

TEST_F(UnfinishedRecordingsTest, BecomesATaskAlsoWithoutAPictureThatGotLost) {
    CaptureSessionResult recording = app.recorded();
    recording.completeness = SessionCompleteness::partial;
    runAsync(app.model->unfinishedRecordings()->save(recording, u"Weekly"_s));
    Files::remove(recording.assets[0].sourcePath);
    runAsync(app.model->unfinishedRecordings()->finalizeCaptureResult(recording, u"Weekly"_s, {}));
    app.waitForRest();
    EXPECT_EQ(app.model->tasks().records().size(), 1)
        << app.model->jobs()->all().at(0).errorMessage.value_or(QString()).toStdString();
}

TEST_F(UnfinishedRecordingsTest, AreNotQueuedAgainWhileSomebodyWorksOnThem) {
    Promise<> isHeard;
    app.speech.meanwhile = [&] { return isHeard.future(); };
    const CaptureSessionResult recording = app.narrated();
    const auto finalize = [&] {
        runAsync(app.model->unfinishedRecordings()->finalizeCaptureResult(recording, u"Weekly"_s, {}));
    };
    const auto phase = [&] { return app.model->jobs()->get(recording.descriptor.id).phase; };
    finalize();
    waitUntil([&] { return phase() == BackgroundWorkJob::Phase::transcribing; });
    finalize();
    EXPECT_EQ(phase(), BackgroundWorkJob::Phase::transcribing);
    isHeard.resolve();
    app.waitForRest();
    EXPECT_EQ(app.model->tasks().records().size(), 1);
}

TEST_F(UnfinishedRecordingsTest, StayAsLongAsTheirJobsCannotBeRead) {
    const QString jobs = u"Orvel Rududizir/Captures/.background-jobs"_s;
    home.makeLink(jobs, home.path(jobs));
    const QString kept = app.folders.packagingRecovery() + u'/' + uuidText(QUuid::createUuid());
    QDir().mkpath(kept);
    app.restart();
    EXPECT_EQ(app.model->notices()->title(), u"Background Jobs Cannot Be Read; Materials Preserved");
    const Date later = SystemClock().now() + std::chrono::days(30);
    runAsync(app.model->unfinishedRecordings()->removeExpired(later));
    EXPECT_TRUE(Files::exists(kept));
}

}  // namespace

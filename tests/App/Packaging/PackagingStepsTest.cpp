#include "App/Packaging/PackagingSteps.h"
#include "Capture/Screen/ScreenCapturePolicy.h"
#include "Core/Files/FileStatus.h"
#include "Core/Uuid.h"
#include "Support/Demonstration.h"
#include "Support/FailureText.h"
#include "Support/RunAsync.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;

namespace {

/// Every time limit is over as soon as it begins.
class ImpatientClock final : public Clock {
  public:
    Date now() const override { return {}; }
    std::chrono::nanoseconds monotonic() const override { return {}; }
    std::chrono::nanoseconds sinceBoot() const override { return {}; }
    Async<> sleep(std::chrono::nanoseconds) override { co_return; }
};

class PackagingStepsTest : public testing::Test {
  protected:
    PackagingStepsTest() {
        Demonstration recording(folder, u"Newsletter"_s, u"en_GB"_s);
        recording.say(u"Copy the title of each article."_s);
        request = recording.finish();
        const QString id = uuidText(request.session.id);
        evidence = folder.makeFolder("Captures") + u'/' + id;
        preserved = folder.path(u"Packaging Recovery/"_s + id + u"/raw-evidence"_s);
        QFile::rename(folder.path("session"), evidence);
        for (BundleAssetSource& asset : request.assets) asset.sourcePath = evidence + u'/' + asset.relativePath;
        cleanup = std::make_shared<PackagingArtifactCleanup>(
            PackagingArtifactCleanup::Folders{.captures = folder.path("Captures"),
                                              .taskLibrary = folder.path("Task Library"),
                                              .packagingRecovery = folder.path("Packaging Recovery")},
            request.session.id);
    }

    Async<VantleBundleResult> build(Clock& clock) const {
        return PackagingSteps::build(clock, temporary, request, cleanup);
    }

    /// Waits for a build that goes on though nobody awaits it.
    void expectNoZIPAfterTheBuild() const {
        waitUntil([this] { return cleanup.use_count() == 1; });
        EXPECT_TRUE(QDir(temporary + u"/Brivanta-Output"_s).isEmpty());
    }

    const TemporaryFolder folder;
    const QString temporary = folder.makeFolder("temporary");
    VantleBundleBuildRequest request;
    QString evidence;
    QString preserved;
    std::shared_ptr<PackagingArtifactCleanup> cleanup;
    SystemClock clock;
};

}  // namespace

TEST_F(PackagingStepsTest, ABuiltBundleCanBeShownAtOnce) {
    const VantleBundleResult bundle = runAsync(build(clock));
    const auto inspect = [&](const QUuid& id) {
        return runAsync(PackagingSteps::inspectSavedBundle(temporary, bundle.zipPath, id));
    };
    EXPECT_EQ(inspect(bundle.bundleID)->inspection().manifest.bundleID, bundle.bundleID);
    EXPECT_THAT(failureTextOf([&] { inspect(QUuid::createUuid()); }).toStdString(),
                testing::HasSubstr("The saved bundle identity changed."));
    EXPECT_TRUE(Files::exists(evidence));
}

TEST_F(PackagingStepsTest, RecordingAndBundleTellTheSameLimitOfPictures) {
    request.capturePolicy = ScreenCapturePolicy().bundlePolicy();
    const VantleBundleResult built = runAsync(build(clock));
    const auto bundle = runAsync(PackagingSteps::inspectSavedBundle(temporary, built.zipPath, built.bundleID));
    const BundleManifest& manifest = bundle->inspection().manifest;
    EXPECT_EQ(manifest.capturePolicy->parameters.at(u"agentVisualWorkingSetTargetBytes"_s),
              JSONValue(*manifest.sizePolicy.agentVisualTargetBytes));
}

TEST_F(PackagingStepsTest, AFailedBuildTellsWhereTheRecordingIs) {
    request.assets[0].relativePath = u"../outside.png"_s;
    const QString failure = failureTextOf([&] { runAsync(build(clock)); });
    EXPECT_THAT(failure.toStdString(), testing::HasSubstr("../outside.png"));
    EXPECT_TRUE(failure.endsWith(u"\nRecoverable material remains at: "_s + preserved + u'.')) << failure.toStdString();
    EXPECT_TRUE(Files::exists(preserved));
}

TEST_F(PackagingStepsTest, ABuildThatTakesTooLongIsGivenUp) {
    ImpatientClock impatient;
    const QString failure = failureTextOf([&] { runAsync(build(impatient)); });
    EXPECT_THAT(failure.toStdString(), testing::HasSubstr("180.0-second"));
    EXPECT_TRUE(failure.endsWith(preserved + u'.')) << failure.toStdString();
    expectNoZIPAfterTheBuild();
}

TEST_F(PackagingStepsTest, QuittingDuringABuildLeavesTheRecordingInItsPlace) {
    {
        AsyncScope application;
        application.start([this]() -> Async<> { co_await build(clock); });
        runPendingEvents();
    }
    expectNoZIPAfterTheBuild();
    EXPECT_TRUE(Files::exists(evidence));
    EXPECT_FALSE(Files::exists(preserved));
}

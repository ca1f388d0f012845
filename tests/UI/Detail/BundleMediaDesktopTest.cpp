#include "Support/Programs.h"
#include "Support/Speaker.h"
#include "Support/TestApplication.h"
#include "UI/Media/TaskBundleSupplementAudioController.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;

/// Qt's player loses some memory of this library for each recording.
extern "C" const char* __lsan_default_suppressions() { return "leak:libavutil.so"; }

TEST(TaskBundleSupplementAudioController, PlaysPausesAndStartsAgain) {
    const Speaker speaker(QStringLiteral("Done."));
    TaskBundleSupplementAudioController controller;
    controller.setProperty("source", QVariant::fromValue(MediaSource::file(speaker.path())));
    controller.togglePlayback();
    controller.stop();  // before the file is there: it must stay silent
    controller.togglePlayback();
    waitUntil([&] { return controller.isPlaying(); });
    EXPECT_GT(controller.property("durationMilliseconds").toInt(), 100);
    controller.togglePlayback();
    EXPECT_FALSE(controller.isPlaying());
    controller.togglePlayback();
    EXPECT_TRUE(controller.isPlaying());
    waitUntil([&] { return !controller.isPlaying(); });
    const auto holdsSoundDevice = [] {
        QProcess sound;
        sound.start(QStringLiteral("pactl"),
                    {QStringLiteral("list"), QStringLiteral("short"), QStringLiteral("sink-inputs")});
        sound.waitForFinished();
        return !sound.readAll().isEmpty();
    };
    waitUntil([&] { return !holdsSoundDevice(); });

    // Whoever listens again does so after a while.
    QElapsedTimer time;
    time.start();
    waitUntil([&] { return time.elapsed() > 1000; });
    time.start();
    controller.togglePlayback();
    EXPECT_TRUE(controller.isPlaying());
    waitUntil([&] { return !controller.isPlaying(); });
    EXPECT_GT(2 * time.elapsed(), controller.property("durationMilliseconds").toInt()) << "it was heard again";
}

TEST(TaskBundleSupplementAudioController, TellsWhatItCanNotPlay) {
    const TemporaryFolder folder;
    TaskBundleSupplementAudioController controller;
    const QString playList = folder.write("list.m4a", "#EXTM3U\n#EXTINF:1,\nfile:///etc/passwd\n");
    controller.setProperty("source", QVariant::fromValue(MediaSource::file(playList)));
    controller.prepare();
    waitUntil([&] { return !controller.property("isLoading").toBool(); });
    EXPECT_FALSE(controller.property("errorMessage").toString().isEmpty());
}

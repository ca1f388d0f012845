#include "Capture/Audio/AudioCaptureCollector.h"
#include "Platform/Media/SealAudioFile.h"
#include "Support/CaptureContext.h"
#include "Support/Speaker.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <iostream>

using namespace std::chrono_literals;

TEST(Narration, IsCompleteAndInTime) {
    const Speaker speaker;
    const TemporaryFolder folder;
    SystemClock clock;
    const CaptureSessionContext context = beginningNow(folder.path(), clock);
    std::vector<std::pair<qint64, float>> levels;
    AudioCaptureCollector collector(
        clock, [&](float level) { levels.emplace_back(context.clock->offsetMilliseconds(), level); },
        [](const CaptureFailure& failure) { ADD_FAILURE() << failure.message.toStdString(); }, {});
    runAsync(collector.start(context));
    speaker.speak();
    waitUntil([&] { return levels.back().second == 0; });
    runAsync(collector.stop());

    const PcmBuffer recording = playedSound(*collector.outputPath());
    EXPECT_GT(findSound(speaker.speech(), recording).likeness, 0.95);

    const auto seen = std::ranges::find_if(levels, [](const auto& level) { return level.second > 0.3; })->first;
    const std::vector<double> loudness = envelope(recording);
    const auto heard = 10 * (std::ranges::find_if(loudness, [](double loud) { return loud > 0.5; }) - loudness.begin());
    const qint64 start = context.recorder->snapshot().front().offsetMs;
    EXPECT_NEAR(start + heard, seen, 300) << "the meter and the file agree on when the voice began";
}

/// Not a test: the program that the next one kills.
TEST(Narration, DISABLED_IsRecorded) {
    SystemClock clock;
    AudioCaptureCollector collector(clock, [](float) {}, {}, {});
    runAsync(collector.start(beginningNow(qEnvironmentVariable("RECORDING"), clock)));
    std::cout << "started" << std::endl;
    QCoreApplication::exec();
}

TEST(Narration, SurvivesItsProgram) {
    const Speaker speaker;
    const TemporaryFolder folder;
    qputenv("RECORDING", folder.path().toUtf8());
    QProcess program;
    program.start(QCoreApplication::applicationFilePath(),
                  {QStringLiteral("--gtest_also_run_disabled_tests"), QStringLiteral("--gtest_filter=*IsRecorded")});
    waitUntil([&] { return program.readAllStandardOutput().contains("started"); });
    speaker.speak();
    program.kill();
    program.waitForFinished();

    const QString path = folder.path("assets/audio/original.m4a");
    sealAudioFile(path);
    PcmBuffer speech = speaker.speech();
    ASSERT_GT(speech.duration(), 4s);
    speech.samples.resize(speech.samples.size() - std::size_t(2 * speech.sampleRate));
    EXPECT_GT(findSound(speech, playedSound(path)).likeness, 0.95);
}

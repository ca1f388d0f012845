#include "Capture/Audio/AudioCaptureCollector.h"
#include "Platform/Media/SealAudioFile.h"
#include "Support/CaptureContext.h"
#include "Support/Speaker.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <iostream>

using namespace std::chrono_literals;

namespace {

/// What the meter shows, and when.
using Levels = std::vector<std::pair<qint64, float>>;

/// Whether somebody has spoken and then was silent for a second, which is longer than any pause of theirs.
bool isOver(const Levels& levels) {
    const auto isLoud = [](const auto& level) { return level.second > 0; };
    const auto silence = std::ranges::find_if(levels.rbegin(), levels.rend(), isLoud) - levels.rbegin();
    return silence > 24 && silence < std::ssize(levels);
}

}  // namespace

TEST(Narration, IsCompleteAndInTime) {
    const Speaker speaker;
    const TemporaryFolder folder;
    SystemClock clock;
    const CaptureSessionContext context = beginningNow(folder.path(), clock);
    Levels levels;
    AudioCaptureCollector collector(
        clock, [&](float level) { levels.emplace_back(context.clock->offsetMilliseconds(), level); },
        [](const CaptureFailure& failure) { ADD_FAILURE() << failure.message.toStdString(); }, {});
    runAsync(collector.start(context));
    const qint64 beforeMs = context.clock->offsetMilliseconds();
    speaker.speak();
    waitUntil([&] { return isOver(levels); });
    runAsync(collector.stop());

    const PcmBuffer recording = playedSound(*collector.outputPath());
    EXPECT_GT(findSound(speaker.speech(), recording).likeness, 0.95);

    const auto seen = std::ranges::find_if(levels, [](const auto& level) { return level.second > 0.3; })->first;
    const std::vector<double> loudness = envelope(recording);
    const auto heard =
        10 * (std::ranges::find_if(loudness, [](double loud) { return loud > 0.02; }) - loudness.begin());
    const qint64 start = context.recorder->snapshot().front().offsetMs;
    EXPECT_GE(start + heard, beforeMs) << "nobody had spoken yet";
    EXPECT_LE(start + heard, seen + 1000) << "the meter had shown it long before";
}

/// Not a test: the program that the next one kills.
TEST(Narration, DISABLED_IsRecorded) {
    SystemClock clock;
    Levels levels;
    const auto tellEnd = [&](float level) {
        levels.emplace_back(0, level);
        if (isOver(levels)) std::cout << "heard" << std::flush;
    };
    AudioCaptureCollector collector(clock, tellEnd, {}, {});
    runAsync(collector.start(beginningNow(qEnvironmentVariable("RECORDING"), clock)));
    std::cout << "started" << std::flush;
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
    waitUntil([&] { return program.readAllStandardOutput().contains("heard"); });
    program.kill();
    program.waitForFinished();

    const QString path = folder.path("assets/audio/original.m4a");
    sealAudioFile(path);
    PcmBuffer speech = speaker.speech();
    ASSERT_GT(speech.duration(), 4s);
    speech.samples.resize(speech.samples.size() - std::size_t(speech.sampleRate));
    EXPECT_GT(findSound(speech, playedSound(path)).likeness, 0.95);
}

#include "Capture/Audio/AudioCaptureCollector.h"
#include "Core/Async/NextSignal.h"
#include "Platform/Media/SealAudioFile.h"
#include "Support/CaptureContext.h"
#include "Support/RunAsync.h"
#include "Support/Sound.h"
#include "Support/TemporaryFolder.h"

#include <QProcess>

#include <gtest/gtest.h>
#include <iostream>

using namespace std::chrono_literals;

namespace {

/// Has a voice speak into the microphone.
class Speaker {
  public:
    Speaker() {
        QProcess::execute(
            QStringLiteral("flite"),
            {QStringLiteral("-t"),
             QStringLiteral("Open the list of expenses, add the taxi receipt of last Monday, and send it."),
             QStringLiteral("-o"), path_});
    }

    PcmBuffer speech() const { return playedSound(path_); }
    void speak() const { runAsync(play()); }

  private:
    Async<> play() const {
        QProcess player;
        Async<> finished = nextSignal(player, &QProcess::finished);
        player.start(QStringLiteral("paplay"), {path_});
        co_await std::move(finished);
    }

    const TemporaryFolder folder_;
    const QString path_ = folder_.path("speech.wav");
};

}  // namespace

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

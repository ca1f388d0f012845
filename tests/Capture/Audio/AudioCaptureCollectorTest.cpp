#include "Capture/Audio/AudioCaptureCollector.h"
#include "Capture/Audio/NormalizedLevel.h"
#include "Capture/Audio/SoundGaps.h"
#include "Core/Files/FileError.h"
#include "Core/Files/FileStatus.h"
#include "Core/Models/Session/KnownGaps.h"
#include "Platform/SessionLock.h"
#include "Support/CaptureContext.h"
#include "Support/FullDisk.h"
#include "Support/RunAsync.h"
#include "Support/Sound.h"
#include "Support/TemporaryFolder.h"

#include <condition_variable>
#include <gmock/gmock.h>
#include <thread>

using namespace std::chrono_literals;
using testing::ElementsAre;

namespace {

/// What a fake microphone hears. For any thread.
class Speech {
  public:
    void say(PcmBuffer sound) {
        const std::scoped_lock lock(lock_);
        pieces_.push_back(std::move(sound));
        change_.notify_all();
    }
    void unplug() { say({}); }

    PcmBuffer hear(const std::stop_token& stop) {
        std::unique_lock lock(lock_);
        if (!change_.wait(lock, stop, [this] { return !pieces_.empty(); })) throw CancelledError();
        PcmBuffer sound = std::move(pieces_.front());
        pieces_.pop_front();
        if (sound.sampleRate == 0) throw MicrophoneError(QStringLiteral("It was unplugged."), 12);
        return sound;
    }

    std::atomic<bool> loudspeakersPlay = false;

  private:
    std::mutex lock_;
    std::condition_variable_any change_;
    std::deque<PcmBuffer> pieces_;
};

class FakeMicrophone final : public Microphone {
  public:
    explicit FakeMicrophone(Speech& speech) : speech_(speech) {}
    PcmBuffer read(const std::stop_token& stop) override { return speech_.hear(stop); }
    bool hasHeardLoudspeakers() override { return speech_.loudspeakersPlay; }

  private:
    Speech& speech_;
};

PcmBuffer tone(std::chrono::milliseconds duration, float loudness = 0.5f) {
    PcmBuffer sound{.sampleRate = 8000, .channelCount = 1};
    for (int i = 0; i < duration.count() * 8; ++i)
        sound.samples.push_back(loudness * std::sin(float(i % 8000) * 0.35f));
    return sound;
}

PcmBuffer stereoSilence(std::chrono::milliseconds duration) {
    return {.sampleRate = 8000,
            .channelCount = 2,
            .samples = std::vector<float>(2 * 8 * static_cast<std::size_t>(duration.count()))};
}

}  // namespace

class AudioCaptureCollectorTest : public testing::Test {
  protected:
    void start() { runAsync(collector.start(context)); }
    void stop() { runAsync(collector.stop()); }
    /// Starts with the first piece, and returns when it is taken.
    void hear(PcmBuffer sound) {
        const std::size_t count = levels.size() + 1;
        speech.say(std::move(sound));
        if (count == 1) start();
        waitUntil([&] { return levels.size() == count; });
    }
    PcmBuffer recorded() const { return playedSound(folder.path("assets/audio/original.m4a")); }

    const TemporaryFolder folder;
    SystemClock clock;
    const CaptureSessionContext context = beginningAt(clock.monotonic() - 1min, folder.path(), clock);
    Speech speech;
    OpenMicrophone open = [this](const std::stop_token&) { return std::make_unique<FakeMicrophone>(speech); };

    std::vector<float> levels;
    std::vector<CaptureFailure> failures;
    std::vector<CaptureFailure> streamIssues;
    AudioCaptureCollector collector{clock, [this](float level) { levels.push_back(level); },
                                    [this](const CaptureFailure& failure) { failures.push_back(failure); },
                                    [this](const CaptureFailure& issue) { streamIssues.push_back(issue); },
                                    [this](const std::stop_token& stop) { return open(stop); }};
};

TEST_F(AudioCaptureCollectorTest, RecordsTheNarration) {
    folder.write("assets/audio/original.m4a", "of an earlier attempt");
    speech.say(tone(1s));
    start();
    const qint64 startedMs = context.clock->offsetMilliseconds();
    speech.say(tone(1s, 0.1f));
    waitUntil([&] { return levels.size() == 2; });
    stop();
    stop();

    EXPECT_NEAR(levels[0], 0.85, 0.01);
    EXPECT_NEAR(levels[1], 0.62, 0.01);
    EXPECT_THAT(std::vector(levels.begin() + 2, levels.end()), ElementsAre(0, 0)) << "one for each stop";
    EXPECT_EQ(recorded().samples.size() / 8000, 2u);
    EXPECT_TRUE(failures.empty());

    const auto events = context.recorder->snapshot();
    ASSERT_EQ(events.size(), 2u);
    EXPECT_EQ(events[0].type, QStringLiteral("audio.recording.started"));
    EXPECT_EQ(events[0].source, CaptureChannel::microphone);
    EXPECT_LE(events[0].offsetMs, startedMs - 1000) << "when the first second had not been spoken yet";
    const JSONValue::Object payload{{QStringLiteral("relativePath"), QStringLiteral("assets/audio/original.m4a")}};
    EXPECT_EQ(events[0].payload, payload);
    EXPECT_EQ(events[1].type, QStringLiteral("audio.recording.stopped"));

    const auto asset = collector.capturedAsset();
    ASSERT_TRUE(asset);
    EXPECT_EQ(asset->sourcePath, folder.path("assets/audio/original.m4a"));
    EXPECT_EQ(collector.outputPath(), asset->sourcePath);
}

TEST_F(AudioCaptureCollectorTest, KeepsANarrationWhoseDiskIsAwayForAWhile) {
    hear(tone(1s));
    ASSERT_TRUE(QDir().rename(folder.path("assets"), folder.path("away")));
    hear(tone(1s));
    stop();
    const auto asset = collector.capturedAsset();
    ASSERT_TRUE(asset);
    ASSERT_TRUE(QDir().rename(folder.path("away"), folder.path("assets")));
    EXPECT_EQ(playedSound(asset->sourcePath).samples.size() / 8000, 2u);
}

TEST_F(AudioCaptureCollectorTest, WritesNothingAfterTheSeal) {
    speech.say(tone(1s));
    start();
    speech.say(tone(1s));
    waitUntil([&] { return levels.size() == 2; });
    levels.clear();
    const auto byteSize = [&] { return Files::identity(*collector.outputPath())->byteSize; };
    const qint64 before = byteSize();
    speech.say(tone(3s));
    while (byteSize() == before) std::this_thread::yield();
    collector.seal();
    speech.say(tone(3s));
    stop();
    EXPECT_EQ(recorded().samples.size() / 8000, 5u);
    EXPECT_THAT(levels, ElementsAre(0)) << "a level that was still on its way is dropped";
}

TEST_F(AudioCaptureCollectorTest, NeverWritesMoreThanCanBeTranscribed) {
    speech.say(stereoSilence(1min));
    start();
    for (int minute = 1; minute < 31; ++minute) speech.say(stereoSilence(1min));
    waitUntil([&] { return levels.size() == 31; });
    stop();
    const std::chrono::microseconds length(LibAv::openSound(*collector.outputPath())->duration);
    EXPECT_LT(length, 30min);
    EXPECT_GT(length, 30min - 1s);
}

TEST_F(AudioCaptureCollectorTest, StaysInTimeWhenSoundIsLost) {
    hear(stereoSilence(100ms));
    std::this_thread::sleep_for(1100ms);
    hear(stereoSilence(100ms));
    std::this_thread::sleep_for(500ms);
    hear(stereoSilence(100ms));
    stop();
    EXPECT_GT(recorded().duration(), 1600ms);
}

TEST_F(AudioCaptureCollectorTest, NotesWhenOtherProgramsPlaySound) {
    const auto hearFor = [&](std::chrono::milliseconds duration, bool loudspeakersPlay) {
        speech.loudspeakersPlay = loudspeakersPlay;
        hear(tone(duration));
    };
    hearFor(1s, false);
    hearFor(900ms, true);  // a signal
    hearFor(61s, false);
    hearFor(900ms, true);  // speech with a pause
    hearFor(1500ms, false);
    hearFor(900ms, true);
    hearFor(2100ms, false);
    hearFor(61s, false);
    hearFor(300ms, true);
    stop();
    std::vector<SessionEvent> notes = context.recorder->snapshot();
    std::erase_if(notes, [](const SessionEvent& event) { return !event.type.startsWith(u"audio.loudspeakers"); });
    ASSERT_EQ(notes.size(), 4u);
    EXPECT_EQ(notes[3].durationMs, 800) << "it sounded when the recording ended";
    EXPECT_EQ(notes[0].type, u"audio.loudspeakers.signal");
    EXPECT_EQ(notes[0].durationMs, 1400);
    EXPECT_EQ(notes[1].type, u"audio.loudspeakers.started");
    EXPECT_EQ(notes[2].type, u"audio.loudspeakers.stopped");
    EXPECT_NEAR(notes[2].offsetMs - notes[1].offsetMs, 3800, 1);
}

TEST_F(AudioCaptureCollectorTest, NotesWhenTheMicrophoneDeliveredNothing) {
    hear(tone(1s, 0));
    hear(tone(1s, 0));
    stop();
    const auto events = context.recorder->snapshot();
    EXPECT_EQ(std::ranges::count(events, KnownGaps::noSound, &SessionEvent::type), 1);
}

TEST_F(AudioCaptureCollectorTest, ReportsAFullDiskOnceAndGoesOn) {
    speech.say(tone(100ms));
    start();
    withFilesLimitedTo(1000, [&] {
        for (int i = 0; i < 5; ++i) speech.say(tone(1s));
        waitUntil([&] { return levels.size() == 6; });
    });
    speech.say(tone(1s));
    waitUntil([&] { return levels.size() == 7; });
    stop();
    ASSERT_EQ(failures.size(), 1u);
    EXPECT_EQ(failures[0].channel, CaptureChannel::microphone);
    EXPECT_TRUE(failures[0].message.startsWith(u"The rest of the sound could not be saved"))
        << "its file has a technical name";
    EXPECT_EQ(recorded().samples.size() / 8000, 6u) << "there is room again, so nothing is lost";
}

TEST_F(AudioCaptureCollectorTest, ReportsALostMicrophone) {
    speech.say(tone(1s));
    start();
    speech.unplug();
    waitUntil([&] { return !failures.empty(); });
    EXPECT_THAT(failures, ElementsAre(CaptureFailure{CaptureChannel::microphone, QStringLiteral("It was unplugged.")}));
    stop();
    EXPECT_EQ(recorded().samples.size() / 8000, 1u);
}

TEST_F(AudioCaptureCollectorTest, SaysWhyItCannotStart) {
    const auto failureOfStart = [&] {
        try {
            start();
        } catch (const AudioCaptureStartError& error) {
            return error.message();
        }
        return QString();
    };
    const auto stream = collector.makePCMStream();
    speech.unplug();
    const QString whatToDo = failureOfStart();
    EXPECT_TRUE(whatToDo.endsWith(QStringLiteral("check that microphone access is allowed.")));
    EXPECT_FALSE(runAsync(stream->next())) << "the engine that listens must not wait for ever";

    open = [](const std::stop_token&) { return nullptr; };
    EXPECT_EQ(failureOfStart(), whatToDo);

    open = [this](const std::stop_token&) {
        QDir(folder.path("assets")).removeRecursively();
        return std::make_unique<FakeMicrophone>(speech);
    };
    speech.say(tone(1s));
    EXPECT_THROW(start(), FileError) << "the microphone is not at fault";
    EXPECT_FALSE(collector.capturedAsset());
    EXPECT_TRUE(failures.empty());
}

TEST_F(AudioCaptureCollectorTest, CanBeSealedWhileItStarts) {
    AsyncScope scope;
    Async<> start = scope.run(collector.start(context));
    scope.start([&]() -> Async<> {
        collector.seal();
        co_return;
    });
    EXPECT_THROW(runAsync(std::move(start)), CancelledError);
    stop();
    EXPECT_FALSE(collector.outputPath());
}

TEST_F(AudioCaptureCollectorTest, LetsAnEngineListenMeanwhile) {
    const auto stream = collector.makePCMStream();
    speech.say(tone(1s));
    start();
    speech.say(tone(2s));
    EXPECT_EQ(runAsync(stream->next())->samples, tone(1s).samples) << "a moment later, since the screen may be locked";
    speech.say(tone(3s));
    EXPECT_EQ(runAsync(stream->next())->samples, tone(2s).samples);
    waitUntil([&] { return levels.size() == 3; });
    collector.seal();
    EXPECT_EQ(runAsync(stream->next())->samples, tone(3s).samples) << "what it has not heard yet";
    EXPECT_FALSE(runAsync(stream->next()));
}

TEST_F(AudioCaptureCollectorTest, GoesOnWithoutAnEngineThatIsTooSlow) {
    const auto stream = collector.makePCMStream();
    speech.say(tone(100ms));
    start();
    for (int i = 1; i < 40; ++i) speech.say(tone(100ms));
    waitUntil([&] { return levels.size() == 40; });
    ASSERT_EQ(streamIssues.size(), 1u);
    EXPECT_EQ(streamIssues[0].channel, CaptureChannel::transcription);
    for (int i = 0; i < 24; ++i) EXPECT_TRUE(runAsync(stream->next()));
    EXPECT_FALSE(runAsync(stream->next()));
    stop();
    EXPECT_EQ(recorded().samples.size() / 800, 40u);
}

/// The last of these tests: the others would have their first sound in the locked time.
TEST_F(AudioCaptureCollectorTest, IsSilentWhileTheSessionIsLocked) {
    const auto stream = collector.makePCMStream();
    hear(tone(10s));
    SessionLock::note(true, clock.monotonic() + SessionLock::noticeDelay);
    hear(tone(10s));
    SessionLock::note(false, clock.monotonic() - SessionLock::fading);
    hear(tone(10s));
    stop();
    const PcmBuffer silence{.sampleRate = 8000, .channelCount = 1, .samples = std::vector<float>(80'000)};
    EXPECT_EQ(runAsync(stream->next())->samples, tone(10s).samples);
    EXPECT_EQ(runAsync(stream->next())->samples, silence.samples);
    EXPECT_EQ(runAsync(stream->next())->samples, tone(10s).samples);

    const PcmBuffer sound = recorded();
    const auto loudness = [&](int second) {
        return normalizedLevel(
            {8000, 1, {sound.samples.begin() + second * 8000, sound.samples.begin() + (second + 1) * 8000}});
    };
    EXPECT_GT(loudness(8), 0.8f);
    EXPECT_EQ(loudness(12), 0);
    EXPECT_EQ(loudness(18), 0);
    EXPECT_GT(loudness(22), 0.8f);
}

/// A second of sound is read each second. Then the program stands still, and the server drops what it has no room for.
TEST(SoundGaps, IsFoundOnceTheSoundComesAtItsPaceAgain) {
    struct Case {
        std::chrono::seconds stall, kept, missing;
    };
    for (const auto& [stall, kept, missing] : {Case{45s, 17s, 28s}, Case{45s, 45s, 0s}, Case{45s, 0s, 45s}}) {
        SCOPED_TRACE(kept.count());
        const SoundGaps::Moment beginning{1h};
        SoundGaps gaps(beginning);
        auto now = beginning;
        std::chrono::nanoseconds found{0};
        const auto read = [&](std::chrono::milliseconds duration, std::chrono::milliseconds each, auto pace) {
            for (auto left = duration; left > 0ms; left -= each) found += gaps.before(each, now += pace);
        };
        read(10s, 40ms, 41ms);  // the clocks differ a little
        EXPECT_EQ(found, 0ns);
        now += stall;
        read(kept, 40ms, 100us);
        EXPECT_EQ(found, 0ns) << "what was kept belongs where it is";
        read(10s, 40ms, 40ms);
        EXPECT_NEAR(found / 1.0s, missing.count(), 0.5);
        EXPECT_LT(now - gaps.end(), 1s);
    }
}

TEST(NormalizedLevel, FollowsTheLoudness) {
    const auto level = [](std::vector<float> samples, int channelCount = 1) {
        return normalizedLevel({.sampleRate = 48'000, .channelCount = channelCount, .samples = std::move(samples)});
    };
    EXPECT_EQ(level({}), 0);
    EXPECT_EQ(level({0, 0, 0}), 0);
    EXPECT_EQ(level({1, -1, 1, -1}), 1);
    EXPECT_NEAR(level({0.1f, -0.1f}), 0.667, 0.001);
    EXPECT_NEAR(level({0.1f, 1, -0.1f, 1}, 2), 0.667, 0.001) << "the first channel only";
}

#include "Capture/Audio/LivePcmStream.h"
#include "Capture/Transcription/OnDeviceTranscriptionEngine.h"
#include "Core/Models/Capture/CaptureSessionError.h"
#include "Core/Models/Runtime/RuntimeAssetError.h"
#include "Support/FakeClock.h"
#include "Support/Printing.h"
#include "Support/Speaker.h"

#include <csignal>
#include <gmock/gmock.h>

using namespace std::chrono_literals;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

class OnDeviceTranscriptionEngineTest : public testing::Test {
  protected:
    void begin() {
        runAsync(engine_.prepare(QStringLiteral("en_GB")));
        runAsync(engine_.start(microphone_));
        pause();
    }

    void say(const QString& text) {
        const PcmBuffer speech = Speaker(text).speech();
        const std::size_t length = speech.samples.size() / 8 + 1;
        for (std::size_t start = 0; start < speech.samples.size(); start += length) {
            const auto rest = std::span(speech.samples).subspan(start);
            const auto piece = rest.first(std::min(length, rest.size()));
            hear({speech.sampleRate, speech.channelCount, {piece.begin(), piece.end()}});
        }
    }
    void pause() { hear({.sampleRate = 48'000, .channelCount = 2, .samples = std::vector<float>(96'000)}); }
    void hear(PcmBuffer sound) { ASSERT_TRUE(microphone_->offer(std::move(sound))); }

    /// The real recogniser, which tells its process.
    QString recognizer() const {
        const QString path =
            folder_.write("recognizer", "#!/bin/sh\necho $$ > \"$0.pid\"\nexec '" HELPERS "/brivanta-sphinx' \"$@\"\n");
        QFile::setPermissions(path, QFile::ReadOwner | QFile::ExeOwner);
        return path;
    }
    pid_t recognizerProcess() const { return folder_.read("recognizer.pid").toInt(); }

    const TemporaryFolder folder_;
    FakeClock clock_;
    std::vector<QString> failures_;
    std::vector<TranscriptSegment> heard_;
    const std::shared_ptr<LivePcmStream> microphone_ = std::make_shared<LivePcmStream>();
    OnDeviceTranscriptionEngine engine_{
        clock_, [this](const CaptureFailure& failure) { failures_.push_back(failure.message); },
        [this](const TranscriptSegment& segment) { heard_.push_back(segment); }, recognizer()};
};

}  // namespace

TEST_F(OnDeviceTranscriptionEngineTest, UnderstandsEnglishWhileItIsSpoken) {
    begin();
    say(QStringLiteral("Open the list of expenses."));
    pause();
    waitUntil([this] { return !heard_.empty() && heard_.back().isFinal; });
    const TranscriptSegment first = heard_.back();
    EXPECT_FALSE(heard_.front().isFinal) << "the first words are there before the last ones";
    EXPECT_EQ(heard_.front().id, first.id);

    say(QStringLiteral("Write the number into the first field, and then close the window."));
    microphone_->finish();
    runAsync(engine_.stop());
    const std::vector<TranscriptSegment> segments = runAsync(engine_.segments());
    ASSERT_EQ(segments.size(), 2);
    EXPECT_EQ(segments[0], first);
    EXPECT_THAT(segments[0].text.toStdString(), AllOf(HasSubstr("open the"), HasSubstr("expenses")));
    EXPECT_THAT(segments[1].text.toStdString(), AllOf(HasSubstr("number into the first"), HasSubstr("window")));
    EXPECT_NEAR(double(segments[0].startMs), 1'200, 200);
    EXPECT_GT(segments[1].startMs, segments[0].endMs + 900);
    EXPECT_TRUE(segments[1].isFinal);
    EXPECT_THAT(failures_, IsEmpty());
    EXPECT_THAT(engine_.finalizationIssues(), IsEmpty());
}

TEST_F(OnDeviceTranscriptionEngineTest, KeepsTheWordsOfARecognizerThatDies) {
    begin();
    say(QStringLiteral("Open the list of expenses."));
    waitUntil([this] { return !heard_.empty(); });
    kill(recognizerProcess(), SIGKILL);
    pause();
    waitUntil([this] { return !failures_.empty(); });

    runAsync(engine_.stop());
    EXPECT_EQ(runAsync(engine_.segments()), std::vector{heard_.back()});
    EXPECT_THAT(failures_, ElementsAre(QStringLiteral("Speech recognition ended unexpectedly.")));
    EXPECT_EQ(engine_.finalizationIssues(), failures_);
}

TEST_F(OnDeviceTranscriptionEngineTest, StopsWithoutARecognizerThatHangs) {
    begin();
    say(QStringLiteral("Open the list of expenses."));
    waitUntil([this] { return !heard_.empty(); });
    kill(recognizerProcess(), SIGSTOP);
    microphone_->finish();

    bool hasStopped = false;
    AsyncScope user;
    user.start([&]() -> Async<> {
        co_await engine_.stop();
        hasStopped = true;
    });
    clock_.advance(1'999ms);
    EXPECT_FALSE(hasStopped);
    clock_.advance(1ms);
    EXPECT_TRUE(hasStopped);
    EXPECT_EQ(runAsync(engine_.segments()), std::vector{heard_.back()});
    EXPECT_THAT(engine_.finalizationIssues(),
                ElementsAre(QStringLiteral("The on-device speech analyzer did not finalize within 2000 ms.")));
    waitUntil([this] { return kill(recognizerProcess(), 0) != 0; });
}

TEST_F(OnDeviceTranscriptionEngineTest, NeedsARecognizerForTheLanguage) {
    EXPECT_THROW(runAsync(engine_.prepare(QStringLiteral("zh-Hans_CN"))), RuntimeAssetError);
    EXPECT_THROW(runAsync(engine_.start(microphone_)), CaptureSessionError);
}

#include "Capture/Transcription/BundledSpeechAssetError.h"
#include "Capture/Transcription/WhisperCppContext.h"
#include "Capture/Transcription/WhisperCppTranscriptionEngine.h"
#include "Platform/Media/AudioFileWriter.h"
#include "Platform/Media/SealAudioFile.h"
#include "Support/Printing.h"
#include "Support/RunAsync.h"
#include "Support/SpeechModels.h"

#include <gmock/gmock.h>

using testing::Each;
using testing::Field;

namespace {

/// A microphone that has recorded this.
class Recorded final : public PcmStream {
  public:
    explicit Recorded(std::vector<PcmBuffer> pieces) : pieces_(std::move(pieces)) {}
    Async<std::optional<PcmBuffer>> next() override {
        if (position_ == pieces_.size()) co_return std::nullopt;
        co_return pieces_[position_++];
    }

  private:
    std::vector<PcmBuffer> pieces_;
    std::size_t position_ = 0;
};

class WhisperCppTranscriptionEngineTest : public testing::Test {
  protected:
    FileTranscriptionRequest recording(double seconds) {
        const QString path = folder_.path("narration.m4a");
        AudioFileWriter file(path, 48'000, 1);
        file.write(noise(seconds, 48'000));
        file.finish();
        sealAudioFile(path);
        return {.sessionID = QUuid::createUuid(),
                .audioPath = path,
                .checkpointPath = folder_.path("checkpoint.json"),
                .localeIdentifier = QStringLiteral("en_US"),
                .audioStartOffsetMs = 500};
    }

    /// What stands in the transcript of a live recording.
    std::string listen(std::vector<PcmBuffer> pieces) {
        runAsync(engine_.start(std::make_shared<Recorded>(std::move(pieces))));
        runAsync(engine_.stop());
        QStringList texts;
        for (const auto& segment : runAsync(engine_.segments())) texts += segment.text;
        return texts.join(u" | ").toStdString();
    }

    const TemporaryFolder folder_;
    RuntimeAssetLocations locations_;
    BundledSpeechAssets assets_{locations_, folder_.path(), makeSpeechModel(folder_)};
    std::vector<QString> failures_;
    WhisperCppTranscriptionEngine engine_{
        assets_,
        [this](const CaptureFailure& failure) { failures_.push_back(failure.message); },
        {.maximumCapturedSampleCount = 5 * 16'000, .program = QStringLiteral(HELPERS "/brivanta-whisper")}};
};

}  // namespace

TEST_F(WhisperCppTranscriptionEngineTest, GoesOnWhereItWasCancelled) {
    const FileTranscriptionRequest request = recording(70);
    std::mutex mutex;
    std::vector<FileTranscriptionProgress> reports;
    const auto progress = [&](const FileTranscriptionProgress& report) {
        const std::scoped_lock lock(mutex);
        reports.push_back(report);
    };
    const auto hasBegunWindow = [&](qint64 number) {
        const std::scoped_lock lock(mutex);
        return !reports.empty() && reports.back().currentChunk == number;
    };
    {
        AsyncScope user;
        user.start([&]() -> Async<> { co_await engine_.transcribeFile(request, progress); });
        waitUntil([&] { return hasBegunWindow(2); });
    }
    reports.clear();

    const FileTranscriptionOutcome outcome = runAsync(engine_.transcribeFile(request, progress));
    EXPECT_EQ(reports.front(), (FileTranscriptionProgress{.completedChunks = 1, .totalChunks = 2, .currentChunk = 2}));
    EXPECT_EQ(outcome.gaps.size(), 0);
    EXPECT_EQ(outcome.segments.front().text, QStringLiteral("Hello brave world."));
    EXPECT_NEAR(double(outcome.segments.front().startMs), 550, 50) << "the file begins half a second into the session";
    EXPECT_GT(outcome.segments.back().startMs, 60'000) << "heard in the second window";
    EXPECT_THAT(outcome.segments, Each(Field(&TranscriptSegment::engine, engine_.engineIdentifier())));
    EXPECT_EQ(runAsync(engine_.segments()), outcome.segments);
}

TEST_F(WhisperCppTranscriptionEngineTest, NeedsItsModel) {
    const FileTranscriptionRequest request = recording(1);
    EXPECT_THROW(runAsync(engine_.start(nullptr)), WhisperCppError);
    folder_.write("model.bin", "damaged");
    EXPECT_THROW(runAsync(engine_.transcribeFile(request, {})), BundledSpeechAssetError);
}

TEST_F(WhisperCppTranscriptionEngineTest, TranscribesWhatTheMicrophoneHasHeard) {
    runAsync(engine_.prepare(QStringLiteral("en_US")));
    const PcmBuffer second{.sampleRate = 48'000, .channelCount = 1, .samples = noise(1, 48'000)};
    EXPECT_EQ(listen({second, second, second}), "Hello brave world. | This is a test.");
    EXPECT_EQ(engine_.finalizationIssues().size(), 0);

    listen(std::vector(8, second));
    EXPECT_THAT(engine_.finalizationIssues(),
                testing::ElementsAre(WhisperCppError(WhisperCppError::Kind::sampleLimitExceeded).message()));

    EXPECT_EQ(listen({}), "");
    EXPECT_THAT(engine_.finalizationIssues(),
                testing::ElementsAre(WhisperCppError(WhisperCppError::Kind::noPCMSamples).message()));
    EXPECT_EQ(failures_.size(), 0);
}

#include "Capture/Transcription/WhisperCppContext.h"
#include "Core/Models/Transcription/FileTranscription.h"
#include "Support/EventLoop.h"
#include "Support/Printing.h"
#include "Support/SpeechModels.h"

#include <gmock/gmock.h>
#include <thread>

using namespace std::chrono_literals;
using enum WhisperCppError::Kind;

namespace {

const QString program = QStringLiteral(HELPERS "/brivanta-whisper");
const QString anyLanguage = QStringLiteral("auto");

class WhisperCppContextTest : public testing::Test {
  protected:
    static void SetUpTestSuite() {
        folder_ = new TemporaryFolder;
        makeSpeechModel(*folder_, {QStringLiteral("0.00 caf%C3|%A9 now 2.00"), QStringLiteral("2.20 the|re 3.00")});
    }
    static void TearDownTestSuite() { delete folder_; }

    /// What is heard: "phrase: text" for each token.
    std::string hear(const std::vector<float>& samples) {
        QStringList texts;
        tokens_ = context_.transcribeTokens(samples, anyLanguage, 1min, {});
        for (const auto& token : tokens_) {
            texts += QStringLiteral("%1:").arg(token.segmentIndex) + QString::fromUtf8(token.utf8);
        }
        return texts.join(u" | ").toStdString();
    }

    std::optional<WhisperCppError::Kind> failure(std::chrono::nanoseconds timeLimit) {
        try {
            context_.transcribeTokens(noise(60), anyLanguage, timeLimit, {});
        } catch (const WhisperCppError& error) {
            return error.kind();
        }
        return std::nullopt;
    }

    static inline const TemporaryFolder* folder_ = nullptr;
    WhisperCppContext context_{program, folder_->path("model.bin"), {}};
    std::vector<FileTranscriptionToken> tokens_;
};

/// A context whose process runs this script once it has said that the model is loaded.
std::unique_ptr<WhisperCppContext> scriptedContext(const TemporaryFolder& folder, const QByteArray& script) {
    const QString path = folder.write("program", "#!/bin/sh\nprintf '\\0\\0\\0\\0'\n" + script);
    QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    return std::make_unique<WhisperCppContext>(path, QString(), std::stop_token());
}

}  // namespace

TEST_F(WhisperCppContextTest, HearsPhrasesAndWords) {
    EXPECT_THAT(context_.transcribe(noise(3), QStringLiteral("en"), 1min, {}),
                testing::ElementsAre(WhisperCppSegment{0, 2000, QStringLiteral("café now")},
                                     WhisperCppSegment{2200, 3000, QStringLiteral("there")}));
    EXPECT_EQ(hear(noise(3)), "0: café | 0: now | 1: the | 1:re");
    EXPECT_EQ(tokens_.front().startMs, 0);
    EXPECT_EQ(tokens_.back().endMs, 3000);
}

TEST_F(WhisperCppContextTest, LeavesOutDigitalSilence) {
    // The pause of ten seconds is heard as one from 1.0 to 1.4 s.
    std::vector<float> samples = noise(1);
    samples.resize(11 * 16'000);
    std::ranges::copy(noise(3), std::back_inserter(samples));
    EXPECT_EQ(hear(samples), "0: café | 1: now | 2: the | 2:re");
    EXPECT_EQ(tokens_.front().startMs, 0);
    EXPECT_NEAR(double(tokens_[2].startMs), 2200 + 9600, 100);
    EXPECT_EQ(hear(std::vector<float>(160'000)), "");
}

TEST_F(WhisperCppContextTest, EndsInTimeAndStaysUsable) {
    EXPECT_EQ(failure(0ns), inferenceTimedOut);
    EXPECT_EQ(failure(20ms), inferenceTimedOut);
    EXPECT_EQ(hear(noise(3)), "0: café | 0: now | 1: the | 1:re") << "not the answer that came too late";

    std::stop_source stop;
    const std::jthread user([&] {
        std::this_thread::sleep_for(20ms);
        stop.request_stop();
    });
    EXPECT_THROW(context_.transcribeTokens(noise(60), anyLanguage, 1min, stop.get_token()), CancelledError);
    EXPECT_NE(hear(noise(3)), "");
}

TEST_F(WhisperCppContextTest, RefusesWhatIsNoSound) {
    std::vector<float> samples = noise(1);
    samples[100] = std::numeric_limits<float>::quiet_NaN();
    EXPECT_THROW(hear(samples), FileTranscriptionError);
}

TEST_F(WhisperCppContextTest, SurvivesWhatEndsItsProcess) {
    const QString damaged = folder_->write("damaged", folder_->read("model.bin").first(2'000'000));
    EXPECT_THROW(WhisperCppContext(program, damaged, {}), WhisperCppError);
    EXPECT_THROW(WhisperCppContext(QStringLiteral("/missing"), {}, {}), WhisperCppError);

    const auto crashing = scriptedContext(*folder_, "kill -SEGV $$");
    try {
        crashing->transcribeTokens(noise(1), anyLanguage, 1min, {});
        FAIL();
    } catch (const WhisperCppError& error) {
        EXPECT_EQ(error.message(), QStringLiteral("Speech recognition ended unexpectedly."));
    }
}

TEST_F(WhisperCppContextTest, TakesOneRequestAtATime) {
    const QString received = folder_->path(QStringLiteral("received"));
    const auto hanging = scriptedContext(*folder_, "head -c 1 >'" + received.toUtf8() + "'\nexec sleep 1000");
    std::stop_source stop;
    const std::jthread other([&] {
        EXPECT_THROW(hanging->transcribeTokens(noise(1), anyLanguage, 1min, stop.get_token()), CancelledError);
    });
    waitUntil([&] { return QFileInfo(received).size() > 0; });
    try {
        hanging->transcribeTokens(noise(1), anyLanguage, 1min, {});
        ADD_FAILURE();
    } catch (const WhisperCppError& error) {
        EXPECT_EQ(error.kind(), inferenceAlreadyRunning);
    }
    stop.request_stop();
}

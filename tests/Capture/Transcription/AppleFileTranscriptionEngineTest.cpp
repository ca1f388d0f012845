#include "Capture/Transcription/AppleFileTranscriptionEngine.h"
#include "Support/Speaker.h"

#include <gtest/gtest.h>

namespace {

const QString program = QStringLiteral(HELPERS "/brivanta-sphinx");

}  // namespace

TEST(AppleFileTranscriptionEngine, UnderstandsEnglish) {
    const TemporaryFolder folder;
    const Speaker speaker(QStringLiteral("Open the list of expenses."));
    const auto engine = AppleFileTranscriptionEngine::available(QStringLiteral("en_GB"), program);
    ASSERT_TRUE(engine);
    const FileTranscriptionOutcome outcome =
        runAsync(engine->transcribeFile({.sessionID = QUuid::createUuid(),
                                         .audioPath = speaker.path(),
                                         .checkpointPath = folder.path("whisper.json"),
                                         .localeIdentifier = QStringLiteral("en_GB")},
                                        [](const FileTranscriptionProgress&) {}),
                 std::chrono::minutes(2));
    ASSERT_EQ(outcome.segments.size(), 1);
    const TranscriptSegment& segment = outcome.segments.front();
    EXPECT_EQ(segment.text, QStringLiteral("open the list of expenses"));
    EXPECT_LT(segment.startMs, 500);
    EXPECT_GT(*segment.confidence, 0.5);
    EXPECT_FALSE(folder.snapshot().contains(QStringLiteral("whisper.json"))) << "each engine has its own checkpoint";
}

TEST(AppleFileTranscriptionEngine, ExistsForEnglishOnly) {
    EXPECT_FALSE(AppleFileTranscriptionEngine::available(QStringLiteral("zh-Hans_CN"), program));
    EXPECT_FALSE(AppleFileTranscriptionEngine::available(QString(), program));
}

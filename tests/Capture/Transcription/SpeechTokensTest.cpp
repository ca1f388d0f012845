#include "Capture/Transcription/SpeechTokens.h"
#include "Support/Printing.h"

#include <gtest/gtest.h>

namespace {

constexpr std::size_t twoSeconds = 32'000;

/// "phrase: start-end text" for each token.
std::string tokensOf(const QList<RecognizedPhrase>& phrases) {
    QStringList texts;
    for (const FileTranscriptionToken& token : SpeechTokens::of(phrases, twoSeconds)) {
        texts += QStringLiteral("%1: %2-%3 ").arg(token.segmentIndex).arg(token.startMs).arg(token.endMs) +
                 QString::fromUtf8(token.utf8);
    }
    return texts.join(u" | ").toStdString();
}

QList<RecognizedPhrase> phrase(const QList<RecognizedPiece>& pieces) {
    return {{.startMs = 100, .endMs = 1500, .pieces = pieces}};
}

}  // namespace

TEST(SpeechTokens, AreWholeCharacters) {
    EXPECT_EQ(tokensOf(phrase({{100, 200, -1, "caf\xC3"}, {200, 300, -1, "\xA9"}, {300, 400, -1, " au"}})),
              "0: 100-300 café | 0: 300-400  au");
    EXPECT_EQ(tokensOf(phrase({{100, 200, -1, "\xE4"}, {200, 300, -1, "\xBD"}, {300, 400, -1, "\xA0"}})),
              "0: 100-400 你");
}

TEST(SpeechTokens, KeepWhatStandsBesideABrokenCharacter) {
    EXPECT_EQ(tokensOf(phrase({{100, 200, -1, "a"}, {200, 300, -1, "\xFF"}, {300, 400, -1, "b"}})),
              "0: 100-200 a | 0: 200-300 \uFFFD | 0: 300-400 b");
    EXPECT_EQ(tokensOf(phrase({{100, 200, -1, "a"}, {200, 300, -1, "\xE4\xBD"}})), "0: 100-200 a | 0: 200-300 \uFFFD");
}

TEST(SpeechTokens, LieWithinTheSound) {
    EXPECT_EQ(tokensOf(phrase({{-10, -10, -1, "a"}, {1900, 1800, -1, "b"}, {2500, 2600, -1, "c"}})),
              "0: 100-1500 a | 0: 1900-1900 b | 0: 2000-2000 c");
}

TEST(SpeechTokens, LeaveOutPhrasesWithoutText) {
    EXPECT_EQ(tokensOf(phrase({{0, 100, -1, " "}}) + phrase({{100, 200, 0.5, " b"}})), "1: 100-200  b");
    EXPECT_EQ(SpeechTokens::of(phrase({{0, 1, 0.5, "a"}}), twoSeconds).front().confidence, 0.5);
    EXPECT_EQ(SpeechTokens::of(phrase({{0, 1, -1, "a"}}), twoSeconds).front().confidence, std::nullopt);
}

#include "Capture/Transcription/FileTranscriptionAssembler.h"
#include "Core/Uuid.h"
#include "Support/Printing.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

/// A word with its time in the recording, and the engine's phrase to which it belongs.
struct Word {
    const char* text;
    qint64 startMs;
    qint64 endMs;
    qint64 phrase = 0;
};

const FileTranscriptionConfiguration configuration;
const qint64 durationMs = 100'000;

/// What was heard in one window of a recording of 100 seconds, whose seam lies at 60 and whose overlap from 58 to 62.
FileTranscriptionChunkResult heard(std::size_t index, std::initializer_list<Word> words) {
    FileTranscriptionChunkResult result{FileTranscriptionChunk::plan(durationMs, configuration).at(index), {}};
    for (const Word& word : words) {
        const qint64 windowStartMs = result.chunk.windowStartMs;
        result.tokens.push_back({word.startMs - windowStartMs, word.endMs - windowStartMs, word.text, word.phrase, {}});
    }
    return result;
}

const FileTranscriptionRequest request{
    .sessionID = *uuidFromText(QStringLiteral("00000000-0000-0000-0000-000000000001")),
    .localeIdentifier = QStringLiteral("en_GB"),
    .audioStartOffsetMs = 500,
};

std::vector<TranscriptSegment> assemble(std::vector<FileTranscriptionChunkResult> results) {
    return FileTranscriptionAssembler::segments(std::move(results), request, QStringLiteral("engine"));
}

std::vector<QString> texts(const std::vector<TranscriptSegment>& segments) {
    std::vector<QString> texts;
    std::ranges::transform(segments, std::back_inserter(texts), &TranscriptSegment::text);
    return texts;
}

}  // namespace

TEST(FileTranscriptionAssembler, MakesASegmentOfEachPhrase) {
    FileTranscriptionChunkResult result = heard(0, {{" Open", 100, 400}, {" it.", 400, 600}, {"\n", 700, 800, 1}});
    result.tokens[0].confidence = 1;
    result.tokens[1].confidence = 0.5;
    const auto segments = assemble({result});
    ASSERT_EQ(segments.size(), 1);
    EXPECT_EQ(
        segments[0],
        (TranscriptSegment{
            .id = FileTranscriptionAssembler::stableID(QStringLiteral("00000000-0000-0000-0000-000000000001:0:0")),
            .startMs = 600,
            .endMs = 1100,
            .text = QStringLiteral("Open it."),
            .localeIdentifier = QStringLiteral("en_GB"),
            .isFinal = true,
            .confidence = (1.0 * 5 + 0.5 * 4) / 9,
            .engine = QStringLiteral("engine"),
        }));
    EXPECT_EQ(uuidText(FileTranscriptionAssembler::stableID(QStringLiteral("abc"))),
              u"BA7816BF-8F01-CFEA-4141-40DE5DAE2223");
}

TEST(FileTranscriptionAssembler, PutsACharacterTogetherThatTheEngineHasCut) {
    EXPECT_THAT(texts(assemble({heard(0, {{"\xE6", 0, 10}, {"\x89\x93", 10, 20}, {"\xE5\xBC", 30, 40, 1}})})),
                ElementsAre(u"打", u"\uFFFD"));
}

TEST(FileTranscriptionAssembler, SaysEverythingOnceAtASeam) {
    struct Case {
        const char* name;
        FileTranscriptionChunkResult left;
        FileTranscriptionChunkResult right;
        std::vector<QString> texts;
    };
    const std::vector<Case> cases{
        {"each window speaks for its core",
         heard(0, {{"before", 58'000, 59'000}, {" after", 60'500, 61'500}}),
         heard(1, {{"Before", 58'000, 59'000}, {" After", 60'500, 61'500}}),
         {QStringLiteral("before"), QStringLiteral("After")}},
        {"the last word lies exactly at the end",
         heard(0, {}),
         heard(1, {{"end", durationMs, durationMs}}),
         {QStringLiteral("end")}},
        {"a word that both cores claim",
         heard(0, {{"one", 59'000, 59'400}, {" two", 59'500, 60'300}}),
         heard(1, {{"one", 59'100, 59'500}, {" two", 59'800, 60'400}}),
         {QStringLiteral("one"), QStringLiteral("two")}},
        {"a word that no core claims",
         heard(0, {{"one", 59'000, 59'400}, {" two", 59'800, 60'400}}),
         heard(1, {{"one", 59'000, 59'400}, {" two", 59'500, 60'300}}),
         {QStringLiteral("one"), QStringLiteral("two")}},
        {"equal words a second apart are the same",
         heard(0, {{"go", 59'900, 61'000}}),
         heard(1, {{"go", 58'900, 60'500}}),
         {QStringLiteral("go")}},
        {"further apart they are not, and none may be lost for it",
         heard(0, {{"go", 58'100, 59'300}}),
         heard(1, {{"go", 59'200, 61'000}}),
         {QStringLiteral("go"), QStringLiteral("go")}},
        {"a phrase said twice that one window heard as one",
         heard(0, {{"保存这份表", 58'500, 59'500, 3}, {"保存这份表", 60'200, 61'200, 4}}),
         heard(1, {{"保存这份表", 58'500, 61'300}}),
         {QStringLiteral("保存这份表"), QStringLiteral("保存这份表")}},
        {"three characters are too few to tell that",
         heard(0, {{"保存表", 58'500, 59'500, 3}, {"保存表", 60'200, 61'200, 4}}),
         heard(1, {{"保存表", 59'000, 61'300}}),
         {QStringLiteral("保存表")}},
        {"only the right window heard what came next",
         heard(0, {{"Save the", 58'500, 59'000, 3}, {" document", 59'000, 59'300, 3}}),
         heard(1, {{"Save the", 58'500, 59'000}, {" document", 59'000, 59'300}, {"Now.", 59'400, 59'800, 1}}),
         {QStringLiteral("Save the document"), QStringLiteral("Now.")}},
        {"only the left window heard what came next",
         heard(0, {{"Save the", 59'800, 60'300, 3}, {" document", 60'300, 60'700, 3}, {"Now.", 60'900, 61'300, 4}}),
         heard(1, {{"Save the", 59'800, 60'300}, {" document", 60'300, 60'700}}),
         {QStringLiteral("Save the document"), QStringLiteral("Now.")}},
    };
    for (const Case& test : cases) {
        EXPECT_EQ(texts(assemble({test.right, test.left})), test.texts) << test.name;
    }
}

#include "Bundle/TaskAssembly/KnownUnknowns.h"
#include "Bundle/TaskAssembly/TaskAssembler.h"
#include "Support/Evidence.h"
#include "Support/Printing.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

const QString request = u"请把报价发给客户"_s;
const QString completion = u"看到编号才算完成"_s;
const QString procedure = u"然后看这里"_s;
const QString chatter = u"这一页很慢"_s;

/// Each text takes a second, with this pause before the next.
std::vector<TranscriptSegment> speech(const std::vector<QString>& texts, qint64 pauseMs) {
    std::vector<TranscriptSegment> transcript;
    for (const QString& text : texts) {
        const auto place = static_cast<qint64>(transcript.size());
        const qint64 startMs = place * (1000 + pauseMs);
        transcript.push_back(
            {.id = id(transcript.size()), .startMs = startMs, .endMs = startMs + 1000, .text = text, .isFinal = true});
    }
    return transcript;
}

std::vector<uint> selectedFrom(const std::vector<TranscriptSegment>& transcript) {
    std::vector<uint> places;
    for (const auto& evidence : TaskAssembler::selectIntentEvidence(transcript)) {
        places.push_back(evidence.segmentID.data1);
    }
    return places;
}

constexpr qint64 longPause = 2001, shortPause = 2000;

}  // namespace

TEST(IntentEvidence, KeepsTheWordsAndTellsWhyTheyWereChosen) {
    std::vector<TranscriptSegment> transcript = speech({chatter, u" "_s, request, request, chatter}, 0);
    transcript[3].isFinal = false;
    std::swap(transcript[0], transcript[2]);

    const auto evidence = TaskAssembler::selectIntentEvidence(transcript);
    ASSERT_EQ(evidence.size(), 3);
    EXPECT_THAT(evidence[0].selectionReasons, ElementsAre(u"adjacent-to-intent"_s));
    EXPECT_EQ(evidence[1].text, request);
    EXPECT_EQ(evidence[1].provenance, u"transcript.jsonl#segment:00000002-0000-0000-0000-000000000000"_s);
    EXPECT_THAT(evidence[1].selectionReasons,
                ElementsAre(u"request"_s, u"previous-final-segment:00000000-0000-0000-0000-000000000000"_s));
    EXPECT_THAT(evidence[2].selectionReasons,
                ElementsAre(u"adjacent-to-intent"_s, u"previous-final-segment:00000002-0000-0000-0000-000000000000"_s));
}

TEST(IntentEvidence, TakesWhatWasSaidRightBeforeAndAfter) {
    const std::vector<QString> texts{chatter, chatter, request, procedure, chatter};
    EXPECT_THAT(selectedFrom(speech(texts, shortPause)), ElementsAre(1, 2, 3));
    EXPECT_THAT(selectedFrom(speech(texts, longPause)), ElementsAre(2));
}

TEST(IntentEvidence, TakesWeakHintsOnlyWhenThereIsNothingBetter) {
    EXPECT_THAT(selectedFrom(speech({procedure, chatter, procedure}, longPause)), ElementsAre(0, 2));
    EXPECT_THAT(selectedFrom(speech({procedure, completion, procedure}, longPause)), ElementsAre(1));
    EXPECT_THAT(selectedFrom(speech({chatter, chatter}, 0)), IsEmpty());
}

TEST(IntentEvidence, PrefersTheStrongestAndTheLatest) {
    std::vector<QString> texts(15, request);
    texts[0] = texts[13] = texts[14] = completion;
    EXPECT_THAT(selectedFrom(speech(texts, longPause)), ElementsAre(1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 13, 14));
    texts[13] = texts[14] = request + completion;
    EXPECT_THAT(selectedFrom(speech(texts, longPause)), ElementsAre(1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 13, 14));
}

TEST(IntentEvidence, ATaskQuotesAllThatIsSaidInHalfAnHourAndTellsWhatItLeavesOut) {
    std::vector<QString> texts(449, chatter);
    texts.push_back(request);
    std::vector<TranscriptSegment> transcript = speech(texts, 3000);
    // One task for all, as when a bundle is written anew
    BundleTaskDocument task{.knownUnknowns = {{.id = u"other"_s}}};
    const auto quoteAll = [&] {
        task.intentEvidence = TaskAssembler::quoteNarration(transcript);
        tellOfUnquotedNarration(task, transcript);
    };
    quoteAll();
    EXPECT_EQ(task.intentEvidence.size(), 450);
    EXPECT_THAT(task.intentEvidence[0].selectionReasons, IsEmpty());
    EXPECT_THAT(task.intentEvidence[449].selectionReasons, ElementsAre(u"request"_s));
    EXPECT_EQ(task.knownUnknowns.size(), 1);

    transcript.push_back({.id = id(500), .startMs = 1'800'001, .text = request, .isFinal = true});
    quoteAll();
    quoteAll();
    ASSERT_EQ(task.knownUnknowns.size(), 2);
    EXPECT_EQ(task.knownUnknowns[0].detail, u"1 final transcript segment(s) are not quoted in this task.");
    transcript.pop_back();
    quoteAll();
    EXPECT_EQ(task.knownUnknowns.size(), 1);
}

TEST(IntentEvidence, WhatMayComeFromTheLoudspeakersIsNoOrder) {
    std::vector<TranscriptSegment> transcript = speech({request, request, request}, 0);
    transcript[1].mayBeFromLoudspeakers = true;
    EXPECT_THAT(selectedFrom(transcript), ElementsAre(0, 2));
    const auto quoted = TaskAssembler::quoteNarration(transcript);
    EXPECT_EQ(quoted[1].mayBeFromLoudspeakers, true);
    EXPECT_THAT(quoted[1].selectionReasons, IsEmpty());
}

TEST(IntentEvidence, ConcludesNothingFromDoubtfulWords) {
    std::vector<TranscriptSegment> transcript = speech({request, request, request}, 0);
    transcript[0].confidence = TranscriptSegment::leastGoodConfidence - 0.01;
    transcript[1].confidence = TranscriptSegment::leastGoodConfidence;
    const auto quoted = TaskAssembler::quoteNarration(transcript);
    EXPECT_EQ(quoted[0].mayBeMisheard, true);
    EXPECT_THAT(quoted[0].selectionReasons, IsEmpty());
    for (const auto& excerpt : {quoted[1], quoted[2]}) {
        EXPECT_EQ(excerpt.mayBeMisheard, std::nullopt);
        EXPECT_THAT(excerpt.selectionReasons, ElementsAre(u"request"_s));
    }
}

TEST(IntentEvidence, HoldsTwentyExcerptsAtMost) {
    std::vector<QString> texts;
    for (int i = 0; i < 15; ++i) texts.insert(texts.end(), {request, chatter});
    EXPECT_THAT(selectedFrom(speech(texts, 0)),
                ElementsAre(0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 18, 26, 28));
}

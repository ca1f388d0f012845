#include "Bundle/Build/FocusSpeechAssociator.h"
#include "Support/Evidence.h"
#include "Support/Printing.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

SessionEvent marker(uint number, qint64 offsetMs, std::optional<qint64> durationMs = {}, const JSONValue& shown = {}) {
    return {.id = id(number),
            .type = u"focus.region"_s,
            .offsetMs = offsetMs,
            .durationMs = durationMs,
            .payload = {{u"markerNumber"_s, shown}}};
}

TranscriptSegment speech(uint number, qint64 startMs, qint64 endMs, bool isFinal = true) {
    return {.id = id(number), .startMs = startMs, .endMs = endMs, .isFinal = isFinal};
}

auto associate(const std::vector<SessionEvent>& events, const std::vector<TranscriptSegment>& transcript) {
    return FocusSpeechAssociator::associate(BundledRecording({.events = events, .transcript = transcript}));
}

std::vector<QUuid> spokenAbout(const SessionEvent& marker, const std::vector<TranscriptSegment>& transcript) {
    return associate({marker}, transcript).at(0).transcriptSegmentIDs;
}

std::vector<qint64> ordinalsOf(const std::vector<JSONValue>& shownNumbers) {
    std::vector<SessionEvent> markers;
    markers.reserve(shownNumbers.size());
    for (const JSONValue& shown : shownNumbers) markers.push_back(marker(markers.size(), 0, {}, shown));
    std::vector<qint64> ordinals;
    for (const auto& association : associate(markers, {})) {
        ordinals.push_back(association.focusOrdinal);
    }
    return ordinals;
}

}  // namespace

TEST(FocusSpeechAssociator, TakesAllSpeechDuringTheMarker) {
    const std::vector<TranscriptSegment> transcript{speech(3, 5000, 9000), speech(1, 0, 1000), speech(2, 2000, 3000),
                                                    speech(4, 2000, 3000, false), speech(5, 5001, 9000)};
    EXPECT_THAT(spokenAbout(marker(0, 1000, 4000), transcript), ElementsAre(id(1), id(2), id(3)));
    EXPECT_THAT(spokenAbout(marker(0, 1000, -4000), transcript), ElementsAre(id(1)));
}

TEST(FocusSpeechAssociator, TakesTheNearestSpeechOtherwise) {
    const SessionEvent point = marker(0, 10'000);
    EXPECT_THAT(spokenAbout(point, {speech(1, 0, 7000), speech(2, 9999, 10'001, false)}), ElementsAre(id(1)));
    EXPECT_THAT(spokenAbout(point, {speech(1, 0, 6999), speech(2, 13'001, 14'000)}), IsEmpty());
    EXPECT_THAT(spokenAbout(point, {speech(1, 10'500, 11'000), speech(2, 0, 9500)}), ElementsAre(id(2)));
    EXPECT_THAT(spokenAbout(point, {speech(1, 10'500, 11'000), speech(2, 0, 9499)}), ElementsAre(id(1)));
    EXPECT_THAT(spokenAbout(point, {speech(0xB, 0, 9500), speech(0xA, 0, 9500)}), ElementsAre(id(0xA)));
}

TEST(FocusSpeechAssociator, KeepsTheNumbersShownOnTheScreen) {
    EXPECT_THAT(ordinalsOf({{}, {}, {}}), ElementsAre(1, 2, 3));
    EXPECT_THAT(ordinalsOf({2, {}}), ElementsAre(2, 3));
    EXPECT_THAT(ordinalsOf({5, 5}), ElementsAre(5, 2));
    EXPECT_THAT(ordinalsOf({{}, 1}), ElementsAre(1, 2));
    EXPECT_THAT(ordinalsOf({0, -1, 2.5, u"9"_s, 0x1p63}), ElementsAre(1, 2, 3, 4, 5));
}

TEST(FocusSpeechAssociator, OrdersMarkersByTimeSequenceAndIdentity) {
    std::vector<SessionEvent> events{marker(4, 2), marker(0xB, 1), marker(0xA, 1), marker(3, 1), marker(9, 0)};
    events[3].seq = -1;
    events[4].type = u"Focus.point"_s;
    std::vector<QUuid> order;
    for (const auto& association : associate(events, {})) {
        order.push_back(association.focusEventID);
    }
    EXPECT_THAT(order, ElementsAre(id(3), id(0xA), id(0xB), id(4)));
}

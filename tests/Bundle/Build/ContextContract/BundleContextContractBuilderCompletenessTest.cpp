#include "Bundle/Build/ContextContract/BundleContextContractBuilder.h"
#include "Support/Evidence.h"
#include "Support/Printing.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;

namespace {

std::vector<BundleEvidenceGap> gapsOf(const std::vector<SessionEvent>& events,
                                      const std::vector<QString>& reasons = {}) {
    return BundleContextContractBuilder::captureCompleteness(SessionCompleteness::partial, reasons,
                                                             BundledRecording({.events = events}))
        .evidenceGaps;
}

}  // namespace

TEST(CaptureCompleteness, TellsWhatTheCollectorsReported) {
    SessionEvent gap = event(1, u"evidence.gap"_s, R"({
        "category": "screen", "reason": "timeout", "detail": "No answer.", "channel": "accessibility",
        "startMs": 12, "endMs": 13.0, "affectedEventRefs": ["00000002-0000-0000-0000-000000000000", "x",
                                                            "00000002-0000-0000-0000-000000000000"]})");
    gap.durationMs = 300;
    EXPECT_THAT(gapsOf({gap}), ElementsAre(BundleEvidenceGap{.id = u"event-00000001-0000-0000-0000-000000000000"_s,
                                                             .category = u"screen"_s,
                                                             .reason = u"timeout"_s,
                                                             .detail = u"No answer."_s,
                                                             .channel = u"accessibility"_s,
                                                             .startMs = 12,
                                                             .endMs = 13,
                                                             .affectedEventRefs = {id(2), id(2)},
                                                             .sourceEventID = id(1)}));
}

TEST(CaptureCompleteness, FillsInWhatTheyLeftOut) {
    const QByteArray damaged = R"({"channel": 5, "startMs": 12.5, "endMs": "13", "affectedEventRefs": "x"})";
    SessionEvent gap = event(1, u"evidence.gap"_s, damaged);
    gap.source = CaptureChannel::screen;
    const std::pair<std::optional<qint64>, std::optional<qint64>> ends[] = {{{}, {}}, {0, 1000}, {300, 1300}};
    for (const auto& [duration, end] : ends) {
        gap.durationMs = duration;
        EXPECT_THAT(gapsOf({gap}), ElementsAre(BundleEvidenceGap{.id = u"event-00000001-0000-0000-0000-000000000000"_s,
                                                                 .category = u"capture.gap"_s,
                                                                 .reason = u"unspecified"_s,
                                                                 .channel = u"screen"_s,
                                                                 .startMs = 1000,
                                                                 .endMs = end,
                                                                 .sourceEventID = id(1)}));
    }
}

TEST(CaptureCompleteness, ListsReportedGapsInTheirOrderAndThenEachFailureOnce) {
    std::vector<QString> ids;
    for (const BundleEvidenceGap& gap :
         gapsOf({event(3, u"evidence.gap"_s), event(2, u"evidence.gap"_s), event(1, u"Evidence.gap"_s)},
                {u"A"_s, u"B"_s, u"A"_s})) {
        ids.push_back(gap.id + u' ' + gap.reason);
    }
    EXPECT_THAT(ids, ElementsAre(u"event-00000002-0000-0000-0000-000000000000 unspecified"_s,
                                 u"event-00000003-0000-0000-0000-000000000000 unspecified"_s, u"bundle-failure-001 A"_s,
                                 u"bundle-failure-002 B"_s));
}

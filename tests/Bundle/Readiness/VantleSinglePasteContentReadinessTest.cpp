#include "Bundle/Readiness/VantleSinglePasteContentReadiness.h"
#include "Support/Printing.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;
using testing::ElementsAreArray;

namespace {

BundleTaskDocument task(const QString& status, const std::vector<QString>& reasonCodes,
                        const std::vector<QString>& blockingIDs) {
    BundleTaskDocument task{.readiness = {status, reasonCodes}};
    task.knownUnknowns.push_back({.id = u"not blocking"_s});
    for (const QString& id : blockingIDs) task.knownUnknowns.push_back({.id = id, .blocking = true});
    return task;
}

}  // namespace

TEST(VantleSinglePasteContentReadiness, TellsWhatIsMissing) {
    struct Case {
        QString status;
        std::vector<QString> reasonCodes;
        std::vector<QString> blockingIDs;
        std::vector<QString> expectedCodes;
        bool canCopyWithoutNarration = false;
    };
    const QString ready = u"ready-to-attempt-task"_s;
    const QString limited = u"evidence-limited"_s;
    const QString narration = u"NO_FINAL_NARRATION"_s;
    const QString intent = u"NO_DETERMINISTIC_INTENT_EXCERPT"_s;
    const QString workflow = u"NO_OBSERVED_WORKFLOW"_s;
    const Case cases[] = {
        {ready, {narration}, {}, {}},
        {u"ready-to-attempt-one-new-instance"_s, {}, {}, {}},
        {limited, {}, {}, {u"TASK_READINESS_NOT_READY"_s}},
        {limited, {narration, workflow, narration}, {u"no-final-narration"_s}, {narration, workflow}, true},
        {limited,
         {intent},
         {u"no-observed-workflow-actions"_s, u"no-final-narration"_s},
         {intent, narration, workflow},
         true},
        {limited, {narration, workflow, u"OTHER"_s}, {}, {narration, workflow, u"OTHER"_s}},
        {limited, {workflow}, {}, {workflow}},
        {limited, {narration}, {u"x"_s}, {narration, u"BLOCKING_KNOWN_UNKNOWN.X"_s}},
        {ready,
         {},
         {u"target file?"_s, u"--"_s},
         {u"BLOCKING_KNOWN_UNKNOWN.UNSPECIFIED"_s, u"BLOCKING_KNOWN_UNKNOWN.TARGET_FILE"_s}},
        {ready, {}, {u"-目标 e\u0301té__ß½🙂1"_s}, {u"BLOCKING_KNOWN_UNKNOWN.目标_E\u0301TÉ_SS½_1"_s}},
    };
    for (const auto& [status, reasonCodes, blockingIDs, expectedCodes, canCopyWithoutNarration] : cases) {
        const auto readiness = VantleSinglePasteContentReadiness::assess(task(status, reasonCodes, blockingIDs));
        const auto found = readiness.value_or(VantleSinglePasteContentReadiness());
        EXPECT_THAT(found.reasonCodes(), ElementsAreArray(expectedCodes));
        EXPECT_EQ(found.canCopyRecordingWithoutNarration(), canCopyWithoutNarration);
        EXPECT_EQ(readiness.has_value(), !expectedCodes.empty());
    }
}

TEST(VantleSinglePasteContentReadiness, SortsWhatBlocks) {
    const auto readiness = VantleSinglePasteContentReadiness::assess(
        task(u"partial"_s, {}, {u"\U0001F642"_s, u"b"_s, u"\uFF5E"_s, u"a"_s}));
    EXPECT_EQ(readiness->status, u"partial"_s);
    EXPECT_THAT(readiness->blockingKnownUnknownIDs, ElementsAre(u"a"_s, u"b"_s, u"\uFF5E"_s, u"\U0001F642"_s));
}

#include "UI/Detail/TaskPageObstacles.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;

TEST(TaskPageObstacles, TellWhatCanNotBeDoneAndWhy) {
    // Each column is an action: c(hange), a(dd files), n(arration), s(creenshot), S(ave), d(iscard), u(pgrade),
    // o(rganise), r(ename).
    const auto possible = [](const TaskPageState& page) {
        const TaskPageObstacles it = TaskPageObstacles::of(page);
        const std::pair<char, const QString&> actions[] = {
            {'c', it.change},     {'a', it.addition}, {'n', it.narration},  {'s', it.screenshot}, {'S', it.saving},
            {'d', it.discarding}, {'u', it.upgrade},  {'o', it.organizing}, {'r', it.renaming}};
        std::string letters;
        for (const auto& [letter, obstacle] : actions) letters += obstacle.isEmpty() ? letter : '-';
        return letters;
    };
    const TaskPageState usual{.canAddSupplements = true, .canEditTexts = true, .hasTaskDocument = true};
    const auto with = [&](auto change) {
        TaskPageState page = usual;
        change(page);
        return possible(page);
    };
    EXPECT_EQ(possible(usual), "cans-d-or");
    EXPECT_EQ(with([](auto& page) { page.needsUpgrade = true; }), "cans-duor");
    EXPECT_EQ(with([](auto& page) { page.readOnlyReason = u"Too old"_s; }), "-----d--r");
    EXPECT_EQ(with([](auto& page) { page.canAddSupplements = false; }), "c----d-or");
    EXPECT_EQ(with([](auto& page) { page.missingWords = u"Nothing was said"_s; }), "cans-d--r");
    EXPECT_EQ(with([](auto& page) { page.hasUnsavedChanges = true; }), "cansSd---");
    EXPECT_EQ(with([](auto& page) { page.hasUnsavedChanges = page.isRecordingNarration = true; }), "can-Sd---");
    EXPECT_EQ(with([](auto& page) { page.hasUnsavedChanges = page.isPackaging = true; }), "can--d---");
    EXPECT_EQ(with([](auto& page) { page.hasUnsavedChanges = page.isSaving = true; }), "---------");
    EXPECT_EQ(with([](auto& page) { page.isSavingRevision = true; }), "---------");
    EXPECT_EQ(with([](auto& page) { page.isOrganizing = true; }), "---------");
    EXPECT_EQ(with([](auto& page) { page.hasEarlierChanges = true; }), "-----d--r");
    EXPECT_EQ(with([](auto& page) { page.canChangeLibrary = false; }), "cans-d---");
}

#include "UI/Detail/TaskPageObstacles.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;

TEST(TaskPageObstacles, TellWhatCanNotBeDoneAndWhy) {
    // Each column is an action: w(rite), c(hange), a(dd files), n(arration), s(creenshot), S(ave), d(iscard),
    // u(pgrade), o(rganise), r(ename).
    const auto possible = [](const TaskPageState& page) {
        const TaskPageObstacles it = TaskPageObstacles::of(page);
        const std::pair<char, const QString&> actions[] = {
            {'w', it.writing}, {'c', it.change},     {'a', it.addition}, {'n', it.narration},  {'s', it.screenshot},
            {'S', it.saving},  {'d', it.discarding}, {'u', it.upgrade},  {'o', it.organizing}, {'r', it.renaming}};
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
    EXPECT_EQ(possible(usual), "wcans-d-or");
    EXPECT_EQ(with([](auto& page) { page.needsUpgrade = true; }), "wcans-duor");
    EXPECT_EQ(with([](auto& page) { page.readOnlyReason = u"Too old"_s; }), "------d---");
    EXPECT_EQ(with([](auto& page) { page.canAddSupplements = false; }), "wc----d-or");
    EXPECT_EQ(with([](auto& page) { page.missingWords = u"Nothing was said"_s; }), "wcans-d--r");
    EXPECT_EQ(with([](auto& page) { page.hasUnsavedChanges = true; }), "wcansSd---");
    EXPECT_EQ(with([](auto& page) { page.hasUnsavedChanges = page.isRecordingNarration = true; }), "wcan-Sd---");
    EXPECT_EQ(with([](auto& page) { page.hasUnsavedChanges = page.isPackaging = true; }), "wcan--d---");
    EXPECT_EQ(with([](auto& page) { page.hasUnsavedChanges = page.isSaving = true; }), "w---------");
    EXPECT_EQ(with([](auto& page) { page.isSavingRevision = true; }), "w---------");
    EXPECT_EQ(with([](auto& page) { page.isOrganizing = true; }), "----------");
    EXPECT_EQ(with([](auto& page) { page.hasEarlierChanges = true; }), "------d--r");
    EXPECT_EQ(with([](auto& page) { page.canChangeLibrary = false; }), "wcans-d---");
}

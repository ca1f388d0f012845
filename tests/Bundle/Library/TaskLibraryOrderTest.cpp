#include "Bundle/Library/TaskLibraryOrder.h"

#include <gtest/gtest.h>

namespace {

/// Tasks are named by letters here.
QUuid idOf(char name) { return {static_cast<uint>(name), 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}; }

std::vector<QUuid> idsOf(std::string_view names) {
    std::vector<QUuid> ids;
    for (const char name : names) ids.push_back(idOf(name));
    return ids;
}

std::string namesOf(const std::vector<QUuid>& ids) {
    std::string names;
    for (const QUuid& id : ids) names += static_cast<char>(id.data1);
    return names;
}

/// "ab|c": a and b are pinned, c is not.
std::string textOf(const TaskLibraryLayout& layout) {
    EXPECT_EQ(TaskLibraryOrder::pinnedIDs(layout), layout.pinnedTaskIDs);
    return namesOf(layout.pinnedTaskIDs) + '|' + namesOf(TaskLibraryOrder::unpinnedIDs(layout));
}

TaskLibraryLayout layoutOf(std::string_view text) {
    const std::size_t bar = text.find('|');
    return TaskLibraryOrder::makeLayout(idsOf(text.substr(0, bar)), idsOf(text.substr(bar + 1)));
}

/// "c<b b a": three tasks, the newest first; c revises b.
std::vector<VantleTaskRecord> recordsOf(std::string_view text) {
    std::vector<VantleTaskRecord> records;
    for (std::size_t i = 0; i < text.size(); ++i) {
        VantleTaskRecord record;
        record.id = idOf(text[i]);
        record.createdAt = Date(std::chrono::hours(1000 - i));
        if (text.substr(i + 1).starts_with('<')) {
            record.parentTaskID = idOf(text[i + 2]);
            i += 2;
        }
        ++i;
        records.push_back(record);
    }
    return records;
}

}  // namespace

TEST(TaskLibraryOrder, RepairsTheStoredLayout) {
    const struct {
        const char* what;
        std::string_view ordered, pinned, records, repaired;
    } cases[] = {
        {"keeps what the user did", "bca", "b", "a b c", "b|ca"},
        {"drops repeated and unknown tasks", "bxbcac", "xbb", "a b c", "b|ca"},
        {"orders pinned tasks as in the whole list", "abc", "ca", "a b c", "ac|b"},
        {"puts missing tasks on top, the newest first", "c", "c", "a b c", "c|ab"},
        {"keeps the pin of a task that the whole list lacks", "bc", "ab", "a b c", "ab|c"},
        {"puts a missing revision above its source", "abc", "", "r<b a b c", "|arbc"},
        {"hands the pin of a source to its revision", "abc", "b", "r<b a b c", "r|bac"},
        {"places a revision with its source", "a", "", "r<s s a", "|rsa"},
        {"places a revision that is older than its source", "a", "", "s r<s a", "|rsa"},
        {"places a whole line of revisions", "a", "", "a t<s s<r r", "|tsra"},
        {"treats revisions of nothing and circles as new", "a", "", "x<z m<m p<q q<p a", "|xmpqa"},
    };
    for (const auto& [what, ordered, pinned, records, repaired] : cases) {
        const TaskLibraryLayout stored{.orderedTaskIDs = idsOf(ordered), .pinnedTaskIDs = idsOf(pinned)};
        EXPECT_EQ(textOf(TaskLibraryOrder::sanitizedLayout(stored, recordsOf(records))), repaired) << what;
    }
    EXPECT_EQ(textOf(TaskLibraryOrder::sanitizedLayout(std::nullopt, recordsOf("a b<c c"))), "|abc");
}

TEST(TaskLibraryOrder, FindsThePlaceOfANewTask) {
    using namespace TaskLibraryOrder;
    EXPECT_EQ(textOf(layoutByAddingNewTask(idOf('n'), layoutOf("ab|cd"))), "ab|ncd");
    EXPECT_EQ(textOf(layoutByInsertingDerivedTask(idOf('n'), idOf('b'), layoutOf("abc|de"))), "anc|bde");
    EXPECT_EQ(textOf(layoutByInsertingDerivedTask(idOf('n'), idOf('d'), layoutOf("ab|cde"))), "ab|cnde");
    EXPECT_EQ(textOf(layoutByInsertingDerivedTask(idOf('n'), idOf('x'), layoutOf("ab|cd"))), "ab|ncd");
}

TEST(TaskLibraryOrder, MovesSeveralTasksAsOneBlock) {
    const struct {
        std::set<qsizetype> from;
        qsizetype to;
        std::string_view result;
    } cases[] = {{{0}, 2, "bacd"}, {{0, 2}, 4, "bdac"}, {{3}, 0, "dabc"}, {{1, 3}, 2, "abdc"}, {{1}, 1, "abcd"}};
    for (const auto& [from, to, result] : cases) {
        EXPECT_EQ(namesOf(TaskLibraryOrder::moved(idsOf("abcd"), from, to)), result);
    }
}

#include "App/Library/UnsavedChanges.h"
#include "Core/Files/Folders.h"
#include "Core/Json/JsonText.h"
#include "Support/FullDisk.h"
#include "Support/LibraryTasks.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"

#include <QDir>

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;

namespace {

class UnsavedChangesTest : public testing::Test {
  protected:
    UnsavedChangesTest() {
        QObject::connect(&changes, &UnsavedChanges::written,
                         [this](const QUuid&, const std::exception_ptr& failure) { written.push_back(failure); });
    }
    /// What the next start finds, however this process ends.
    std::optional<QString> textAfterCrash(uint task) {
        UnsavedChanges next(clock, folder.path("unsaved"));
        const auto work = runAsync(next.find(taskID(task)));
        return work ? work->taskInstruction : std::nullopt;
    }
    void addFile(uint task, const QString& path) const {
        const QString file = changes.folder(taskID(task)) + u'/' + path;
        QDir().mkpath(QFileInfo(file).path());
        QFile(file).open(QIODevice::WriteOnly);
    }
    bool hasFile(uint task, const QString& path) const {
        return QFile::exists(changes.folder(taskID(task)) + u'/' + path);
    }

    SystemClock clock;
    const TemporaryFolder folder;
    UnsavedChanges changes{clock, folder.path("unsaved")};
    std::vector<std::exception_ptr> written;  ///< the failure each time
};

}  // namespace

TEST_F(UnsavedChangesTest, StayWithTheirTaskUntilTheyAreForgotten) {
    changes.keep(taskID(1), {.taskInstruction = u"first"_s});
    changes.keep(taskID(1), {.taskInstruction = u"second"_s});
    changes.keep(taskID(2), {.taskInstruction = u"other"_s});
    EXPECT_EQ(runAsync(changes.find(taskID(1)))->taskInstruction, u"second") << "before it is on the disk";
    waitUntil([&] { return written.size() == 2; });
    EXPECT_EQ(textAfterCrash(1), u"second");
    EXPECT_EQ(textAfterCrash(3), std::nullopt);

    addFile(1, u"old/a.png"_s);
    changes.forget(taskID(1));
    addFile(1, u"new/a.png"_s);
    waitUntil([&] { return written.size() == 3; });
    EXPECT_EQ(textAfterCrash(2), u"other");
    EXPECT_FALSE(hasFile(1, u"old/a.png"_s));
    EXPECT_TRUE(hasFile(1, u"new/a.png"_s)) << "it belongs to the next changes";
    EXPECT_EQ(textAfterCrash(1), std::nullopt);
}

TEST_F(UnsavedChangesTest, AreWrittenWhenTheApplicationEnds) {
    {
        UnsavedChanges last(clock, folder.path("unsaved"));
        last.keep(taskID(1), {.taskInstruction = u"saved by now"_s});
        last.forget(taskID(1));
        last.keep(taskID(2), {.taskInstruction = u"typed last"_s});
    }
    EXPECT_EQ(textAfterCrash(1), std::nullopt);
    EXPECT_EQ(textAfterCrash(2), u"typed last");
}

TEST_F(UnsavedChangesTest, AFullDiskIsToldAndTriedAgain) {
    withFilesLimitedTo(0, [&] {
        changes.keep(taskID(1), {.taskInstruction = u"typed"_s});
        waitUntil([&] { return !written.empty(); });
    });
    EXPECT_TRUE(written.front());
    waitUntil([&] { return !written.back(); });
    EXPECT_EQ(textAfterCrash(1), u"typed");
}

TEST_F(UnsavedChangesTest, OfLostTasksGoAndThoseOfDeletedTasksStay) {
    for (uint task : {1, 2, 3}) changes.keep(taskID(task), {.taskInstruction = u"typed"_s});
    waitUntil([&] { return written.size() == 3; });
    const auto unreadable = []() -> UnsavedChanges::Tasks { throw Error(u"The trash can't be read."_s); };
    EXPECT_THROW(runAsync(changes.forgetAllBut({taskID(1)}, unreadable)), Error);
    EXPECT_TRUE(hasFile(3, u"changes.json"_s));
    runAsync(changes.forgetAllBut({taskID(1)}, [] { return UnsavedChanges::Tasks{taskID(2)}; }));
    EXPECT_EQ(textAfterCrash(1), u"typed");
    EXPECT_EQ(textAfterCrash(2), u"typed");
    EXPECT_EQ(textAfterCrash(3), std::nullopt);
}

TEST_F(UnsavedChangesTest, ADamagedRecordIsToldAndNoFileElsewhereIsRead) {
    QDir().mkpath(changes.folder(taskID(1)));
    folder.write(u"unsaved/"_s + QFileInfo(changes.folder(taskID(1))).fileName() + u"/changes.json"_s, "{");
    EXPECT_THROW(textAfterCrash(1), JsonError);
    changes.keep(taskID(2), {.files = {{.path = u"../../secret.png"_s}, {.path = u"a/b.png"_s}}});
    waitUntil([&] { return !written.empty(); });
    UnsavedChanges next(clock, folder.path("unsaved"));
    EXPECT_EQ(runAsync(next.find(taskID(2)))->files.size(), 1);
}

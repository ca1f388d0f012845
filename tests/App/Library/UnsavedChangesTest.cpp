#include "App/Library/UnsavedChanges.h"
#include "Core/Files/Folders.h"
#include "Core/Json/JsonText.h"
#include "Support/FakeClock.h"
#include "Support/FullDisk.h"
#include "Support/LibraryTasks.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"

#include <QDir>

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

class UnsavedChangesTest : public testing::Test {
  protected:
    UnsavedChangesTest() {
        QObject::connect(&changes, &UnsavedChanges::written,
                         [this](const QUuid&, const std::exception_ptr& failure) { written.push_back(failure); });
    }
    /// What the next start finds, however this process ends.
    std::optional<QString> textAfterCrash(uint task, const UnsavedChanges::Tasks& library = {}) {
        UnsavedChanges next(clock, folder.path("unsaved"), [&] { return library; });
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

TEST_F(UnsavedChangesTest, OfLostTasksGoAfterAWeekAndThoseOfDeletedTasksStay) {
    FakeClock calendar;
    Settings settings(folder.path("settings.json"));
    RetentionClock retention(calendar, settings);
    const auto pass = [&](std::chrono::hours time) {
        for (auto hour = 0h; hour < time; ++hour) {
            calendar.advance(1h);
            retention.surelyPast();
        }
    };
    const auto start = [&](const std::set<uint>& missing) {
        UnsavedChanges::Tasks there;
        for (uint task : {1, 3, 4}) {
            if (!missing.contains(task)) there.insert(taskID(task));
        }
        runAsync(changes.forgetAllBut(there, [] { return UnsavedChanges::Tasks{taskID(2)}; }, retention));
    };
    for (uint task : {1, 2, 3, 4}) changes.keep(taskID(task), {.taskInstruction = u"typed"_s});
    waitUntil([&] { return written.size() == 4; });
    const auto unreadable = []() -> UnsavedChanges::Tasks { throw Error(u"The trash can't be read."_s); };
    EXPECT_THROW(runAsync(changes.forgetAllBut({taskID(1)}, unreadable, retention)), Error);
    EXPECT_TRUE(hasFile(3, u"changes.json"_s));

    start({3, 4});
    pass(24h * 6);
    start({3});
    EXPECT_EQ(textAfterCrash(3), u"typed") << "its task may come back";
    pass(24h * 2);
    start({3, 4});
    for (uint task : {1, 2, 4}) EXPECT_EQ(textAfterCrash(task), u"typed") << task;
    EXPECT_EQ(textAfterCrash(3), std::nullopt);
}

TEST_F(UnsavedChangesTest, GoAlongToAnotherVersionOfTheTask) {
    struct Case {
        const char* name;
        std::function<void()> wait;
    };
    const Case cases[] = {
        {"on the disk", [&] { waitUntil([&] { return !written.empty(); }); }},
        {"not written yet", [] {}},
    };
    uint task = 1;
    for (const auto& [name, wait] : cases) {
        SCOPED_TRACE(name);
        written.clear();
        changes.keep(taskID(task), {.taskInstruction = u"typed"_s, .files = {{.path = u"a/b.png"_s}}});
        addFile(task, u"a/b.png"_s);
        wait();
        runAsync(changes.hand(taskID(task), taskID(task + 1)));
        EXPECT_FALSE(runAsync(changes.find(taskID(task))));
        EXPECT_EQ(runAsync(changes.find(taskID(task + 1)))->taskInstruction, u"typed");
        EXPECT_TRUE(hasFile(task + 1, u"a/b.png"_s));
        task += 2;
    }
    waitUntil([&] { return !written.empty(); });
    EXPECT_EQ(textAfterCrash(2), u"typed");
    EXPECT_EQ(textAfterCrash(3), std::nullopt);
    EXPECT_EQ(textAfterCrash(4), u"typed");
}

TEST_F(UnsavedChangesTest, AreSavedOnceTheVersionIsThereThatHasAllOfThem) {
    const UnsavedChanges::Tasks library{taskID(1), taskID(9)};
    const auto note = [this](quint64 last) { runAsync(changes.noteVersion(taskID(1), taskID(9), last)); };
    const auto type = [this](const QString& text) {
        written.clear();
        changes.keep(taskID(1), {.taskInstruction = text});
    };
    for (const bool isWritten : {false, true}) {
        type(u"typed"_s);
        if (isWritten) waitUntil([&] { return !written.empty(); });
        const quint64 last = changes.lastChange();
        note(last);
        EXPECT_EQ(textAfterCrash(1), u"typed") << "the version was not made";
        EXPECT_EQ(textAfterCrash(1, library), std::nullopt);

        type(u"typed while it is saved"_s);
        if (isWritten) waitUntil([&] { return !written.empty(); });
        note(last);
        waitUntil([&] { return !written.empty(); });
        EXPECT_EQ(textAfterCrash(1, library), u"typed while it is saved");
    }
}

TEST_F(UnsavedChangesTest, OfferWhatCanBeReadOfADamagedRecord) {
    const QString text = u"Say \"yes\" – 好\n\\"_s;
    changes.keep(taskID(1), {.taskInstruction = text, .workflow = u"First this, then that"_s});
    addFile(1, u"a/b.png"_s);
    addFile(1, u"a/c.m4a"_s);
    waitUntil([&] { return !written.empty(); });
    const QString path = changes.folder(taskID(1)) + u"/changes.json"_s;
    QFile record(path);
    ASSERT_TRUE(record.open(QIODevice::ReadWrite));
    ASSERT_TRUE(record.resize(record.size() - 8));

    UnsavedChanges next(clock, folder.path("unsaved"));
    const auto work = runAsync(next.find(taskID(1)));
    ASSERT_TRUE(work);
    EXPECT_TRUE(work->isDamaged);
    EXPECT_EQ(work->taskInstruction, text);
    EXPECT_EQ(work->workflow, u"First this, the");
    ASSERT_EQ(work->files.size(), 2);
    EXPECT_EQ(work->files[0].kind, VantleBundleSupplementKind::screenshot);
    EXPECT_EQ(work->files[1].kind, VantleBundleSupplementKind::audio);
    EXPECT_TRUE(work->files[1].mayBeFromLoudspeakers) << "nobody knows whether it was a spoken note";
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

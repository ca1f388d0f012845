#include "Bundle/Build/VantleBundleBuilder.h"
#include "Bundle/Editing/VantleBundleRevisionWriter.h"
#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Bundle/Library/TaskLibraryError.h"
#include "Bundle/Library/TaskLibraryStore.h"
#include "Bundle/Trash/RecoveryStoreError.h"
#include "Core/Async/Background.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Models/Bundle/VantleBundleError.h"
#include "Core/Uuid.h"
#include "Support/BundleFiles.h"
#include "Support/Demonstration.h"
#include "Support/FailingCall.h"
#include "Support/FailureText.h"
#include "Support/FakeClock.h"
#include "Support/LibraryTasks.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class TaskLibrary : public testing::Test {
  protected:
    TaskLibraryStore& store() {
        if (!store_) store_.emplace(clock, folder.path("Task Library"));
        return *store_;
    }
    void restart() { store_.reset(); }

    VantleTaskRecord save(uint number, const QString& title = {}) {
        clock.advance(std::chrono::milliseconds(1500));
        return runAsync(store().saveBuiltBundle(builtBundle(folder.path(), number), title,
                                                VantleTaskTitleOrigin::userProvided,
                                                VantleDeliveryContext{.targetFilePath = u"/home/ada/Stock.ods"_s}));
    }
    VantleTaskRecord revise(uint source, uint number, const QString& title = {}) {
        clock.advance(std::chrono::milliseconds(1500));
        return runAsync(
            store().saveDerivedBundle(revisedBundle(folder.path(), number, title), taskID(source), std::nullopt));
    }

    std::vector<uint> shown() {
        std::vector<uint> numbers;
        for (const VantleTaskRecord& record : store().records()) numbers.push_back(record.id.data1);
        return numbers;
    }
    QString zipOf(uint number) const { return u"Task Library/"_s + VantleTaskRecord::archiveName(taskID(number)); }
    QString sidecarOf(uint number) const { return u"Task Library/"_s + uuidText(taskID(number)) + u".record.json"_s; }
    void addByHand(const VantleTaskRecord& record) const {
        folder.write(u"Task Library/"_s + record.zipFileName, "PK");
        folder.write(sidecarOf(record.id.data1), writeJson(toJson(record)));
    }

    const TemporaryFolder folder;
    FakeClock clock;

  private:
    std::optional<TaskLibraryStore> store_;
};

}  // namespace

TEST_F(TaskLibrary, KeepsTasksInTheOrderOfTheUser) {
    for (const uint number : {1, 2, 3}) save(number);
    store().setPinned(taskID(1), true);
    save(4);
    store().moveTasks(false, {0}, 3);
    EXPECT_THAT(shown(), ElementsAre(1, 3, 2, 4));

    const std::vector<VantleTaskRecord> records = store().records();
    const TaskLibraryLayout layout = store().layout();
    restart();
    EXPECT_EQ(store().records(), records);
    EXPECT_EQ(store().layout(), layout);
    EXPECT_EQ(store().zipPath(taskID(4)), folder.path(zipOf(4)));

    struct stat status;
    ::stat(folder.path(zipOf(4)).toUtf8().constData(), &status);
    EXPECT_EQ(status.st_mode & 07777, 0400);
    EXPECT_THAT(QDir(folder.path("Task Library")).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot),
                testing::SizeIs(4 * 2 + 2));
}

TEST_F(TaskLibrary, DescribesNewTasksAndRevisions) {
    const VantleTaskRecord first = save(0xABCDEF12, u" \n "_s);
    EXPECT_EQ(first.title, u"Vantle ABCDEF12"_s);
    EXPECT_EQ(first.revisionNumber, 1);
    EXPECT_EQ(first.parentTaskID, std::nullopt);

    const VantleTaskRecord second = revise(0xABCDEF12, 2, u" Report\n"_s);
    EXPECT_EQ(second.title, u"Report"_s);
    EXPECT_EQ(second.revisionNumber, 2);
    EXPECT_EQ(second.parentTaskID, first.id);
    EXPECT_EQ(second.titleOrigin, VantleTaskTitleOrigin::userProvided);
    ASSERT_TRUE(first.deliveryContext);
    EXPECT_EQ(second.deliveryContext, first.deliveryContext);
    EXPECT_EQ(revise(2, 3).title, u"Report"_s);
    EXPECT_THAT(shown(), ElementsAre(3, 2, 0xABCDEF12));
    EXPECT_EQ(folder.read(zipOf(3)), "3");
}

TEST_F(TaskLibrary, RefusesWhatWouldLoseSomething) {
    save(1);
    save(2);
    const auto before = folder.snapshot();
    const auto unchanged = [&](const char* what) {
        EXPECT_THAT(shown(), ElementsAre(2, 1)) << what;
        EXPECT_EQ(folder.snapshot(), before) << what;
    };

    EXPECT_THROW(save(1), VantleBundleError);
    EXPECT_THROW(revise(2, 1), VantleBundleError);
    unchanged("taken identity");
    EXPECT_THROW(revise(7, 2), TaskLibraryError);
    unchanged("unknown source");

    VantleBundleResult bundle = builtBundle(folder.path(), 2);
    bundle.bundleID = taskID(3);
    VantleBundleRevisionResult revision = revisedBundle(folder.path(), 2, {});
    revision.bundleID = taskID(3);
    const auto save = [&] {
        runAsync(store().saveBuiltBundle(bundle, {}, VantleTaskTitleOrigin::automatic, std::nullopt));
    };
    const auto revise = [&] { runAsync(store().saveDerivedBundle(revision, taskID(1), std::nullopt)); };
    revision.zipPath = folder.path(zipOf(2));
    EXPECT_EQ(failureTextOf(revise), TaskLibraryError::revisionStagingMustBeOutsideLibrary().message());
    bundle.zipPath = revision.zipPath = folder.path("nothing.zip");
    EXPECT_EQ(failureTextOf(save), TaskLibraryError::bundleMissing(bundle.zipPath).message());
    EXPECT_EQ(failureTextOf(revise), TaskLibraryError::bundleMissing(bundle.zipPath).message());
    unchanged("unusable ZIP");

    store().setMutatingRecoveryTransaction(true);
    EXPECT_THROW(save(), RecoveryStoreError);
    EXPECT_THROW(revise(), RecoveryStoreError);
    EXPECT_THROW(store().setPinned(taskID(1), true), RecoveryStoreError);
    EXPECT_THROW(store().moveTasks(false, {0}, 2), RecoveryStoreError);
    store().setMutatingRecoveryTransaction(false);
    unchanged("busy");

    EXPECT_EQ(failureTextOf([&] { store().moveTasks(false, {0}, 3); }),
              u"Task Library rejected an invalid list move: destination 3 is outside a group containing 2 tasks"_s);
    EXPECT_THROW(store().moveTasks(false, {2}, 0), TaskLibraryError);
    EXPECT_THROW(store().moveTasks(true, {0}, 0), TaskLibraryError);
    EXPECT_THROW(store().setPinned(taskID(3), true), TaskLibraryError);
    unchanged("impossible places");
}

TEST_F(TaskLibrary, SavesAfterATaskThatIsOnItsWayIntoTheTrash) {
    save(1);
    AsyncScope scope;
    std::optional<AsyncResult<VantleTaskRecord>> saved;
    scope.start([&]() -> Async<> {
        saved.emplace(
            co_await store()
                .saveBuiltBundle(builtBundle(folder.path(), 2), {}, VantleTaskTitleOrigin::automatic, std::nullopt)
                .result());
    });
    const auto beginWhileItIsCopied = [&] {
        store().setMutatingRecoveryTransaction(true);
        endBackgroundWork(0, patience);
    };
    QMetaObject::invokeMethod(&store(), beginWhileItIsCopied, Qt::QueuedConnection);
    runPendingEvents();
    EXPECT_THAT(shown(), ElementsAre(1));
    store().setMutatingRecoveryTransaction(false);
    waitUntil([&] { return saved.has_value(); });
    EXPECT_EQ(saved->error(), nullptr);
    EXPECT_THAT(shown(), ElementsAre(2, 1));
}

TEST_F(TaskLibrary, FindsEveryTaskInADamagedFolder) {
    for (const uint number : {1, 2, 3, 4, 5}) addByHand(taskRecord(number));
    folder.write("Task Library/library-index.json", "[{]");
    QFile::remove(folder.path(sidecarOf(2)));
    folder.write(sidecarOf(3), "{}");
    folder.write(sidecarOf(4), writeJson(toJson(taskRecord(1))));
    QFile::remove(folder.path(zipOf(5)));

    // None of these is a task.
    const QString lowerCase = VantleTaskRecord::archiveName(taskID(0xABC)).toLower();
    folder.write(u"Task Library/"_s + lowerCase, "PK");
    folder.makeLink(zipOf(6), folder.write("outside.zip", "PK"));
    folder.makeFolder(zipOf(7));
    VantleTaskRecord astray = taskRecord(8);
    astray.zipFileName = u"../outside.zip"_s;
    folder.write(sidecarOf(8), writeJson(toJson(astray)));

    // A killed process left the first two.
    folder.write("Task Library/.5B0C8C7E-0D5B-4C53-9F3E-6D2E5B3C1A00.partial", "half");
    folder.write("Task Library/.5B0C8C7E-0D5B-4C53-9F3E-6D2E5B3C1A01.partial/half");
    folder.write("Task Library/.partial", "kept");

    EXPECT_THAT(shown(), testing::UnorderedElementsAre(1, 2, 3, 4));
    EXPECT_EQ(store().records().back(), taskRecord(1));
    const VantleTaskRecord& orphan = store().records().front();
    EXPECT_EQ(orphan.title, u"Recovered Vantle 0000000"_s + QString::number(orphan.id.data1));
    EXPECT_EQ(orphan.completeness, SessionCompleteness::invalid);
    EXPECT_EQ(orphan.byteSize, 2);
    EXPECT_EQ(fromJson<VantleTaskRecord>(folder.read(sidecarOf(orphan.id.data1))), orphan);

    const auto files = folder.snapshot();
    for (const QString& kept :
         {u"Task Library/"_s + lowerCase, zipOf(6), zipOf(7), sidecarOf(5), sidecarOf(8), u"Task Library/.partial"_s}) {
        EXPECT_TRUE(files.contains(kept)) << kept.toStdString();
    }
    EXPECT_FALSE(files.contains(u"Task Library/.5B0C8C7E-0D5B-4C53-9F3E-6D2E5B3C1A00.partial"_s));
    EXPECT_FALSE(files.contains(u"Task Library/.5B0C8C7E-0D5B-4C53-9F3E-6D2E5B3C1A01.partial"_s));
    const std::vector<VantleTaskRecord> records = store().records();
    const auto index = Files::identity(folder.path("Task Library/library-index.json"));
    restart();
    EXPECT_EQ(store().records(), records);
    EXPECT_EQ(Files::identity(folder.path("Task Library/library-index.json")), index) << "nothing new to write";
}

TEST_F(TaskLibrary, GivesATaskItsPlaceAgainThatWasAwayForAWhile) {
    for (const uint number : {1, 2, 3}) save(number);
    store().setPinned(taskID(1), true);
    QFile::rename(folder.path(zipOf(1)), folder.path("away"));
    restart();
    EXPECT_THAT(shown(), ElementsAre(3, 2));
    QFile::rename(folder.path("away"), folder.path(zipOf(1)));
    restart();
    EXPECT_THAT(shown(), ElementsAre(1, 3, 2));
    EXPECT_THAT(store().layout().pinnedTaskIDs, ElementsAre(taskID(1)));
}

TEST_F(TaskLibrary, TakesTheRecordThatAnotherProgramBringsAfterTheZIP) {
    folder.write(zipOf(1), "PK");
    EXPECT_THAT(shown(), ElementsAre(1));
    EXPECT_EQ(store().records()[0].title, u"Recovered Vantle 00000001");
    folder.write(sidecarOf(1), writeJson(toJson(taskRecord(1))));
    restart();
    EXPECT_THAT(store().records(), ElementsAre(taskRecord(1)));
}

TEST_F(TaskLibrary, FindsInTheZIPsWhatItsOwnFilesHaveLost) {
    folder.makeFolder("temporary");
    const SystemClock now;
    const auto inspect = [&](const QString& zip) {
        return std::make_shared<VantleBundleInspection>(VantleBundleInspector(folder.path("temporary")).inspect(zip));
    };
    const auto saveRevision = [&](const VantleTaskRecord& source, const QString& title) {
        VantleBundleDraft draft(inspect(*store().zipPath(source.id)));
        draft.setTitle(title);
        const auto revision =
            VantleBundleRevisionWriter(now, folder.path("temporary")).write(draft, folder.path("temporary/new"));
        return runAsync(store().saveDerivedBundle(revision, source.id, std::nullopt));
    };
    Demonstration recording(folder, u"Expenses"_s, u"en_GB"_s);
    recording.say(u"Copy the price of the flight into the report."_s);
    const VantleBundleResult built = VantleBundleBuilder(now, folder.path()).build(recording.finish());
    const VantleTaskRecord first =
        runAsync(store().saveBuiltBundle(built, u"Expenses"_s, VantleTaskTitleOrigin::userProvided, std::nullopt));
    const VantleTaskRecord second = saveRevision(first, u"Expenses of Ada"_s);
    saveRevision(second, u"差旅 expenses"_s);
    const std::vector<VantleTaskRecord> before = store().records();

    BundleFiles nameless = unpacked(folder.path(u"Task Library/"_s + first.zipFileName));
    QJsonObject manifest = parseJson(nameless[u"manifest.json"_s]).toObject();
    manifest[u"title"_s] = u" \u202E\n"_s;
    nameless[u"manifest.json"_s] = writeJson(manifest);
    nameless[u"large"_s] = QByteArray(100, 'x');
    folder.write(zipOf(1), packed(nameless));
    nameless[u"manifest.json"_s] = QByteArray(20 << 20, ' ');
    folder.write(zipOf(2), packed(nameless));

    const QString damaged = u"Task Library/%1.record.json"_s.arg(uuidText(first.id));
    for (const QString& name : {u"library-index.json"_s, u"library-layout.json"_s}) {
        folder.write(u"Task Library/"_s + name, "[{\"title\": \"Exp");
    }
    for (const VantleTaskRecord& record : before) {
        folder.write(u"Task Library/%1.record.json"_s.arg(uuidText(record.id)), "{\"title\": \"Exp");
    }
    restart();
    EXPECT_THAT(store().records(), testing::SizeIs(5)) << "at once, however long it takes to read them";
    waitUntil([&] { return store().find(first.id)->title == u"Expenses"; });
    const auto expectFound = [&] {
        std::vector<VantleTaskRecord> found = store().records();
        std::erase_if(found, [](const VantleTaskRecord& record) { return record.title.startsWith(u"Recovered"); });
        ASSERT_EQ(found.size(), 3);
        for (std::size_t i = 0; i < found.size(); ++i) {
            VantleTaskRecord expected = before[i];
            expected.titleOrigin.reset();             // a ZIP does not tell it
            expected.createdAt = found[i].createdAt;  // of the bundle, which is a little older than the task
            EXPECT_EQ(writeJson(toJson(found[i])), writeJson(toJson(expected)));
        }
    };
    expectFound();
    EXPECT_EQ(folder.read(damaged + u".damaged"_s), "{\"title\": \"Exp");
    EXPECT_EQ(folder.read("Task Library/library-index.json.damaged"), "[{\"title\": \"Exp");
    restart();
    expectFound();

    folder.write(damaged, writeJson(toJson(first)));
    restart();
    EXPECT_EQ(*store().find(first.id), first) << "another program has brought the record after the ZIP";
}

TEST_F(TaskLibrary, OneFileThatCannotBeWrittenHidesNoTask) {
    const QString outside = folder.write("outside", "mine");
    folder.write(zipOf(1), "PK");
    folder.write(zipOf(2), "PK");
    const QString sidecar = folder.makeLink(sidecarOf(1), outside);
    EXPECT_THAT(shown(), testing::SizeIs(2));

    const QString index = folder.path("Task Library/library-index.json");
    QFile::remove(index);
    EXPECT_EQ(failureTextOf([&] { store().reload(); }), TaskLibraryError::unsafeLibraryEntry(sidecar).message());
    EXPECT_TRUE(QFile::remove(index));
    folder.makeLink("Task Library/library-index.json", outside);
    EXPECT_EQ(failureTextOf([&] { store().reload(); }), TaskLibraryError::unsafeLibraryEntry(index).message());
    restart();
    ASSERT_TRUE(store().loadFailure());
    EXPECT_EQ(messageOf(store().loadFailure()), TaskLibraryError::unsafeLibraryEntry(index).message());

    EXPECT_THAT(shown(), testing::SizeIs(2));
    EXPECT_EQ(folder.read("outside"), "mine");
}

TEST_F(TaskLibrary, ForgetsNothingWhileTheDiskFails) {
    addByHand(taskRecord(1));
    withFailingCall(SYS_pread64, EIO, [&] {
        const TaskLibraryStore failing(clock, folder.path("Task Library"));
        EXPECT_THAT(failing.records(), IsEmpty());
    });
    EXPECT_THAT(store().records(), ElementsAre(taskRecord(1)));
}

TEST_F(TaskLibrary, KeepsTheOrderOfTheUserWhenItCanNotBeReadAtFirst) {
    for (const uint number : {1, 2, 3}) save(number);
    store().setPinned(taskID(1), true);
    std::optional<TaskLibraryStore> library;
    withFailingCall(SYS_pread64, EIO, [&] { library.emplace(clock, folder.path("Task Library")); });
    library->setPinned(taskID(2), true);
    EXPECT_THAT(library->layout().pinnedTaskIDs, ElementsAre(taskID(2), taskID(1)));
}

TEST_F(TaskLibrary, RecognisesTitlesThatItGaveItself) {
    const std::pair<QString, bool> titles[] = {{u"Dec 25, 14:30 Vantle"_s, true},
                                               {u"12月25日 14:30 栖递"_s, true},
                                               {u"Dec 25 14:30 Vantle"_s, false},
                                               {u"My Dec 25, 14:30 Vantle"_s, false}};
    uint number = 0;
    for (const auto& [title, isAutomatic] : titles) {
        VantleTaskRecord record = taskRecord(++number);
        record.title = title;
        addByHand(record);
    }
    for (const VantleTaskRecord& record : store().records()) {
        const bool isAutomatic = titles[record.id.data1 - 1].second;
        EXPECT_EQ(record.titleOrigin, isAutomatic ? std::optional(VantleTaskTitleOrigin::automatic) : std::nullopt);
        EXPECT_EQ(fromJson<VantleTaskRecord>(folder.read(sidecarOf(record.id.data1))), record);
    }
}

TEST_F(TaskLibrary, TakesABundleThatLiesInItsPlace) {
    save(1);
    VantleBundleResult bundle = builtBundle(folder.path(), 2);
    bundle.zipPath = folder.write(zipOf(2), "2");
    const auto take = [&] {
        return runAsync(store().saveBuiltBundle(bundle, u"Taken"_s, VantleTaskTitleOrigin::userProvided, std::nullopt));
    };
    EXPECT_EQ(take().title, u"Taken"_s);
    EXPECT_THAT(shown(), ElementsAre(2, 1));

    bundle.bundleID = taskID(3);
    bundle.zipPath = folder.write(zipOf(3), "3");
    folder.makeLink(sidecarOf(3), folder.path("outside"));
    EXPECT_EQ(take().title, u"Recovered Vantle 00000003"_s);
    EXPECT_THAT(shown(), ElementsAre(3, 2, 1));
}

TEST_F(TaskLibrary, WorksBehindALink) {
    folder.makeFolder("other disk");
    folder.makeLink("Task Library", folder.path("other disk"));
    save(1);
    restart();
    EXPECT_THAT(shown(), ElementsAre(1));
}

/// Its index is read in parts, which end where one record as we write it does.
TEST_F(TaskLibrary, ReadsALongIndexWhoeverWroteIt) {
    const TaskLibraryFolder library(folder.makeFolder(u"Task Library"));
    std::vector<VantleTaskRecord> tasks;
    for (uint number = 1; number <= 1000; ++number) {
        tasks.push_back({.id = taskID(number),
                         .title = u"},\n{ %1"_s.arg(number),
                         .createdAt = Date(std::chrono::hours(100'000 - number)),
                         .zipFileName = VantleTaskRecord::archiveName(taskID(number)),
                         .deliveryContext = VantleDeliveryContext{.targetFilePath = u"/home/ada/Stock.ods"_s}});
    }
    library.persistIndex(tasks);
    EXPECT_TRUE(library.loadIndex() == tasks);

    const QString index = u"Task Library/library-index.json"_s;
    const QByteArray text = InputFile(folder.path(index)).readAll(10 << 20);
    for (const QByteArray indentation : {"", " ", "    "}) {
        folder.write(index, QByteArray(text).replace("  ", indentation));
        EXPECT_TRUE(library.loadIndex() == tasks) << indentation.size();
    }
    folder.write(index, text.first(text.size() - 9));
    EXPECT_FALSE(library.loadIndex());
}

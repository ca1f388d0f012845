#include "Bundle/Library/TaskLibraryRecovery.h"
#include "Core/Files/VantleFileHash.h"
#include "Core/Json/JsonRecord.h"
#include "Support/FakeClock.h"
#include "Support/LibraryTasks.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;

namespace {

class WrittenArchivesTest : public testing::Test {
  protected:
    void restart() {
        recovery.reset();
        library.emplace(clock, folder.path("Task Library"), false, WrittenArchives(list));
        recovery.emplace(*library, trash);
    }
    void save(uint number) {
        runAsync(library->saveBuiltBundle(builtBundle(folder.path(), number), u"Task"_s,
                                          VantleTaskTitleOrigin::userProvided, std::nullopt));
    }
    QString archive(uint number) const { return u"Task Library/"_s + VantleTaskRecord::archiveName(taskID(number)); }
    /// As somebody gives it away: with a record that says what ours say.
    void addForeign(uint number, const QByteArray& content) const {
        VantleTaskRecord record = taskRecord(number);
        record.titleOrigin = VantleTaskTitleOrigin::userProvided;
        folder.write(archive(number), content);
        folder.write(u"Task Library/"_s + TaskLibraryFolder::sidecarName(record.id), writeJson(toJson(record)));
    }
    /// The tasks whose ZIPs the library has written.
    std::set<uint> written() const {
        std::set<uint> numbers;
        for (const VantleTaskRecord& task : library->records()) {
            const QString sha256 = VantleFileHash::hexDigest(*library->zipPath(task.id));
            if (library->hasWritten(task.id, sha256)) numbers.insert(task.id.data1);
        }
        return numbers;
    }

    const TemporaryFolder folder;
    const QString list = folder.path("written.json");
    FakeClock clock;
    const Date now{std::chrono::seconds(1'750'000'000)};
    std::shared_ptr<RecoveryStore> trash =
        std::make_shared<RecoveryStore>(folder.path("trash"), folder.makeFolder("temporary"));
    std::optional<TaskLibraryStore> library;
    std::optional<TaskLibraryRecovery> recovery;
};

}  // namespace

TEST_F(WrittenArchivesTest, NoFileThatComesIntoTheLibraryPassesForOneOfItsOwn) {
    restart();
    runAsync(library->recognizeWritten());
    save(1);
    save(2);
    addForeign(3, "3");
    addForeign(4, "1");
    folder.write(archive(5), "5");
    QFile::remove(folder.path(archive(2)));
    folder.write(archive(2), "2, as somebody gave it back");
    for (int start = 0; start < 2; ++start) {
        restart();
        runAsync(library->recognizeWritten());
        EXPECT_EQ(library->records().size(), 5);
        EXPECT_THAT(written(), testing::ElementsAre(1, 4)) << "the fourth is the first, byte for byte";
    }
    // It stays a stranger on its way through the trash, and what comes back from a backup does not become one.
    const QUuid entry = runAsync(recovery->moveToRecovery({taskID(3)}, now)).at(taskID(3)).take().id;
    runAsync(recovery->restoreFromRecovery(entry, now));
    QFile::remove(folder.path(archive(2)));
    folder.write(archive(2), "2");
    EXPECT_THAT(written(), testing::ElementsAre(1, 2, 4));
}

TEST_F(WrittenArchivesTest, ALibraryThatIsOlderThanTheListKnowsItsTasks) {
    restart();
    save(1);
    save(2);
    folder.write(archive(3), "3");
    const QUuid entry = runAsync(recovery->moveToRecovery({taskID(2)}, now)).at(taskID(2)).take().id;
    QFile::remove(list);
    restart();
    EXPECT_THAT(written(), testing::ElementsAre(1)) << "nobody waits until all is read";
    runAsync(library->recognizeWritten());
    EXPECT_THAT(written(), testing::ElementsAre(1));
    runAsync(recovery->restoreFromRecovery(entry, now));
    addForeign(4, "4");
    restart();
    EXPECT_THAT(written(), testing::ElementsAre(1, 2));
}

TEST_F(WrittenArchivesTest, AListThatNoLibraryCouldHaveIsNotRead) {
    folder.write("written.json", "[\"1\"" + QByteArray(100 << 20, ' ') + "]");
    EXPECT_FALSE(WrittenArchives(list).hasBegun());
}

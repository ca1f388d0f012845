#include "Bundle/Library/TaskLibraryRecovery.h"
#include "Core/Files/InputFile.h"
#include "Core/Json/JsonRecord.h"
#include "Support/FakeClock.h"
#include "Support/Interruption.h"
#include "Support/LibraryTasks.h"
#include "Support/RunAsync.h"

#include <gtest/gtest.h>

namespace {

const Date now{std::chrono::seconds(1'750'000'000)};

/// A library and a trash that a process has just opened.
struct Stores {
    explicit Stores(const QString& folder)
        : library(clock, folder + QStringLiteral("/Task Library")),
          trash(std::make_shared<RecoveryStore>(folder + QStringLiteral("/Recovery Trash"), folder)),
          recovery(library, trash) {}

    void moveToTrash(const std::set<QUuid>& tasks, Date at) { runAsync(recovery.moveToRecovery(tasks, at)); }
    QUuid firstEntry() { return trash->entries(now).at(0).id; }

    FakeClock clock;
    TaskLibraryStore library;
    std::shared_ptr<RecoveryStore> trash;
    TaskLibraryRecovery recovery;
};

/// The tasks of the library in their order, and those in the trash, with their ZIPs.
QString stateOf(const QString& folder) {
    Stores stores(folder);
    runAsync(stores.recovery.reconcileRecoveryTransactions());
    QByteArray state = writeJson(toJson(stores.library.layout().pinnedTaskIDs));
    for (const VantleTaskRecord& record : stores.library.records()) {
        state += '\n' + writeJson(toJson(record)) + InputFile(*stores.library.zipPath(record.id)).readAll(100);
    }
    for (const RecoveryEntrySummary& entry : stores.trash->entries(now)) {
        state += "\nin the trash: " + InputFile(stores.trash->workBundleArchive(entry.id)).readAll(100);
    }
    return QString::fromUtf8(state);
}

void prepare(const QString& folder) {
    Stores stores(folder);
    for (const uint number : {1, 2, 3}) {
        runAsync(stores.library.saveBuiltBundle(builtBundle(folder, number), QStringLiteral("Task"),
                                                VantleTaskTitleOrigin::userProvided, std::nullopt));
    }
    stores.library.setPinned(taskID(2), true);
    stores.moveToTrash({taskID(2)}, now - std::chrono::hours(1));
}

void expectWholeOrNothingOf(const std::function<void(Stores&)>& work) {
    expectWholeOrNothing({
        .prepare = prepare,
        .run =
            [&](const QString& folder) {
                Stores stores(folder);
                work(stores);
            },
        .state = stateOf,
    });
}

}  // namespace

TEST(TaskLibraryRecoveryInterruption, MovingATaskIntoTheTrash) {
    expectWholeOrNothingOf([](Stores& stores) { stores.moveToTrash({taskID(1)}, now); });
}

TEST(TaskLibraryRecoveryInterruption, MovingSeveralTasksIntoTheTrash) {
    const std::set<QUuid> chosen{taskID(1), taskID(3)};
    expectAlwaysFinished({
        .prepare = prepare,
        .run = [&](const QString& folder) { Stores(folder).moveToTrash(chosen, now); },
        .state =
            [&](const QString& folder) {
                Stores stores(folder);
                runAsync(stores.recovery.reconcileRecoveryTransactions());
                stores.moveToTrash(stores.library.taskIDs(), now);
                QStringList state{QString::number(stores.library.records().size())};
                for (const RecoveryEntrySummary& entry : stores.trash->entries(now)) {
                    state += QString::fromUtf8(InputFile(stores.trash->workBundleArchive(entry.id)).readAll(100));
                }
                state.sort();
                return state.join(u'\n');
            },
    });
}

TEST(TaskLibraryRecoveryInterruption, RestoringATask) {
    expectWholeOrNothingOf(
        [](Stores& stores) { runAsync(stores.recovery.restoreFromRecovery(stores.firstEntry(), now)); });
}

TEST(TaskLibraryRecoveryInterruption, DeletingATaskForGood) {
    expectWholeOrNothingOf([](Stores& stores) { stores.trash->permanentlyDelete({stores.firstEntry()}); });
}

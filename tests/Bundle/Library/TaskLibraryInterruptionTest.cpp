#include "Bundle/Library/TaskLibraryStore.h"
#include "Core/Files/InputFile.h"
#include "Core/Json/JsonRecord.h"
#include "Support/FakeClock.h"
#include "Support/Interruption.h"
#include "Support/LibraryTasks.h"
#include "Support/RunAsync.h"

#include <gtest/gtest.h>

namespace {

/// A library that a process has just opened.
struct Library {
    explicit Library(const QString& folder) : folder(folder), store(clock, folder + QStringLiteral("/Task Library")) {}

    void save(uint number) {
        runAsync(store.saveBuiltBundle(builtBundle(folder, number), QStringLiteral("Task"),
                                       VantleTaskTitleOrigin::userProvided, std::nullopt));
    }

    QString folder;
    FakeClock clock;
    TaskLibraryStore store;
};

/// The tasks in their order, with all that is known of them, and their ZIPs.
QString stateOf(const QString& folder) {
    const Library library(folder);
    QString state = QString::fromUtf8(writeJson(toJson(library.store.layout().pinnedTaskIDs)));
    for (const VantleTaskRecord& record : library.store.records()) {
        const auto zip = library.store.zipPath(record.id);
        state += u'\n' + QString::fromUtf8(writeJson(toJson(record)) + (zip ? InputFile(*zip).readAll(100) : "no ZIP"));
    }
    return state;
}

void expectWholeOrNothingOf(const std::function<void(Library&)>& work) {
    expectWholeOrNothing({
        .prepare =
            [](const QString& folder) {
                Library library(folder);
                for (const uint number : {1, 2, 3}) library.save(number);
                library.store.setPinned(taskID(2), true);
            },
        .run =
            [&](const QString& folder) {
                Library library(folder);
                work(library);
            },
        .state = stateOf,
    });
}

}  // namespace

TEST(TaskLibraryInterruption, SavingABuiltBundle) {
    expectWholeOrNothingOf([](Library& library) { library.save(4); });
}

TEST(TaskLibraryInterruption, SavingARevision) {
    expectWholeOrNothingOf([](Library& library) {
        const VantleBundleRevisionResult bundle = revisedBundle(library.folder, 4, QStringLiteral("Revision"));
        runAsync(library.store.saveDerivedBundle(bundle, taskID(2), std::nullopt));
    });
}

TEST(TaskLibraryInterruption, MovingTasks) {
    expectWholeOrNothingOf([](Library& library) { library.store.moveTasks(false, {0}, 2); });
}

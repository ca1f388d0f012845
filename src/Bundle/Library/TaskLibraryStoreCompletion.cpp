#include "Bundle/Library/ArchiveRecords.h"
#include "Bundle/Library/TaskLibraryStore.h"
#include "Core/Async/Background.h"

void TaskLibraryStore::completeLater(const std::vector<VantleTaskRecord>& records,
                                     const std::optional<TaskLibraryLayout>& layout) {
    std::set<QUuid> madeUp;
    for (const VantleTaskRecord& record : records) {
        if (ArchiveRecords::isMadeUp(record)) madeUp.insert(record.id);
    }
    completion_.endAll();
    if (madeUp.empty()) return;
    completion_.start(complete(madeUp));
    unplaced_.merge(madeUp);
    if (layout) {
        for (const QUuid& id : layout->orderedTaskIDs) unplaced_.erase(id);
    }
}

Async<> TaskLibraryStore::complete(std::set<QUuid> taskIDs) {
    const auto read = [folder = folder_, taskIDs](const std::stop_token& stop) {
        std::vector<VantleTaskRecord> found;
        for (const QUuid& id : taskIDs) {
            StopCheck{stop}();
            if (auto record = ArchiveRecords::read(id, folder.archivePath(id), stop)) found.push_back(*record);
        }
        return found;
    };
    const std::vector<VantleTaskRecord> found = co_await inBackground(read);
    co_await recoveryTransactionEnd();
    const std::vector<VantleTaskRecord> records = ArchiveRecords::completed(records_, found);
    if (records == records_) co_return;
    TaskLibraryLayout layout = layout_;
    std::erase_if(layout.orderedTaskIDs, [this](const QUuid& id) { return unplaced_.contains(id); });
    layout = TaskLibraryOrder::sanitizedLayout(layout, records);
    // What can't be written now is read from the ZIPs again at the next start.
    ignoringErrors([&] {
        for (const VantleTaskRecord& record : records) {
            if (*find(record.id) != record) folder_.writeSidecar(record, Storage::temporary);
        }
        folder_.persistIndex(records);
        folder_.persistLayout(layout);
    });
    unplaced_.clear();
    show(layout, records);
}

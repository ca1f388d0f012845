#include "Bundle/Library/TaskLibraryStore.h"
#include "Core/Files/OutputFile.h"
#include "Core/Json/JsonRecord.h"

#include <cstdio>

namespace {

/// Tasks as people have them, with every part of a record.
void makeLibrary(const TaskLibraryFolder& folder, uint count) {
    for (uint i = 0; i < count; ++i) {
        VantleTaskRecord record;
        record.id = QUuid::createUuidV5(QUuid(), QByteArray::number(i));  // consecutive ones make hash tables slow
        record.title = QStringLiteral("每周报销 Expense report %1").arg(i);
        record.createdAt = Date(std::chrono::hours(400'000 + i));
        record.zipFileName = VantleTaskRecord::archiveName(record.id);
        record.byteSize = 12'345'678;
        record.sessionDurationMs = 180'000;
        record.deliveryContext = VantleDeliveryContext{
            .workspacePath = QStringLiteral("/home/me/Documents/Reports"),
            .targetFilePath = QStringLiteral("/home/me/Documents/Reports/2025/Expenses.ods"),
            .targetLocatorHints = {{QStringLiteral("locator.1.kind"), QStringLiteral("file")},
                                   {QStringLiteral("locator.1.value"), QStringLiteral("Expenses.ods")}},
            .observedContextRefs = {QStringLiteral("context-1")}};
        record.bundleFormatVersion = QStringLiteral("6.2.0");
        record.revisionNumber = 1;
        record.titleOrigin = VantleTaskTitleOrigin::userProvided;
        Files::writeNew(folder.archivePath(record.id), "PK", Storage::temporary);
        Files::writeNew(folder.sidecarPath(record.id), writeJson(toJson(record), JsonStyle::indented),
                        Storage::temporary);
    }
}

}  // namespace

/// Opens the task library in a folder and says how many tasks it has. With a number, it makes so many there first.
int main(int count, char** arguments) {
    const QString folder = QString::fromLocal8Bit(arguments[1]);
    if (count == 3) makeLibrary(TaskLibraryFolder(folder), QByteArray(arguments[2]).toUInt());
    SystemClock clock;
    std::printf("%zu\n", TaskLibraryStore(clock, folder).records().size());
}

#include "Bundle/Library/TaskLibraryScan.h"

#include "Bundle/Library/ArchiveRecords.h"
#include "Bundle/Library/TaskLibraryOrder.h"
#include "Core/Files/FileError.h"
#include "Core/Files/Folders.h"
#include "Core/Text/Regex.h"
#include "Core/Uuid.h"

#include <future>

using namespace Qt::StringLiterals;

namespace {

/// The titles that the application gave by itself before records told so.
bool isAutomaticTitle(const QString& title) {
    static const Regex chinese(u"^\\d{1,2}月\\d{1,2}日 \\d{2}:\\d{2} 栖递$");
    static const Regex english(u"^[A-Z][a-z]{2} \\d{1,2}, \\d{2}:\\d{2} Vantle$");
    return chinese.isIn(title) || english.isIn(title);
}

}  // namespace

TaskLibraryScan::TaskLibraryScan(const TaskLibraryFolder& folder, Date now) : folder_(folder) {
    auto loading = std::async(std::launch::async, [&folder] { return folder.loadIndex(); });
    std::vector<QUuid> sidecars;
    for (const auto& [name, kind] : Files::entries(folder.rootDirectory())) {
        const auto id = uuidFromText(name.left(36));
        if (!id || kind != FileKind::file) continue;
        if (name == VantleTaskRecord::archiveName(*id)) archivesWithoutRecord_.insert(*id);
        if (name == TaskLibraryFolder::sidecarName(*id)) sidecars.push_back(*id);
    }

    // The sidecars repeat an index that can't be read.
    std::optional<std::vector<VantleTaskRecord>> stored;
    bool isIndexDamaged = false;
    ignoringErrors([&] {
        stored = loading.get();
        isIndexDamaged = !stored;
    });
    std::vector<VantleTaskRecord> index = stored.value_or(std::vector<VantleTaskRecord>());
    // Of two records with one id, the first in this order counts.
    TaskLibraryOrder::sortInLibraryOrder(index);
    // Of one whose ZIP was there first, as when another program copies the library, the sidecar may know more by now.
    const std::set<QUuid> withSidecar(sidecars.begin(), sidecars.end());
    std::erase_if(index, [&](const auto& record) {
        return withSidecar.contains(record.id) &&
               (ArchiveRecords::isMadeUp(record) || (ArchiveRecords::isFromArchive(record) && isReadable(record.id)));
    });
    records_.reserve(index.size());
    for (VantleTaskRecord& record : index) take(std::move(record));
    for (const QUuid& id : sidecars) {
        if (archivesWithoutRecord_.contains(id)) takeSidecar(id);
    }
    if (isIndexDamaged && !archivesWithoutRecord_.empty()) folder.keepDamagedIndex();
    for (const QUuid& id : QSet(archivesWithoutRecord_)) adopt(id, now);

    for (VantleTaskRecord& record : records_) inferTitleOrigin(record);
    TaskLibraryOrder::sortInLibraryOrder(records_);
    isIndexCurrent_ = stored == records_;
}

bool TaskLibraryScan::isReadable(const QUuid& id) const {
    bool isReadable = false;
    ignoringErrors([&] { isReadable = folder_.loadSidecar(id).has_value(); });
    return isReadable;
}

void TaskLibraryScan::take(VantleTaskRecord record) {
    if (!folder_.canonicalBundlePath(record) || !archivesWithoutRecord_.remove(record.id)) return;
    records_.push_back(std::move(record));
}

void TaskLibraryScan::takeSidecar(const QUuid& id) {
    try {
        if (auto record = folder_.loadSidecar(id)) take(*std::move(record));
    } catch (const FileError&) {
        // The next start may find it again. A record made up now would stay for good.
        archivesWithoutRecord_.remove(id);
        rememberFailure();
    }
}

void TaskLibraryScan::adopt(const QUuid& id, Date now) {
    const QString path = folder_.archivePath(id);
    if (!Files::isFile(path)) return;  // gone meanwhile
    const VantleTaskRecord record = ArchiveRecords::madeUp(id, path, now);
    take(record);
    folder_.keepDamagedSidecar(id);
    writeSidecar(record);
}

void TaskLibraryScan::inferTitleOrigin(VantleTaskRecord& record) {
    if (record.titleOrigin || !isAutomaticTitle(record.title)) return;
    record.titleOrigin = VantleTaskTitleOrigin::automatic;
    writeSidecar(record);
}

void TaskLibraryScan::writeSidecar(const VantleTaskRecord& record) {
    try {
        folder_.writeSidecar(record, Storage::temporary);
    } catch (const Error&) {
        rememberFailure();
    }
}

void TaskLibraryScan::rememberFailure() {
    if (!failure_) failure_ = std::current_exception();
}

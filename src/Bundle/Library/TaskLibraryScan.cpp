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

TaskLibraryScan::TaskLibraryScan(const TaskLibraryFolder& folder, Date now, bool isFirst) : folder_(folder) {
    auto loading = std::async(std::launch::async, [&folder] { return folder.loadIndex(); });
    const std::vector<FolderEntry> entries = Files::entries(folder.rootDirectory());
    if (isFirst) Files::removeUnfinished(folder.rootDirectory(), entries);
    QSet<QUuid> sidecars;
    for (const auto& [name, kind] : entries) {
        const auto id = uuidFromText(QStringView(name).left(36));
        if (!id || kind != FileKind::file) continue;
        if (name == VantleTaskRecord::archiveName(*id)) {
            archivesWithoutRecord_.insert(*id);
        } else if (name == TaskLibraryFolder::sidecarName(*id)) {
            sidecars.insert(*id);
        }
    }

    // The sidecars repeat an index that can't be read.
    std::optional<std::vector<VantleTaskRecord>> stored;
    bool isIndexDamaged = false;
    ignoringErrors([&] {
        stored = loading.get();
        isIndexDamaged = !stored;
    });
    if (stored) records_.swap(*stored);
    // Of two records with one id, the first in this order counts.
    TaskLibraryOrder::sortInLibraryOrder(records_);
    const auto superfluous = std::erase_if(records_, [&](const VantleTaskRecord& record) {
        return (sidecars.contains(record.id) && isOutdated(record)) || !claimArchive(record);
    });
    isIndexCurrent_ = stored && superfluous == 0 && archivesWithoutRecord_.isEmpty();
    for (const QUuid& id : std::as_const(sidecars)) {
        if (archivesWithoutRecord_.contains(id)) takeSidecar(id);
    }
    if (isIndexDamaged && !archivesWithoutRecord_.empty()) folder.keepDamagedIndex();
    for (const QUuid& id : QSet(archivesWithoutRecord_)) adopt(id, now);

    for (VantleTaskRecord& record : records_) inferTitleOrigin(record);
    TaskLibraryOrder::sortInLibraryOrder(records_);
}

bool TaskLibraryScan::isOutdated(const VantleTaskRecord& record) const {
    // Of one whose ZIP was there first, as when another program copies the library, the sidecar may know more by now.
    if (!ArchiveRecords::isFromArchive(record)) return false;
    std::optional<VantleTaskRecord> sidecar;
    ignoringErrors([&] { sidecar = folder_.loadSidecar(record.id); });
    return sidecar ? *sidecar != record : ArchiveRecords::isMadeUp(record);
}

bool TaskLibraryScan::claimArchive(const VantleTaskRecord& record) {
    return folder_.canonicalBundlePath(record) && archivesWithoutRecord_.remove(record.id);
}

void TaskLibraryScan::take(const VantleTaskRecord& record) {
    if (claimArchive(record)) records_.push_back(record);
}

void TaskLibraryScan::takeSidecar(const QUuid& id) {
    try {
        if (auto record = folder_.loadSidecar(id)) take(*record);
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
    isIndexCurrent_ = false;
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

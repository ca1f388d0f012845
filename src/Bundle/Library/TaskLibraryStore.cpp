#include "Bundle/Library/TaskLibraryStore.h"

#include "Bundle/Library/ArchiveRecords.h"
#include "Bundle/Library/TaskLibraryError.h"
#include "Bundle/Library/TaskLibraryOrder.h"
#include "Bundle/Library/TaskLibraryScan.h"
#include "Bundle/Trash/RecoveryStore.h"
#include "Bundle/Trash/RecoveryStoreError.h"
#include "Core/Async/Background.h"
#include "Core/Async/NextSignal.h"
#include "Core/Files/FileStatus.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Paths.h"
#include "Core/Files/VantleFileHash.h"
#include "Core/Models/Bundle/BundleManifest.h"
#include "Core/Models/Bundle/VantleBundleError.h"
#include "Core/Text/WhiteSpace.h"
#include "Core/Uuid.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

/// What a new task takes over from its bundle, a built or a revised one.
template <typename Result>
VantleTaskRecord recordOf(const Result& bundle, const QString& title, Date now) {
    return {.id = bundle.bundleID,
            .title = title,
            // As a date is stored, so that the record stays the same when it is read again.
            .createdAt = wholeSeconds(now),
            .zipFileName = VantleTaskRecord::archiveName(bundle.bundleID),
            .byteSize = bundle.byteSize,
            .completeness = bundle.completeness,
            .riskCount = bundle.riskCount,
            .sessionDurationMs = bundle.sessionDurationMs,
            .bundleFormatVersion = BundleManifest::Format().version};
}

QString normalizedTitle(const QString& title, const QString& fallback) {
    const QString trimmed = Text::trimmed(title);
    return trimmed.isEmpty() ? fallback : trimmed;
}

}  // namespace

TaskLibraryStore::TaskLibraryStore(Clock& clock, const QString& rootDirectory, bool hasTasks, WrittenArchives written)
    : clock_(clock), folder_(rootDirectory), written_(std::move(written)), hasTasks_(hasTasks) {
    loadFailure_ = AsyncResult<void>::of([this] { readFolder(true); }).error();
}

std::set<QUuid> TaskLibraryStore::taskIDs() const {
    std::set<QUuid> ids;
    for (const VantleTaskRecord& record : records_) ids.insert(record.id);
    return ids;
}

const VantleTaskRecord* TaskLibraryStore::find(const QUuid& id) const {
    const auto found = std::ranges::find(records_, id, &VantleTaskRecord::id);
    return found == records_.end() ? nullptr : &*found;
}

std::optional<QString> TaskLibraryStore::zipPath(const QUuid& id) const {
    const VantleTaskRecord* found = find(id);
    return found ? folder_.validatedExistingBundlePath(*found) : std::nullopt;
}

bool TaskLibraryStore::hasWritten(const QUuid& id, const QString& archiveSHA256) const {
    if (written_.hasBegun()) return written_.contains(archiveSHA256);
    const VantleTaskRecord* task = find(id);
    return task && !ArchiveRecords::isFromArchive(*task);
}

Async<> TaskLibraryStore::recognizeWritten() {
    if (written_.hasBegun() || loadFailure_) co_return;
    // Of a ZIP that was put into the folder, the library knows only what that tells.
    const auto read = [trash = trash_, folder = folder_, tasks = records_](const std::stop_token& stop) {
        std::set<QString> hashes;
        for (const VantleTaskRecord& task : tasks) {
            StopCheck{stop}();
            if (ArchiveRecords::isFromArchive(task)) continue;
            ignoringErrors([&] { hashes.insert(VantleFileHash::hexDigest(folder.archivePath(task.id), stop)); });
        }
        const auto deleted = trash ? trash->knownSnapshots() : std::vector<RecoveryWorkBundleSnapshot>();
        for (const RecoveryWorkBundleSnapshot& task : deleted) {
            if (!ArchiveRecords::isFromArchive(task.record)) hashes.insert(task.archiveSHA256);
        }
        return hashes;
    };
    written_.begin(co_await inBackground(read));
}

void TaskLibraryStore::beginAnew() {
    hasTasks_ = false;
    reload();
}

void TaskLibraryStore::reload() {
    loadFailure_ = AsyncResult<void>::of([this] { readFolder(false); }).error();
    if (loadFailure_) std::rethrow_exception(loadFailure_);
}

void TaskLibraryStore::readFolder(bool isFirst) {
    requireLibrary();
    Files::ensureFolder(folder_.rootDirectory());
    TaskLibraryScan scan(folder_, clock_.now(), isFirst);
    auto stored = AsyncResult<std::optional<TaskLibraryLayout>>::of([this] { return folder_.loadLayout(); });
    isLayoutUnread_ = stored.error() != nullptr;
    const std::optional<TaskLibraryLayout> storedLayout = isLayoutUnread_ ? layout_ : stored.take();
    completeLater(scan.records(), storedLayout);
    const TaskLibraryLayout layout = TaskLibraryOrder::sanitizedLayout(storedLayout, scan.records());
    show(layout, scan.takeRecords());
    if (!isLayoutUnread_ && storedLayout != layout_) {
        ignoringErrors([&] {
            // A task that is away for a while finds its place again. One that the user deletes loses it at once.
            const auto isAway = [&](const QUuid& id) { return !find(id); };
            if (!storedLayout || std::ranges::none_of(storedLayout->orderedTaskIDs, isAway)) {
                folder_.persistLayout(layout_);
            }
        });
    }
    if (!scan.isIndexCurrent()) folder_.persistIndex(records_);
    if (scan.failure()) std::rethrow_exception(scan.failure());
}

Async<VantleTaskRecord> TaskLibraryStore::saveBuiltBundle(VantleBundleResult bundle, QString title,
                                                          VantleTaskTitleOrigin titleOrigin,
                                                          std::optional<VantleDeliveryContext> deliveryContext) {
    prepareChange();
    if (!Files::isFile(bundle.zipPath)) throw TaskLibraryError::bundleMissing(bundle.zipPath);
    VantleTaskRecord record =
        recordOf(bundle, normalizedTitle(title, u"Vantle "_s + uuidText(bundle.bundleID).first(8)), clock_.now());
    record.deliveryContext = deliveryContext;
    record.revisionNumber = 1;
    record.titleOrigin = titleOrigin;
    if (Files::isSame(bundle.zipPath, folder_.archivePath(record.id))) co_return keepInPlace(record);

    const auto archive = co_await staged(bundle.zipPath);
    refuseTaken(record.id);
    install(record, *archive);
    co_return record;
}

Async<VantleTaskRecord> TaskLibraryStore::saveDerivedBundle(VantleBundleRevisionResult bundle, QUuid sourceTaskID,
                                                            std::optional<VantleTaskTitleOrigin> titleOrigin) {
    prepareChange();
    if (!find(sourceTaskID)) throw TaskLibraryError::taskNotFound(sourceTaskID);
    if (!Files::exists(bundle.zipPath)) throw TaskLibraryError::bundleMissing(bundle.zipPath);
    if (!Files::isFile(bundle.zipPath)) throw TaskLibraryError::unsafeLibraryEntry(bundle.zipPath);
    if (Files::isSame(Paths::parent(bundle.zipPath), folder_.rootDirectory())) {
        throw TaskLibraryError::revisionStagingMustBeOutsideLibrary();
    }

    // One that is on its way into the trash or back is in one of the three lists.
    std::vector<VantleTaskRecord> known = records_;
    std::ranges::copy(co_await tasksInTrash(), std::back_inserter(known));
    const auto archive = co_await staged(bundle.zipPath);
    std::ranges::copy(records_, std::back_inserter(known));
    // The source may be in the trash by now.
    const VantleTaskRecord* source = find(sourceTaskID);
    if (!source) throw TaskLibraryError::taskNotFound(sourceTaskID);
    if (find(bundle.bundleID)) throw VantleBundleError::outputAlreadyExists(folder_.archivePath(bundle.bundleID));
    refuseTaken(bundle.bundleID);
    VantleTaskRecord revision = recordOf(bundle, normalizedTitle(bundle.title, source->title), clock_.now());
    revision.deliveryContext = source->deliveryContext;
    revision.parentTaskID = source->id;
    revision.revisionNumber = source->nextRevisionNumber(known);
    revision.titleOrigin = titleOrigin ? titleOrigin : source->titleOrigin;
    install(revision, *archive);
    Q_EMIT revised(sourceTaskID, revision.id);
    co_return revision;
}

Async<std::vector<VantleTaskRecord>> TaskLibraryStore::tasksInTrash() const {
    if (!trash_) co_return {};
    auto tasks =
        co_await inBackground([trash = trash_](const std::stop_token&) { return trash->knownWorkBundles(); }).result();
    // A trash that can't be read keeps nobody from saving.
    co_return tasks.error() ? std::vector<VantleTaskRecord>() : tasks.take();
}

Async<std::unique_ptr<StagedArchive>> TaskLibraryStore::staged(QString zipPath) {
    Files::ensureFolder(folder_.rootDirectory());
    auto archive = co_await inBackground([zipPath, folder = folder_.rootDirectory()](std::stop_token stop) {
        return std::make_unique<StagedArchive>(zipPath, folder, stop);
    });
    co_await recoveryTransactionEnd();
    co_return archive;
}

Async<> TaskLibraryStore::recoveryTransactionEnd() {
    while (isMutatingRecoveryTransaction_) {
        co_await nextSignal(*this, &TaskLibraryStore::isMutatingRecoveryTransactionChanged);
    }
}

void TaskLibraryStore::refuseTaken(const QUuid& id) const {
    const QString path = folder_.archivePath(id);
    if (Files::exists(path)) throw VantleBundleError::outputAlreadyExists(path);
}

VantleTaskRecord TaskLibraryStore::keepInPlace(const VantleTaskRecord& record) {
    std::vector<VantleTaskRecord> records = TaskLibraryOrder::without(record.id, records_);
    records.push_back(record);
    try {
        folder_.writeSidecar(record);
        folder_.persistIndex(records);
    } catch (const Error&) {
        // The ZIP is in the library, so reading that may give the task all the same.
        ignoringErrors([this] { reload(); });
        if (const VantleTaskRecord* found = find(record.id)) return *found;
        throw;
    }
    showNew(record);
    return record;
}

void TaskLibraryStore::install(const VantleTaskRecord& record, StagedArchive& archive) {
    written_.add(archive.sha256());
    // Left by an attempt that was interrupted, or by a task whose ZIP has gone.
    folder_.removeSidecar(record.id);
    folder_.commitDerivedRecordTransaction(record, archive, TaskLibraryOrder::without(record.id, records_));
    showNew(record);
}

void TaskLibraryStore::showNew(const VantleTaskRecord& record) {
    std::vector<VantleTaskRecord> records = TaskLibraryOrder::without(record.id, records_);
    const TaskLibraryLayout others = TaskLibraryOrder::sanitizedLayout(layout_, records);
    records.push_back(record);
    show(record.parentTaskID ? TaskLibraryOrder::layoutByInsertingDerivedTask(record.id, *record.parentTaskID, others)
                             : TaskLibraryOrder::layoutByAddingNewTask(record.id, others),
         records);
    // Without it the next start finds the same place.
    ignoringErrors([this] { folder_.persistLayout(layout_); });
}

void TaskLibraryStore::setPinned(const QUuid& id, bool isPinned) {
    prepareChange();
    if (!find(id)) throw TaskLibraryError::taskNotFound(id);
    const TaskLibraryLayout current = TaskLibraryOrder::sanitizedLayout(layout_, records_);
    std::vector<QUuid> pinned = TaskLibraryOrder::pinnedIDs(current);
    std::vector<QUuid> unpinned = TaskLibraryOrder::unpinnedIDs(current);
    std::vector<QUuid>& from = isPinned ? unpinned : pinned;
    std::vector<QUuid>& to = isPinned ? pinned : unpinned;
    if (std::erase(from, id) == 0) return;
    to.insert(to.begin(), id);
    arrange(TaskLibraryOrder::makeLayout(pinned, unpinned));
}

void TaskLibraryStore::moveTasks(bool isPinned, const std::set<qsizetype>& fromOffsets, qsizetype toOffset) {
    prepareChange();
    const TaskLibraryLayout current = TaskLibraryOrder::sanitizedLayout(layout_, records_);
    std::vector<QUuid> pinned = TaskLibraryOrder::pinnedIDs(current);
    std::vector<QUuid> unpinned = TaskLibraryOrder::unpinnedIDs(current);
    std::vector<QUuid>& group = isPinned ? pinned : unpinned;
    const qsizetype count = std::ssize(group);
    if (toOffset < 0 || toOffset > count) {
        throw TaskLibraryError::invalidLayoutMove(
            u"destination %1 is outside a group containing %2 tasks"_s.arg(toOffset).arg(count));
    }
    if (!fromOffsets.empty() && (*fromOffsets.begin() < 0 || *fromOffsets.rbegin() >= count)) {
        throw TaskLibraryError::invalidLayoutMove(
            u"one or more source offsets are outside a group containing %1 tasks"_s.arg(count));
    }
    group = TaskLibraryOrder::moved(group, fromOffsets, toOffset);
    const TaskLibraryLayout next = TaskLibraryOrder::makeLayout(pinned, unpinned);
    if (next != current) arrange(next);
}

void TaskLibraryStore::arrange(const TaskLibraryLayout& layout) {
    folder_.persistLayout(layout);
    unplaced_.clear();
    show(layout, records_);
}

void TaskLibraryStore::show(const TaskLibraryLayout& layout, std::vector<VantleTaskRecord> records) {
    std::vector<VantleTaskRecord> ordered = TaskLibraryOrder::orderedRecords(layout, std::move(records));
    const bool isOtherLayout = layout != layout_;
    const bool areOtherRecords = ordered != records_;
    layout_ = layout;
    records_ = std::move(ordered);
    hasTasks_ = !records_.empty();
    if (isOtherLayout) Q_EMIT layoutChanged();
    if (areOtherRecords) Q_EMIT recordsChanged();
}

void TaskLibraryStore::prepareChange() {
    if (isMutatingRecoveryTransaction_) throw RecoveryStoreError(RecoveryStoreError::Kind::busy);
    readAgain();
}

/// Before the first change replaces the order that the user has made.
void TaskLibraryStore::readAgain() {
    if (isLayoutUnread_ || (loadFailure_ && records_.empty())) ignoringErrors([this] { reload(); });
    requireLibrary();
}

/// A task that is put where the library's disk belongs can't be seen any more when that is back.
void TaskLibraryStore::requireLibrary() const {
    if (hasTasks_ && !folder_.isLibrary()) throw TaskLibraryError::libraryAbsent(folder_.rootDirectory());
}

void TaskLibraryStore::setMutatingRecoveryTransaction(bool isMutating) {
    if (isMutating == isMutatingRecoveryTransaction_) return;
    if (isMutating) readAgain();
    isMutatingRecoveryTransaction_ = isMutating;
    Q_EMIT isMutatingRecoveryTransactionChanged();
}

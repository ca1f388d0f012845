#include "Bundle/Jobs/BackgroundWorkStore.h"

#include "Bundle/Jobs/StoreFile.h"
#include "Bundle/Trash/RecoveryStoreError.h"
#include "Core/Files/FileError.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Move.h"
#include "Core/Files/Paths.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Uuid.h"

#include <algorithm>

namespace {

constexpr qint64 maximumBytes = (16 << 20) - 1;
constexpr JsonDates dates = JsonDates::secondsSince2001;

void pauseActive(BackgroundWorkJob& job) {
    if (isActive(job.phase)) job.phase = BackgroundWorkJob::Phase::paused;
}

}  // namespace

BackgroundWorkStore::BackgroundWorkStore(const QString& directory) : directory_(Paths::clean(directory)) {
    try {
        directory_ = Paths::resolved(directory);
        ignoringErrors([this] { Files::removeUnfinished(directory_); });
        try {
            load();
        } catch (const FileError&) {
            throw;
        } catch (const Error&) {
            setDamagedFileAside();
        }
    } catch (const Error&) {
        loadFailure_ = std::current_exception();
    }
}

BackgroundWorkJob::Phase BackgroundWorkStore::endWithResult(const BackgroundWorkJob& job) {
    const bool isFlawed = job.errorMessage && job.errorCategory != u"paused";
    return isFlawed ? BackgroundWorkJob::Phase::failed : BackgroundWorkJob::Phase::completed;
}

std::vector<BackgroundWorkJob> BackgroundWorkStore::jobs() const {
    const std::scoped_lock lock(mutex_);
    requireLoaded();
    return jobs_;
}

void BackgroundWorkStore::put(const BackgroundWorkJob& job) {
    const std::scoped_lock lock(mutex_);
    requireLoaded();
    std::vector<BackgroundWorkJob> jobs = jobs_;
    const auto known = std::ranges::find(jobs, job.id, &BackgroundWorkJob::id);
    if (known == jobs.end()) {
        jobs.push_back(job);
    } else {
        *known = job;
    }
    save(std::move(jobs));
}

void BackgroundWorkStore::remove(const std::set<QUuid>& ids) {
    const std::scoped_lock lock(mutex_);
    requireLoaded();
    std::vector<BackgroundWorkJob> jobs = jobs_;
    std::erase_if(jobs, [&](const BackgroundWorkJob& job) { return ids.contains(job.id); });
    if (jobs != jobs_) save(std::move(jobs));
}

void BackgroundWorkStore::pauseUnsaved(const std::set<QUuid>& taskIDs) {
    const std::scoped_lock lock(mutex_);
    for (BackgroundWorkJob& job : jobs_) {
        const bool isDone = isActive(job.phase) && job.resultID && taskIDs.contains(*job.resultID);
        pauseActive(job);
        if (isDone) job.phase = endWithResult(job);
    }
}

void BackgroundWorkStore::recordCommittedResults(const std::set<QUuid>& taskIDs) {
    const std::scoped_lock lock(mutex_);
    requireLoaded();
    std::vector<BackgroundWorkJob> jobs = jobs_;
    for (BackgroundWorkJob& job : jobs) {
        if (job.resultID && taskIDs.contains(*job.resultID)) job.committedResultID = job.resultID;
    }
    if (jobs != jobs_) save(std::move(jobs));
}

void BackgroundWorkStore::removeDone(const std::set<QUuid>& taskIDs) {
    const std::scoped_lock lock(mutex_);
    requireLoaded();
    std::vector<BackgroundWorkJob> jobs = jobs_;
    std::erase_if(jobs, [&](const BackgroundWorkJob& job) {
        const bool isCompleted = job.phase == BackgroundWorkJob::Phase::completed;
        if (isActive(job.phase) || !job.resultID || !(isCompleted || job.committedResultID)) return false;
        return !taskIDs.contains(*job.resultID) || (isCompleted && job.seenResultVersion == job.resultVersion);
    });
    if (jobs != jobs_) save(std::move(jobs));
}

void BackgroundWorkStore::removeUnneededFiles(const std::set<QUuid>& taskIDs) const {
    const std::scoped_lock lock(mutex_);
    requireLoaded();
    std::set<QUuid> needed;
    for (const BackgroundWorkJob& job : jobs_) {
        const bool isDone =
            job.phase == BackgroundWorkJob::Phase::completed || (job.resultID && taskIDs.contains(*job.resultID));
        if (isDone || (job.sourceTaskID && !taskIDs.contains(*job.sourceTaskID))) continue;
        needed.insert({job.id, job.requestOriginJobID.value_or(job.id)});
    }
    ignoringErrors([&] {
        for (const FolderEntry& entry : Files::entries(directory_)) {
            const std::optional<QUuid> owner =
                uuidFromText(entry.path.first(std::min<qsizetype>(36, entry.path.size())));
            if (!owner || needed.contains(*owner)) continue;
            ignoringErrors([&] { Files::remove(directory_ + u'/' + entry.path); });
        }
    });
}

QString BackgroundWorkStore::path() const { return directory_ + QStringLiteral("/jobs-v1.json"); }

void BackgroundWorkStore::load() {
    const std::optional<QByteArray> content = StoreFile::read(path(), maximumBytes);
    if (!content) return;
    auto jobs = fromJson<std::vector<BackgroundWorkJob>>(*content, dates);
    std::set<QUuid> ids;
    for (BackgroundWorkJob& job : jobs) {
        if (!ids.insert(job.id).second) throw RecoveryStoreError(RecoveryStoreError::Kind::unsafePath);
        pauseActive(job);
    }
    jobs_ = std::move(jobs);
}

/// Without it no recording could become a task any more.
void BackgroundWorkStore::setDamagedFileAside() {
    if (!Files::isFile(path())) throw RecoveryStoreError(RecoveryStoreError::Kind::unsafePath);
    const QString name = QStringLiteral("jobs-v1 damaged %1.json").arg(uuidText(QUuid::createUuid()).first(8));
    Files::move(path(), directory_ + u'/' + name);
    damagedFile_ = name;
}

void BackgroundWorkStore::requireLoaded() const {
    if (loadFailure_) std::rethrow_exception(loadFailure_);
}

void BackgroundWorkStore::save(std::vector<BackgroundWorkJob> jobs) {
    // Not behind a link, which is refused right afterwards.
    if (Paths::isResolved(directory_)) Files::ensureFolder(directory_);
    StoreFile::write(path(), writeJson(toJson(jobs, dates)), maximumBytes);
    jobs_ = std::move(jobs);
}

#include "App/Packaging/PackagingArtifactCleanup.h"

#include "Core/Error.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Move.h"
#include "Core/Files/Paths.h"
#include "Core/Uuid.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

constexpr auto builtZIPPrefix = "built-"_L1;

/// False when the folder holds a link, which could mean something else in another place.
bool hasOnlyFiles(const QString& folder) {
    return std::ranges::all_of(Files::contents(folder), [](const FolderEntry& entry) {
        return entry.kind == FileKind::file || entry.kind == FileKind::folder;
    });
}

}  // namespace

PackagingArtifactCleanup::PackagingArtifactCleanup(Folders folders, const QUuid& sessionID, Date now)
    : folders_(std::move(folders)),
      startedAt_(now),
      places_(folders_.captures, folders_.packagingRecovery),
      workingDirectory_(places_.captureFolder(sessionID)),
      recoveryDirectory_(places_.recoveryFolder(sessionID)),
      preservedEvidence_(places_.preservedFolder(sessionID)) {}

void PackagingArtifactCleanup::returnPreservedFiles() {
    const std::scoped_lock lock(mutex_);
    ignoringErrors([this] { Files::move(preservedEvidence_, workingDirectory_); });
    ignoringErrors([this] {
        for (const FolderEntry& entry : Files::entries(recoveryDirectory_)) {
            if (!entry.path.startsWith(builtZIPPrefix)) continue;
            const QString name = entry.path.mid(builtZIPPrefix.size());
            ignoringErrors(
                [&] { Files::move(recoveryDirectory_ + u'/' + entry.path, workingDirectory_ + u'/' + name); });
        }
    });
}

std::optional<QString> PackagingArtifactCleanup::preserveRawEvidence() {
    const std::scoped_lock lock(mutex_);
    if (!rawEvidence_) rawEvidence_ = moveRawEvidence();
    return *rawEvidence_;
}

std::optional<QString> PackagingArtifactCleanup::moveRawEvidence() const {
    if (!Files::exists(workingDirectory_)) return std::nullopt;
    ignoringErrors([&] {
        if (hasOnlyFiles(workingDirectory_)) moveToRecovery(workingDirectory_, preservedEvidence_);
    });
    return Files::exists(workingDirectory_) ? workingDirectory_ : preservedEvidence_;
}

PackagingBuiltZIPRecovery PackagingArtifactCleanup::preserveBuiltZIPReliably(const QString& builtZIP) {
    using enum PackagingBuiltZIPRecovery::Kind;
    const std::scoped_lock lock(mutex_);
    if (!Files::isFile(builtZIP)) return {.kind = unavailable};
    const QString preserved = recoveryDirectory_ + u'/' + builtZIPPrefix + Paths::fileName(builtZIP);
    ignoringErrors([&] {
        if (!Paths::isInsideResolved(builtZIP, folders_.taskLibrary)) moveToRecovery(builtZIP, preserved);
    });
    if (Files::exists(builtZIP)) return {.kind = original, .path = builtZIP};
    return {.kind = durable, .path = preserved};
}

void PackagingArtifactCleanup::moveToRecovery(const QString& path, const QString& preserved) const {
    Files::ensurePrivateFolder(folders_.packagingRecovery);
    Files::ensureFolder(recoveryDirectory_);
    Files::move(path, preserved);
    const std::optional<Date> date = Files::modificationDate(recoveryDirectory_);
    if (date && *date < startedAt_) Files::setModificationDate(recoveryDirectory_, startedAt_);
}

void PackagingArtifactCleanup::finishLibraryOwnership(const QString& temporaryZIP, const QString& libraryZIP) {
    const std::scoped_lock lock(mutex_);
    ignoringErrors([&] {
        if (!Files::isFile(libraryZIP) || !Paths::isInsideResolved(libraryZIP, folders_.taskLibrary)) return;
        removeTemporaryZIP(temporaryZIP);
        Files::removeFolder(workingDirectory_, folders_.captures);
    });
}

void PackagingArtifactCleanup::discardLateBuild(const VantleBundleResult& build) {
    const std::scoped_lock lock(mutex_);
    removeTemporaryZIP(build.zipPath);
}

void PackagingArtifactCleanup::removeTemporaryZIP(const QString& path) const {
    ignoringErrors([&] {
        const bool isKept =
            Paths::isInsideResolved(path, folders_.taskLibrary) || Paths::isInsideResolved(path, recoveryDirectory_);
        if (!isKept) Files::remove(path);
    });
}

void PackagingArtifactCleanup::pruneExpiredRecovery(const QString& packagingRecovery, Date now,
                                                    const std::set<QUuid>& neededSessionIDs) {
    ignoringErrors([&] {
        for (const FolderEntry& entry : Files::entries(packagingRecovery)) {
            const QString path = packagingRecovery + u'/' + entry.path;
            const std::optional<QUuid> sessionID = uuidFromText(entry.path);
            if (!sessionID || neededSessionIDs.contains(*sessionID)) continue;  // or it is none of ours
            const std::optional<Date> date = Files::modificationDate(path);
            if (!date || now - *date < RecordingPlaces::keptAfterFailure) continue;
            ignoringErrors([&] {
                entry.kind == FileKind::folder ? Files::removeFolder(path, packagingRecovery) : Files::remove(path);
            });
        }
    });
}

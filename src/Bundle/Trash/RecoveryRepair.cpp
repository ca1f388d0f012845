#include "Bundle/Trash/RecoveryRepair.h"

#include "Bundle/Inspection/VantleBundleIntegrity.h"
#include "Bundle/Jobs/PendingTranscriptionStore.h"
#include "Bundle/Jobs/RecordingLosses.h"
#include "Bundle/Library/ArchiveRecords.h"
#include "Bundle/Trash/RecoveryInventory.h"
#include "Bundle/Trash/RecoveryStore.h"
#include "Core/Files/FileStatus.h"
#include "Core/Text/AppText.h"
#include "Core/Uuid.h"

using namespace Qt::StringLiterals;

namespace {

bool isWhole(const QString& archivePath) {
    bool isWhole = false;
    ignoringErrors([&] {
        isWhole = VantleBundleIntegrity::verifyChecksums(VantleArchiveIO(archivePath)) ==
                  VantleBundleIntegrityStatus::verified;
    });
    return isWhole;
}

/// False when the files are not those of a task.
bool describeTask(RecoveryManifest& manifest, const QString& folder) {
    if (manifest.files.size() != 1) return false;
    RecoveryFileRecord& file = manifest.files.front();
    const std::optional<QUuid> taskID = uuidFromText(file.relativePath.section(u'/', 1).left(36));
    if (!taskID || file.relativePath != manifest.contentFolder() + u'/' + VantleTaskRecord::archiveName(*taskID)) {
        return false;
    }
    const QString path = folder + u'/' + file.relativePath;
    if (!isWhole(path)) file.sha256.clear();
    const VantleTaskRecord record =
        ArchiveRecords::read(*taskID, path).value_or(ArchiveRecords::madeUp(*taskID, path, manifest.discardedAt));
    manifest.title = record.title;
    manifest.originalCreatedAt = record.createdAt;
    manifest.durationMs = record.sessionDurationMs;
    manifest.workBundle = {.record = record, .layoutHint = {}, .archiveSHA256 = file.sha256};
    return true;
}

void describeRecording(RecoveryManifest& manifest, const QString& folder) {
    const QString content = folder + u'/' + manifest.contentFolder();
    const auto snapshot = PendingTranscriptionStore::snapshotIn(content);
    CaptureSessionResult recording =
        snapshot ? snapshot->capture(content) : RecordingLosses::withoutRecord(manifest.id, content, {});
    if (!snapshot) recording.failureReasons.push_back(RecordingLosses::record());
    const QString name = snapshot ? snapshot->nameDraft.trimmed() : QString();
    manifest.title = name.isEmpty() ? AppText::bilingual(u"未命名录制", u"Unnamed recording") : name;
    manifest.originalCreatedAt = recording.descriptor.startedAt;
    manifest.durationMs = std::max<qint64>(recording.descriptor.durationMilliseconds().value_or(0), 0);
    manifest.describeRecording(recording, name, false);
}

}  // namespace

std::optional<RecoveryManifest> RecoveryRepair::manifestOf(const QUuid& id, const QString& folder) {
    const Date discardedAt = Files::modificationDate(folder).value_or(Date());
    for (const RecoveryEntryKind kind : {RecoveryEntryKind::deletedWorkBundle, RecoveryEntryKind::discardedRecording}) {
        RecoveryManifest manifest{.id = id,
                                  .kind = kind,
                                  .state = RecoveryManifest::State::ready,
                                  .discardedAt = discardedAt,
                                  .expiresAt = discardedAt + RecoveryStore::retention};
        const QString content = folder + u'/' + manifest.contentFolder();
        if (!Files::isFolder(content)) continue;
        manifest.files = RecoveryInventory::of(content, manifest.contentFolder());
        if (manifest.files.empty()) continue;
        if (kind == RecoveryEntryKind::discardedRecording) {
            describeRecording(manifest, folder);
        } else if (!describeTask(manifest, folder)) {
            continue;
        }
        return manifest;
    }
    return std::nullopt;
}

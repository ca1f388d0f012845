#include "Bundle/Jobs/RecordingPlaces.h"

#include "Core/Files/Folders.h"
#include "Core/Files/Paths.h"
#include "Core/Uuid.h"

#include <set>

using namespace Qt::StringLiterals;

RecordingPlaces::RecordingPlaces(QString captures, QString packagingRecovery)
    : captures_(Paths::clean(captures)), packagingRecovery_(std::move(packagingRecovery)) {}

std::vector<QUuid> RecordingPlaces::all() const {
    std::set<QUuid> ids;
    for (const QString& folder : {captures_, packagingRecovery_}) {
        if (!Files::isFolder(folder)) continue;
        for (const FolderEntry& entry : Files::entries(folder)) {
            if (const auto id = uuidFromText(entry.path)) ids.insert(*id);
        }
    }
    return {ids.begin(), ids.end()};
}

RecordingPlace RecordingPlaces::find(const QUuid& id) const {
    using enum RecordingStage;
    const QString folder = captureFolder(id);
    if (!Files::exists(folder)) {
        const QString preservedFolder = this->preservedFolder(id);
        return Files::isFolder(preservedFolder) ? RecordingPlace{preserved, preservedFolder} : RecordingPlace{};
    }
    // One that has ended may still have the other file, which knows less.
    if (Files::exists(waitingMarker(folder))) return {waiting, folder};
    return {Files::exists(runningMarker(folder)) ? running : beginning, folder};
}

std::optional<Date> RecordingPlaces::keptUntil(const QUuid& id) const {
    if (find(id).stage != RecordingStage::preserved) return std::nullopt;
    // It changes when something is put into it.
    const std::optional<Date> preservedAt = Files::modificationDate(recoveryFolder(id));
    return preservedAt ? std::optional(*preservedAt + keptAfterFailure) : std::nullopt;
}

QString RecordingPlaces::captureFolder(const QUuid& id) const { return captures_ + u'/' + uuidText(id); }
QString RecordingPlaces::preservedFolder(const QUuid& id) const { return recoveryFolder(id) + u"/raw-evidence"_s; }
QString RecordingPlaces::recoveryFolder(const QUuid& id) const { return packagingRecovery_ + u'/' + uuidText(id); }

QString RecordingPlaces::runningMarker(const QString& folder) { return folder + u"/running-recording.json"_s; }
QString RecordingPlaces::waitingMarker(const QString& folder) { return folder + u"/pending-transcription.json"_s; }

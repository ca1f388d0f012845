#include "UI/Detail/IncomingFiles.h"

#include "Core/Async/Background.h"
#include "Core/Uuid.h"
#include "UI/Media/NewMediaFile.h"

IncomingFiles::IncomingFiles(const Clock& clock, QString folder, Arrival arrival)
    : clock_(clock), folder_(std::move(folder)), arrival_(std::move(arrival)) {}

void IncomingFiles::import(const QStringList& paths, VantleBundleSupplementKind kind) {
    numberBeingImported_ += int(paths.size());
    checks_.start(importUsable(paths, kind));
}

Async<> IncomingFiles::importUsable(QStringList paths, VantleBundleSupplementKind kind) {
    const auto look = [=, folder = folder_, now = clock_.now()](const std::stop_token& stop) {
        return ImportedFiles::copied(paths, kind, folder, now, stop);
    };
    const ImportedFiles files = co_await inBackground(look);
    numberBeingImported_ -= int(paths.size());
    arrival_(files);
}

void IncomingFiles::takeUp(std::vector<UnsavedFile> files) {
    returning_ = std::move(files);
    if (!returning_.empty()) checks_.start(checkReturning());
}

Async<> IncomingFiles::checkReturning() {
    const auto look = [files = returning_, folder = folder_](const std::stop_token& stop) {
        return ImportedFiles::found(files, folder, stop);
    };
    const ImportedFiles files = co_await inBackground(look);
    returning_.clear();
    arrival_(files);
}

void IncomingFiles::endWork() { checks_.endAll(); }

void IncomingFiles::discard() {
    endWork();
    numberBeingImported_ = 0;
    returning_.clear();
}

QString IncomingFiles::beginTake() {
    isTakeDoubtful_ = false;
    takePath_ =
        newMediaFile(folder_, uuidText(QUuid::createUuid()), QStringLiteral("added-audio"), QStringLiteral("m4a"));
    return takePath_;
}

std::vector<UnsavedFile> IncomingFiles::endTake(const QString& path, std::optional<qint64> durationMs,
                                                bool isUnfinished) {
    takePath_.clear();
    if (path.isEmpty()) return {};
    UnsavedFile note = take(path);
    note.durationMs = durationMs;
    note.isUnfinished = isUnfinished;
    return {note};
}

UnsavedFile IncomingFiles::take(const QString& path) const {
    return {.path = path.sliced(folder_.size() + 1),
            .kind = VantleBundleSupplementKind::audio,
            .addedAt = clock_.now(),
            .isUnfinished = isRecording(),
            .mayBeFromLoudspeakers = isTakeDoubtful_};
}

std::vector<UnsavedFile> IncomingFiles::unfinished() const {
    std::vector<UnsavedFile> files = returning_;
    if (isRecording()) files.push_back(take(takePath_));
    return files;
}

#include "Bundle/Jobs/RecordingLosses.h"

#include "Core/Files/FileStatus.h"
#include "Core/Files/Folders.h"
#include "Core/Models/Session/AssetRecord.h"
#include "Core/Text/AppText.h"

#include <QMimeDatabase>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

const QString lostFile = u"Missing asset "_s;  // as the work bundle tells it

}  // namespace

QString RecordingLosses::file(const CapturedAsset& asset) {
    return lostFile + u"%1 at %2"_s.arg(asset.id, asset.relativePath);
}

QString RecordingLosses::record() {
    return u"The record of this recording was damaged. What was kept before took its place."_s;
}

QString RecordingLosses::message(const CaptureSessionResult& recording) {
    if (std::ranges::count(recording.failureReasons, record()) > 0) {
        return AppText::bilingual(u"这次录制的记录文件已损坏，部分内容可能缺失。可以用还在的材料继续，也可以放弃。",
                                  u"The record of this recording is damaged, and parts of it may be missing. You can "
                                  u"go on with what is there, or discard it.");
    }
    if (recording.audioPath && !Files::exists(*recording.audioPath)) {
        return AppText::bilingual(u"这次录制的讲解声音已丢失。可以用还在的材料继续，也可以放弃。",
                                  u"The sound of your narration is missing. You can go on with what is there, or "
                                  u"discard it.");
    }
    const auto lost = std::ranges::count_if(recording.failureReasons,
                                            [](const QString& reason) { return reason.startsWith(lostFile); });
    if (lost == 0) return {};
    return AppText::bilingual(u"这次录制有 %1 个文件已丢失。可以用还在的材料继续，也可以放弃。",
                              lost == 1 ? u"%1 file of this recording is missing. You can go on with what is there, or "
                                          u"discard it."
                                        : u"%1 files of this recording are missing. You can go on with what is there, "
                                          u"or discard it.",
                              {lost});
}

bool RecordingLosses::leftNothing(const CaptureSessionResult& recording) {
    if (recording.stopReason != CaptureStopReason::coreCollectorFailure || !recording.audioPath) return false;
    // A file that is gone may come back with its disk.
    const std::optional<FileIdentity> sound = Files::identity(*recording.audioPath);
    return sound && sound->byteSize == 0 && std::ranges::all_of(recording.assets, [&](const CapturedAsset& asset) {
               return asset.sourcePath == *recording.audioPath;
           });
}

CaptureSessionResult RecordingLosses::withoutRecord(const QUuid& id, const QString& folder,
                                                    const QString& speechLocale) {
    CaptureSessionResult recording{.descriptor = {.id = id, .localeIdentifier = speechLocale},
                                   .workingDirectory = folder,
                                   .completeness = SessionCompleteness::partial,
                                   .stopReason = CaptureStopReason::user};
    std::vector<std::pair<Date, CapturedAsset>> files;
    for (const FolderEntry& entry : Files::contents(folder)) {
        const QString path = folder + u'/' + entry.path;
        const QString type = QMimeDatabase().mimeTypeForFile(entry.path, QMimeDatabase::MatchExtension).name();
        const bool isNarration = entry.path == u"assets/audio/original.m4a";
        if (entry.kind != FileKind::file || !(isNarration || type.startsWith(u"image/"))) continue;
        const std::optional<FileIdentity> file = Files::identity(path);
        if (!file || AssetRecord::isEmptyPicture(type, file->byteSize)) continue;
        files.emplace_back(Files::modificationDate(path).value_or(Date()),
                           CapturedAsset{.id = isNarration ? u"audio-original"_s : u"file-%1"_s.arg(files.size() + 1),
                                         .kind = isNarration ? u"audio.original"_s : u"screen.canonical-frame"_s,
                                         .sourcePath = path,
                                         .relativePath = entry.path,
                                         .mimeType = isNarration ? u"audio/mp4"_s : type});
        if (isNarration) recording.audioPath = path;
    }
    const auto date = [](const auto& file) { return file.first; };
    std::ranges::stable_sort(files, {}, date);
    SessionDescriptor& session = recording.descriptor;
    session.startedAt = files.empty() ? Files::modificationDate(folder).value_or(Date()) : files.front().first;
    session.endedAt = files.empty() ? session.startedAt : files.back().first;
    for (auto& [writtenAt, asset] : files) {
        asset.capturedAtMs = std::chrono::floor<std::chrono::milliseconds>(writtenAt - session.startedAt).count();
        recording.assets.push_back(std::move(asset));
    }
    if (recording.audioPath) {
        recording.events.push_back({.id = QUuid::createUuid(),
                                    .seq = 1,
                                    .type = u"transcription.file.pending"_s,
                                    .offsetMs = session.durationMilliseconds().value_or(0),
                                    .source = CaptureChannel::transcription});
    }
    return recording;
}

bool RecordingLosses::isWorthKeeping(const QString& folder) {
    constexpr qint64 momentOfSound = 16 * 1024;  // two seconds
    const CaptureSessionResult files = withoutRecord({}, folder, {});
    if (!files.audioPath) return !files.assets.empty();
    const std::optional<FileIdentity> sound = Files::identity(*files.audioPath);
    return files.assets.size() > 1 || (sound && sound->byteSize > momentOfSound);
}

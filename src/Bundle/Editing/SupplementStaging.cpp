#include "Bundle/Editing/SupplementStaging.h"

#include "Bundle/Archive/BundleArchivePreflight.h"
#include "Bundle/Editing/VantleBundleRevisionError.h"
#include "Bundle/Inspection/PictureReader.h"
#include "Core/Files/Copy.h"
#include "Core/Files/FileError.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Paths.h"
#include "Core/Files/VantleFileHash.h"
#include "Core/Saturating.h"
#include "Core/Text/CodePoints.h"
#include "Platform/Media/AudioDuration.h"
#include "Platform/Media/AudioFileError.h"
#include "Platform/Media/SealAudioFile.h"

#include <QMimeDatabase>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

using Failure = VantleBundleRevisionError;

struct FileType {
    QString extension;
    QString mimeType;
};

FileType inferSupplementType(const VantleBundleSupplement& supplement) {
    const QString extension = Paths::extension(supplement.sourcePath).toLower();
    const QList<uint> characters = extension.toUcs4();
    const auto types = QMimeDatabase().mimeTypesForFileName(u"file."_s + extension);
    if (characters.isEmpty() || characters.size() > 12 || !std::ranges::all_of(characters, Text::isAlphanumeric) ||
        types.isEmpty()) {
        throw Failure::invalidSupplement(supplement.sourcePath,
                                         u"file type cannot be established from its extension"_s);
    }
    const QString family = supplement.kind == VantleBundleSupplementKind::audio ? u"audio/"_s : u"image/"_s;
    const auto type =
        std::ranges::find_if(types, [&](const QMimeType& candidate) { return candidate.name().startsWith(family); });
    if (type == types.end()) {
        throw Failure::invalidSupplement(supplement.sourcePath,
                                         u"file type does not match "_s + rawValue(supplement.kind));
    }
    return {extension, type->name()};
}

InputFile opened(const QString& path) {
    try {
        InputFile file(path);
        const auto limit = static_cast<qint64>(BundleArchivePreflight::Limits().maximumEntryUncompressedBytes);
        if (file.size() > limit) throw Failure::supplementTooLarge(path, limit);
        return file;
    } catch (const FileError& error) {
        if (error.kind() != FileError::Kind::unsafe) throw;
        throw Failure::invalidSupplement(path, u"not a regular non-symlink file"_s);
    }
}

void copyUnchanged(const QString& path, const QString& target, const StopCheck& check) {
    const InputFile source = opened(path);
    const CopiedFile copy = Files::copyAndHash(source, target, check, Storage::temporary);
    if (!source.isUnchanged() && VantleFileHash::hexDigest(source, check) != copy.sha256) {
        throw Failure::invalidSupplement(path, u"file bytes changed while importing"_s);
    }
}

void seal(const QString& copy, const StopCheck& check) {
    try {
        sealAudioFile(copy, check);
    } catch (const AudioFileError&) {  // NOLINT(bugprone-empty-catch): whether it has sound is found out next
    }
}

/// The length of a recording; nothing for a picture.
std::optional<qint64> decodedDurationMs(const VantleBundleSupplement& supplement, const QString& copy) {
    const auto invalid = [&](const QString& reason) {
        return Failure::invalidSupplement(supplement.sourcePath, reason);
    };
    if (supplement.kind == VantleBundleSupplementKind::screenshot) {
        if (readPicture(copy).isNull()) throw invalid(u"image cannot be decoded"_s);
        return std::nullopt;
    }
    try {
        const auto duration = audioDuration(copy);
        if (!duration) throw invalid(u"audio duration is not finite"_s);
        return (duration->count() + 500) / 1000;
    } catch (const AudioFileError& error) {
        throw invalid(u"audio cannot be decoded: "_s + QString::fromUtf8(error.what()));
    }
}

StagedSupplement stage(const VantleBundleSupplement& supplement, const QString& folder, qint64 capturedAtMs,
                       const StopCheck& check) {
    const FileType type = inferSupplementType(supplement);
    const QString name = supplement.id + u'.' + type.extension;
    const QString copy = folder + u'/' + name;
    copyUnchanged(supplement.sourcePath, copy, check);
    if (supplement.isUnfinished) seal(copy, check);
    const std::optional<qint64> durationMs = decodedDurationMs(supplement, copy);
    StagedSupplement staged{.asset = {.id = supplement.id,
                                      .kind = u"user-supplement."_s + rawValue(supplement.kind),
                                      .sourcePath = copy,
                                      .relativePath = u"assets/audio/"_s + name,
                                      .mimeType = type.mimeType,
                                      .capturedAtMs = capturedAtMs,
                                      .sourceEventID = QUuid::createUuid()},
                            .originalFileName = supplement.originalFileName,
                            .importedAt = supplement.importedAt,
                            .durationMs = durationMs,
                            .mayBeFromLoudspeakers = supplement.mayBeFromLoudspeakers,
                            .transcript = supplement.transcript};
    if (!staged.isAudio()) {
        staged.asset.relativePath = u"assets/screens/keyframes/"_s + name;
        // This keeps it in the bundle, whatever its size.
        staged.asset.riskFindingRefs = {u"revision-user-supplement-"_s + supplement.id};
    }
    return staged;
}

}  // namespace

std::optional<qint64> checkSupplement(VantleBundleSupplementKind kind, const QString& path) {
    const VantleBundleSupplement supplement{.kind = kind, .sourcePath = path};
    inferSupplementType(supplement);
    opened(path);
    return decodedDurationMs(supplement, path);
}

std::vector<StagedSupplement> stageSupplements(const std::vector<VantleBundleSupplement>& supplements,
                                               const QString& folder, qint64 startMs, const StopCheck& check) {
    std::vector<StagedSupplement> staged;
    if (!supplements.empty()) Files::createFolder(folder);
    for (const VantleBundleSupplement& supplement : supplements) {
        staged.push_back(stage(supplement, folder, saturatingAdd(startMs, std::ssize(staged)), check));
    }
    return staged;
}

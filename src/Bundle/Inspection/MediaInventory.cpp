#include "Bundle/Inspection/MediaInventory.h"

#include "Core/Files/FileError.h"
#include "Core/Files/ScratchFolder.h"
#include "Core/Text/Canonical.h"
#include "Core/Uuid.h"
#include "Platform/Media/AudioDuration.h"
#include "Platform/Media/AudioFileError.h"

#include <algorithm>
#include <set>

using namespace Qt::StringLiterals;

namespace {

using Duration = VantleBundleMediaDuration;
using Requirement = VantleBundleEvidenceRequirement;

Duration unavailable(const QString& reason) { return {.kind = Duration::Kind::unavailable, .reason = reason}; }

/// Of a recording in the archive, once it is clear that it is undamaged. Only a compressed one needs the folder.
std::optional<std::chrono::microseconds> durationIn(const VantleArchiveIO& archive, const AssetRecord& recording,
                                                    const std::optional<ScratchFolder>& folder,
                                                    const StopCheck& check) {
    const QString& name = recording.relativePath;
    const qint64 byteSize = std::max<qint64>(recording.byteSize, 0);
    if (!folder) {
        qint64 count = 0;
        archive.readPieces(name, byteSize, [&count](QByteArrayView piece) { count += piece.size(); }, check);
        return audioDuration(archive.file(), archive.offsetOfContent(name).value(), count);
    }
    const QString copy = folder->path() + u"/recording"_s;
    archive.extractEntry(name, copy, byteSize, check);
    return audioDuration(copy);
}

Duration measure(const AssetRecord& recording, const VantleArchiveIO& archive, const QString& temporaryFolder,
                 const StopCheck& check) {
    if (recording.status != AssetRecord::Status::present || !archive.contains(recording.relativePath)) {
        return unavailable(u"Audio bytes are not present in this archive."_s);
    }
    std::optional<ScratchFolder> folder;
    if (!archive.offsetOfContent(recording.relativePath)) {
        folder.emplace(temporaryFolder + u"/Brivanta-AudioProbe-"_s + uuidText(QUuid::createUuid()));
    }
    try {
        const auto duration = durationIn(archive, recording, folder, check);
        if (!duration) return unavailable(u"The audio duration is not finite."_s);
        return {.kind = Duration::Kind::measured, .milliseconds = (duration->count() + 500) / 1000};
    } catch (const FileError& error) {
        return unavailable(error.message());
    } catch (const AudioFileError& error) {
        return unavailable(QString::fromUtf8(error.what()));
    }
}

bool isListedBefore(const VantleBundleMediaItem& a, const VantleBundleMediaItem& b) {
    const auto place = [](const VantleBundleMediaItem& item) {
        return std::tuple(item.kind, !item.capturedAtMs, item.capturedAtMs);
    };
    return place(a) == place(b) ? Text::Less()(a.id, b.id) : place(a) < place(b);
}

}  // namespace

std::vector<VantleBundleMediaItem> MediaInventory::makeMediaItems(const VantleBundleInspection& inspection,
                                                                  const std::map<QString, QString>& provenance,
                                                                  const VantleArchiveIO& archive,
                                                                  const QString& temporaryFolder,
                                                                  const StopCheck& check) {
    const std::optional<AgentVisualEvidencePlan>& plan = inspection.visualEvidencePlan;
    std::set<QString, Text::Less> requiredIDs;
    if (plan) {
        for (const AgentVisualFrameManifestEntry& frame : plan->frameManifestEntries) {
            if (frame.tier == AgentVisualEvidenceTier::required) requiredIDs.insert(frame.assetID);
        }
    }

    std::vector<VantleBundleMediaItem> items;
    for (const AssetRecord& asset : inspection.assetRecords) {
        const std::optional<VantleBundleMediaKind> kind = VantleBundleMediaItem::kindOf(asset);
        if (!kind) continue;
        VantleBundleMediaItem& item = items.emplace_back(VantleBundleMediaItem{
            .id = asset.id,
            .kind = *kind,
            .assetKind = asset.kind,
            .relativePath = asset.relativePath,
            .mimeType = asset.mimeType,
            .byteSize = asset.byteSize,
            .capturedAtMs = asset.capturedAtMs,
            .status = asset.status,
            .representativeAssetID = asset.representativeAssetID,
        });
        const bool isPresent = asset.status == AssetRecord::Status::present;
        if (isPresent && AssetRecord::isEmptyPicture(asset.mimeType, asset.byteSize)) {
            item.status = AssetRecord::Status::missing;
        }
        if (*kind == VantleBundleMediaKind::audio) {
            item.duration = measure(asset, archive, temporaryFolder, check);
        } else if (plan) {
            item.requirement = requiredIDs.contains(asset.id) ? Requirement::required : Requirement::optional;
        }
        const auto origin = provenance.find(asset.id);
        if (origin != provenance.end()) item.provenance = origin->second;
    }
    std::ranges::stable_sort(items, isListedBefore);
    return items;
}

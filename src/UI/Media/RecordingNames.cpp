#include "UI/Media/RecordingNames.h"

#include "Core/Files/Paths.h"
#include "Core/Saturating.h"

#include <algorithm>
#include <set>

using namespace Qt::StringLiterals;

using TaskRecordingNaming::Recording;
using TaskRecordingNaming::Role;

namespace {

std::vector<VantleBundleMediaItem> presentAudio(const VantleBundleInspection& inspection) {
    std::vector<VantleBundleMediaItem> items = inspection.audioItems();
    std::erase_if(items, [](const auto& item) { return item.status != AssetRecord::Status::present; });
    return items;
}

}  // namespace

std::vector<VantleBundleMediaItem> RecordingNames::sourceAudioItems(const VantleBundleInspection& inspection) {
    const auto order = [](const VantleBundleMediaItem& item) {
        const bool isOriginal = TaskRecordingNaming::recordingRole(item.assetKind, item.provenance) == Role::original;
        return std::pair(!isOriginal, item.capturedAtMs.value_or(std::numeric_limits<qint64>::max()));
    };
    auto items = presentAudio(inspection);
    std::ranges::stable_sort(items, [&](const auto& a, const auto& b) {
        if (order(a) != order(b)) return order(a) < order(b);
        return Text::compare(a.relativePath, b.relativePath) < 0;
    });
    return items;
}

TaskRecordingNaming::Paths RecordingNames::recordingDisplayPaths(const VantleBundleInspection& inspection,
                                                                 const VantleBundleDraft* draft,
                                                                 const QString& taskTitle) {
    const SessionDescriptor& session = inspection.manifest.session;
    std::vector<Recording> recordings;
    std::set<QString> ids;
    for (const VantleBundleMediaItem& item : presentAudio(inspection)) {
        const auto role = TaskRecordingNaming::recordingRole(item.assetKind, item.provenance);
        if (role) recordings.push_back({item.id, item.relativePath, item.capturedAtMs, *role});
    }
    if (draft) {
        qint64 start = TaskRecordingNaming::supplementaryStartOffset(session, inspection.timeline);
        for (const VantleBundleSupplement& supplement : draft->supplements()) {
            if (supplement.kind == VantleBundleSupplementKind::audio) {
                const QString extension = Paths::extension(supplement.sourcePath).toLower();
                recordings.push_back({supplement.id, u"recording."_s + extension, start, Role::supplementary});
            }
            start = saturatingAdd(start, 1);
        }
    }
    for (const Recording& recording : recordings) ids.insert(recording.id);

    std::vector<QString> reserved;
    for (const AssetRecord& asset : inspection.assetRecords) {
        if (!ids.contains(asset.id)) reserved.push_back(asset.relativePath);
    }
    const bool usesChinese = session.localeIdentifier.startsWith(u"zh", Qt::CaseInsensitive);
    return TaskRecordingNaming::relativePaths(taskTitle, std::move(recordings), reserved, usesChinese);
}

QString RecordingNames::displayName(const TaskRecordingNaming::Paths& paths, const QString& id,
                                    const QString& otherPath) {
    const auto found = paths.find(id);
    return Paths::fileName(found == paths.end() ? otherPath : found->second);
}

QVariant RecordingNames::wordsOf(const std::optional<SpokenText>& text) {
    return text ? QVariant(text->words) : QVariant();
}

#include "Bundle/Inspection/VantleBundleInspection.h"

#include <algorithm>

namespace {

std::vector<VantleBundleMediaItem> itemsOf(VantleBundleMediaKind kind, std::vector<VantleBundleMediaItem> items) {
    std::erase_if(items, [kind](const VantleBundleMediaItem& item) { return item.kind != kind; });
    return items;
}

qint64 presentCount(const std::vector<VantleBundleMediaItem>& items) {
    return std::ranges::count(items, AssetRecord::Status::present, &VantleBundleMediaItem::status);
}

}  // namespace

std::optional<VantleBundleMediaKind> VantleBundleMediaItem::kindOf(const AssetRecord& asset) {
    const QString type = asset.mimeType.toLower();
    const QString kind = asset.kind.toLower();
    if (type.startsWith(u"image/") || kind.contains(u"screenshot") || kind.contains(u"screen.") ||
        kind.contains(u"keyframe")) {
        return VantleBundleMediaKind::screenshot;
    }
    if (type.startsWith(u"audio/") || kind.contains(u"audio") || kind.contains(u"microphone")) {
        return VantleBundleMediaKind::audio;
    }
    return std::nullopt;
}

std::vector<VantleBundleMediaItem> VantleBundleInspection::screenshots() const {
    return itemsOf(VantleBundleMediaKind::screenshot, mediaItems);
}

std::vector<VantleBundleMediaItem> VantleBundleInspection::audioItems() const {
    return itemsOf(VantleBundleMediaKind::audio, mediaItems);
}

qint64 VantleBundleInspection::presentScreenshotCount() const { return presentCount(screenshots()); }

qint64 VantleBundleInspection::presentAudioCount() const { return presentCount(audioItems()); }

std::optional<SpokenText> VantleBundleInspection::wordsIn(const QString& assetID) const {
    const auto item = std::ranges::find(mediaItems, assetID, &VantleBundleMediaItem::id);
    if (item == mediaItems.end() || !taskDocument || !taskDocument->additions) return std::nullopt;
    const auto& additions = *taskDocument->additions;
    const auto addition = std::ranges::find(additions, item->relativePath, &BundleTaskDocument::Addition::relativePath);
    return addition == additions.end() ? std::nullopt : addition->transcript;
}

#include "Bundle/Inspection/VantleBundleMediaItem.h"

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

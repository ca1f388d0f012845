#include "Bundle/VisualEvidence/VisualEvidenceAssets.h"

#include "Bundle/VisualEvidence/AssetEvents.h"
#include "Bundle/VisualEvidence/NearestContext.h"
#include "Core/Files/FileStatus.h"
#include "Core/Models/Session/AssetRecord.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

std::optional<QString> stableVisualStateID(const std::vector<const SessionEvent*>& events) {
    for (const SessionEvent* event : events) {
        for (const QString& key : {u"stableVisualStateID"_s, u"stableVisualStateId"_s}) {
            const QString* id = valueIn(event->payload, key).string();
            if (id && !id->isEmpty()) return *id;
        }
    }
    return std::nullopt;
}

}  // namespace

std::vector<AgentVisualEvidenceAsset> makeVisualEvidenceAssets(const BundledRecording& recording,
                                                               const StopCheck& check) {
    // Of two equally near contexts the one with the smaller id counts here.
    std::vector<ContextSnapshot> contexts = recording->contexts;
    std::ranges::sort(contexts, Text::Less(), &ContextSnapshot::id);
    const AssetEvents assetEvents(recording->events);
    std::vector<AgentVisualEvidenceAsset> assets;
    for (const BundleAssetSource& source : recording->assets) {
        check();
        const auto file = Files::identity(source.sourcePath);
        if (!file || !AgentVisualEvidenceAsset::isVisual(source.kind, source.mimeType)) continue;
        if (AssetRecord::isEmptyPicture(source.mimeType, file->byteSize)) continue;
        const std::vector<const SessionEvent*> sourceEvents = assetEvents.of(source.id, source.sourceEventID);
        std::optional<QString> contextRef = firstContextRef(sourceEvents);
        if (!contextRef && source.capturedAtMs) contextRef = nearestContextRef(*source.capturedAtMs, contexts);
        assets.push_back({.id = source.id,
                          .kind = source.kind,
                          .mimeType = source.mimeType,
                          .byteSize = file->byteSize,
                          .capturedAtMs = source.capturedAtMs,
                          .sourceEventID = source.sourceEventID,
                          .contextRef = contextRef,
                          .displayID = AgentVisualEvidenceAsset::inferredDisplayID(source.id),
                          .stableVisualStateID = stableVisualStateID(sourceEvents)});
    }
    return assets;
}

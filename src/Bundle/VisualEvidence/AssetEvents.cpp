#include "Bundle/VisualEvidence/AssetEvents.h"

#include <algorithm>

AssetEvents::AssetEvents(const std::vector<SessionEvent>& events) {
    for (const SessionEvent& event : events) {
        byID_.emplace(event.id, &event);
        for (const QString& assetID : event.assetRefs) byAsset_[assetID].push_back(&event);
    }
}

std::vector<const SessionEvent*> AssetEvents::of(const QString& assetID,
                                                 const std::optional<QUuid>& sourceEventID) const {
    std::vector<const SessionEvent*> events;
    const auto source = sourceEventID ? byID_.find(*sourceEventID) : byID_.end();
    if (source != byID_.end()) events.push_back(source->second);
    const auto referring = byAsset_.find(assetID);
    if (referring != byAsset_.end()) {
        events.insert(events.end(), referring->second.begin(), referring->second.end());
    }
    return events;
}

std::optional<QString> firstContextRef(const std::vector<const SessionEvent*>& events) {
    const auto found =
        std::ranges::find_if(events, [](const SessionEvent* event) { return event->contextRef.has_value(); });
    return found == events.end() ? std::nullopt : (*found)->contextRef;
}

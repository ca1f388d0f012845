#include "Bundle/Build/ContextContract/EvidenceLookup.h"

#include "Core/Text/Canonical.h"

EvidenceLookup::EvidenceLookup(const VantleBundleBuildRequest& request) {
    for (const SessionEvent& event : request.events) events_.insert(event.id, &event);
    for (const BundleAssetSource& asset : request.assets) assets_.insert(Text::canonical(asset.id), &asset);
    for (const ContextSnapshot& context : request.contexts) contexts_.insert(Text::canonical(context.id));
    for (const TranscriptSegment& segment : request.transcript) segments_.insert(segment.id);
}

const BundleAssetSource* EvidenceLookup::asset(const QString& id) const { return assets_.value(Text::canonical(id)); }

bool EvidenceLookup::hasContext(const QString& id) const { return contexts_.contains(Text::canonical(id)); }

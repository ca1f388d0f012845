#include "Bundle/Build/BundledRecording.h"

#include "Bundle/Build/BundlePrivacyFilter.h"
#include "Bundle/ByTime.h"
#include "Core/Text/Canonical.h"
#include "Core/Uuid.h"

#include <algorithm>

namespace {

bool wasRecordedBefore(const SessionEvent& a, const SessionEvent& b) {
    if (a.seq != b.seq) return a.seq < b.seq;
    if (a.offsetMs != b.offsetMs) return a.offsetMs < b.offsetMs;
    return uuidText(a.id) < uuidText(b.id);
}

}  // namespace

BundledRecording::BundledRecording(VantleBundleBuildRequest recording)
    : recording_(BundlePrivacyFilter::privacyFilteredRequest(std::move(recording))) {
    std::ranges::sort(recording_.events, wasRecordedBefore);
    std::ranges::sort(recording_.transcript, ByTime());
    std::ranges::sort(recording_.contexts, ByTime());
    std::ranges::sort(recording_.assets, Text::Less(), &BundleAssetSource::relativePath);
}

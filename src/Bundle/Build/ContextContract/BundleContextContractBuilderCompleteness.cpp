#include "Bundle/Build/ContextContract/BundleContextContractBuilder.h"
#include "Bundle/Build/ContextContract/Payload.h"
#include "Core/Text/Canonical.h"
#include "Core/Uuid.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

/// A gap that was noticed during the recording. What the event does not tell is taken from its place in the recording.
BundleEvidenceGap recordedGap(const SessionEvent& event) {
    const auto text = [&](const QString& key) { return textIn(event.payload, key); };
    const auto time = [&](const QString& key) { return valueIn(event.payload, key).wholeNumber(); };

    BundleEvidenceGap gap{.id = u"event-"_s + uuidText(event.id),
                          .category = text(u"category"_s).value_or(u"capture.gap"_s),
                          .reason = text(u"reason"_s).value_or(u"unspecified"_s),
                          .detail = text(u"detail"_s),
                          .channel = text(u"channel"_s).value_or(rawValue(event.source)),
                          .startMs = time(u"startMs"_s).value_or(event.offsetMs),
                          .endMs = time(u"endMs"_s),
                          .affectedEventRefs = Payload::affectedEvents(event),
                          .sourceEventID = event.id};
    if (!gap.endMs && event.durationMs) gap.endMs = event.endMs();
    return gap;
}

}  // namespace

BundleCaptureCompleteness BundleContextContractBuilder::captureCompleteness(SessionCompleteness status,
                                                                            const std::vector<QString>& failureReasons,
                                                                            const BundledRecording& recording) {
    BundleCaptureCompleteness completeness{status, {}};
    for (const SessionEvent& event : recording->events) {
        if (event.type == SessionEvent::gapType) completeness.evidenceGaps.push_back(recordedGap(event));
    }
    int number = 0;
    for (const QString& reason : Text::withoutRepeats(failureReasons)) {
        completeness.evidenceGaps.push_back({.id = u"bundle-failure-%1"_s.arg(++number, 3, 10, QChar(u'0')),
                                             .category = u"bundle.failure"_s,
                                             .reason = reason});
    }
    return completeness;
}

#include "Capture/Sentinel/CaptureDirective.h"

#include "Core/Json/JsonRecord.h"

namespace {

template <typename T>
std::optional<T> latest(const std::optional<T>& newer, const std::optional<T>& earlier) {
    return newer ? newer : earlier;
}

/// The newer value, unless it says nothing.
template <typename Enum>
Enum latest(Enum newer, Enum earlier) {
    return newer == Enum() ? earlier : newer;
}

}  // namespace

qint64 CaptureDirective::windowMs() const {
    switch (extendWindow) {
        case SentinelExtendWindow::none:
            return 0;
        case SentinelExtendWindow::milliseconds1000:
            return 1000;
        case SentinelExtendWindow::milliseconds3000:
            return 3000;
        case SentinelExtendWindow::milliseconds5000:
            break;
    }
    return 5000;
}

CaptureDirective CaptureDirective::conservativelyMerged(const CaptureDirective& newer) const {
    return {
        .eventClass = latest(newer.eventClass, eventClass),
        .captureProfile = std::max(newer.captureProfile, captureProfile),
        .extendWindow = std::max(newer.extendWindow, extendWindow),
        .referentId = latest(newer.referentId, referentId),
        .suspectedGap = latest(newer.suspectedGap, suspectedGap),
        .confidence = newer.confidence,
        .decisionSource = decisionSource + u'+' + newer.decisionSource,
        .modelID = latest(newer.modelID, modelID),
        .modelVersion = latest(newer.modelVersion, modelVersion),
        .latencyMs = latest(newer.latencyMs, latencyMs),
    };
}

CaptureDirective CaptureDirective::failOpen(const QString& reason) const {
    CaptureDirective wider = *this;
    wider.schemaVersion = currentSchemaVersion;
    wider.captureProfile = std::max(captureProfile, SentinelCaptureProfile::visualBurst);
    wider.extendWindow = std::max(extendWindow, SentinelExtendWindow::milliseconds3000);
    wider.suspectedGap = latest(suspectedGap, SentinelSuspectedGap::missingVisual);
    wider.confidence = SentinelConfidence::low;
    wider.decisionSource += QStringLiteral("+fail-open:") + reason;
    return wider;
}

void CaptureDirective::describe(JsonMembers& json) {
    json.member("schemaVersion", schemaVersion);
    json.member("eventClass", eventClass);
    json.member("captureProfile", captureProfile);
    json.member("extendWindow", extendWindow);
    json.member("referentId", referentId);
    json.member("suspectedGap", suspectedGap);
    json.member("confidence", confidence);
    json.member("decisionSource", decisionSource);
    json.member("modelID", modelID);
    json.member("modelVersion", modelVersion);
    json.member("latencyMs", latencyMs);
}

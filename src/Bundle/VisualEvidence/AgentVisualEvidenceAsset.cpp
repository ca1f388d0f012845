#include "Bundle/VisualEvidence/AgentVisualEvidenceAsset.h"

#include "Core/Json/JsonRecord.h"

#include <charconv>

bool AgentVisualEvidenceAsset::isVisual(const QString& kind, const QString& mimeType) {
    const QString name = kind.toLower();
    if (name == u"screen.local-ocr" || name.startsWith(u"clipboard.")) return false;
    return mimeType.toLower().startsWith(u"image/") || name.startsWith(u"screen.") || name.contains(u"screenshot");
}

std::optional<quint32> AgentVisualEvidenceAsset::inferredDisplayID(const QString& assetID) {
    const QString marker = QStringLiteral("display-");
    const auto found = assetID.lastIndexOf(marker);
    if (found < 0) return std::nullopt;
    const QByteArray digits = assetID.mid(found + marker.size()).toUtf8();
    quint32 number = 0;
    const auto [end, error] = std::from_chars(digits.begin(), digits.end(), number);
    if (error != std::errc() || end != digits.end()) return std::nullopt;
    return number;
}

void AgentVisualEvidenceAsset::describe(JsonMembers& json) {
    json.member("id", id);
    json.member("kind", kind);
    json.member("mimeType", mimeType);
    json.member("byteSize", byteSize);
    json.member("capturedAtMs", capturedAtMs);
    json.member("sourceEventID", sourceEventID);
    json.member("contextRef", contextRef);
    json.member("displayID", displayID);
    json.member("stableVisualStateID", stableVisualStateID);
}

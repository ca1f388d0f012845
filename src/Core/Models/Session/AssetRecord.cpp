#include "Core/Models/Session/AssetRecord.h"

#include "Core/Json/JsonRecord.h"

bool AssetRecord::isEmptyPicture(const QString& mimeType, qint64 byteSize) {
    return byteSize == 0 && mimeType.startsWith(u"image/", Qt::CaseInsensitive);
}

void AssetRecord::describe(JsonMembers& json) {
    json.member("id", id);
    json.member("kind", kind);
    json.member("relativePath", relativePath);
    json.member("mimeType", mimeType);
    json.member("byteSize", byteSize);
    json.member("sha256", sha256);
    json.member("capturedAtMs", capturedAtMs);
    json.member("sourceEventID", sourceEventID);
    json.member("derivedFrom", derivedFrom);
    json.member("status", status);
    json.member("riskFindingRefs", riskFindingRefs);
    json.member("representativeAssetID", representativeAssetID);
    json.member("representationPreservesVisualState", representationPreservesVisualState);
}

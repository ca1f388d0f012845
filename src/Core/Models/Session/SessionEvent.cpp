#include "Core/Models/Session/SessionEvent.h"

#include "Core/Json/JsonRecord.h"
#include "Core/Saturating.h"

#include <algorithm>

qint64 SessionEvent::endMs() const { return saturatingAdd(offsetMs, std::max<qint64>(0, durationMs.value_or(0))); }

void SessionEvent::describe(JsonMembers& json, const char* idKey) {
    json.member(idKey, id);
    json.member("seq", seq);
    json.member("type", type);
    json.member("typeVersion", typeVersion);
    json.member("offsetMs", offsetMs);
    json.member("durationMs", durationMs);
    json.member("source", source);
    json.member("contextRef", contextRef);
    json.member("assetRefs", assetRefs);
    json.member("riskFindingRefs", riskFindingRefs);
    json.member("payload", payload);
}

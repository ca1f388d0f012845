#include "Core/Models/Session/RiskFinding.h"

#include "Core/Json/JsonRecord.h"

void RiskFinding::describe(JsonMembers& json) {
    json.member("id", id);
    json.member("category", category);
    json.member("severity", severity);
    json.member("message", message);
    json.member("eventID", eventID);
    json.member("assetID", assetID);
}

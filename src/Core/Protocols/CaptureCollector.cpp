#include "Core/Protocols/CaptureCollector.h"

#include "Core/Json/JsonRecord.h"

void CollectorReadiness::describe(JsonMembers& json) {
    json.member("channel", channel);
    json.member("status", status);
    json.member("message", message);
}

#include "Capture/Screen/LocalScreenOCRResult.h"

#include "Core/Json/JsonRecord.h"

void LocalScreenOCRResult::Bounds::describe(JsonMembers& json) {
    json.member("x", x);
    json.member("y", y);
    json.member("width", width);
    json.member("height", height);
}

void LocalScreenOCRResult::Item::describe(JsonMembers& json) {
    json.member("text", text);
    json.member("confidence", confidence);
    json.member("bounds", bounds);
}

void LocalScreenOCRResult::describe(JsonMembers& json) {
    json.member("status", status);
    json.member("items", items);
    json.member("detail", detail);
    json.member("truncated", truncated);
}

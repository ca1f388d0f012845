#include "Core/Models/Capture/PermissionSnapshot.h"

#include "Core/Json/JsonRecord.h"

void PermissionSnapshot::describe(JsonMembers& json) {
    json.member("screenRecording", screenRecording);
    json.member("microphone", microphone);
    json.member("accessibility", accessibility);
    json.member("speechModel", speechModel);
}

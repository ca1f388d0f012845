#include "Core/Models/Session/TranscriptSegment.h"

#include "Core/Json/JsonRecord.h"

void TranscriptSegment::describe(JsonMembers& json) {
    json.member("id", id);
    json.member("startMs", startMs);
    json.member("endMs", endMs);
    json.member("text", text);
    json.member("localeIdentifier", localeIdentifier);
    json.member("isFinal", isFinal);
    json.member("confidence", confidence);
    json.member("engine", engine);
    json.member("mayBeFromLoudspeakers", mayBeFromLoudspeakers);
}

#include "Capture/Sentinel/SentinelObservation.h"

#include "Core/Json/JsonRecord.h"

void SentinelObservation::describe(JsonMembers& json) {
    json.member("id", id);
    json.member("coalescingKey", coalescingKey);
    json.member("extendsExistingWindowOnly", extendsExistingWindowOnly);
    json.member("offsetMs", offsetMs);
    json.member("trigger", trigger);
    json.member("contextRef", contextRef);
    json.member("targetLocatorRefs", targetLocatorRefs);
    json.member("recentTranscript", recentTranscript);
    json.member("observedText", observedText);
    json.member("accessibilityStatus", accessibilityStatus);
    json.member("visualChangeScore", visualChangeScore);
    json.member("textGrowthCharacters", textGrowthCharacters);
    json.member("candidateReferentIDs", candidateReferentIDs);
    json.member("finalStatePresent", finalStatePresent);
    json.member("attributes", attributes);
}

#include "Capture/Sentinel/SentinelObservation.h"

#include "Core/Json/JsonRecord.h"

using namespace Qt::StringLiterals;

QString SentinelObservation::key() const { return coalescingKey.value_or(uuidText(id)); }

bool SentinelObservation::isWindowUnreadable() const { return accessibilityStatus && accessibilityStatus != u"ok"_s; }

std::optional<QString> SentinelObservation::transcriptSegmentRef() const {
    for (const QString& name : {u"segmentID"_s, u"segmentId"_s}) {
        const QString* const ref = valueIn(attributes, name).string();
        if (ref && uuidFromText(*ref)) return *ref;
    }
    return std::nullopt;
}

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

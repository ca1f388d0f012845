#include "Core/Models/Library/AgentDescriptor.h"

#include "Core/Json/JsonRecord.h"

namespace {

AgentDescriptor::Capability capabilityFromStored(const QString& text) {
    if (text == u"verifiedPaste") return AgentDescriptor::Capability::automaticPasteAttempt;  // its former name
    const auto capability = fromRawValue<AgentDescriptor::Capability>(text);
    if (!capability) throw JsonError(QStringLiteral("Unknown Agent capability: ") + text);
    return *capability;
}

}  // namespace

void AgentDescriptor::describe(JsonMembers& json) {
    json.member("id", id);
    json.member("displayName", displayName);
    json.member("bundleIdentifier", bundleIdentifier);
    json.member("alternateBundleIdentifiers", alternateBundleIdentifiers);
    QString capabilityText = rawValue(capability);
    json.member("capability", capabilityText);
    if (json.isReading()) capability = capabilityFromStored(capabilityText);
    json.member("targetMode", targetMode);
    json.member("isCustom", isCustom);
}

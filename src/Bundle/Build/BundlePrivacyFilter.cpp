#include "Bundle/Build/BundlePrivacyFilter.h"

#include "Bundle/Build/OwnEvidence.h"
#include "Core/Text/CodePoints.h"

#include <set>

using namespace Qt::StringLiterals;

namespace {

/// "Key_Code", "key code" and "keyCode" are the same field.
QString normalized(const QString& key) {
    QString kept;
    for (const char32_t codePoint : key.toLower().toUcs4()) {
        if (Text::isAlphanumeric(codePoint)) kept += QChar::fromUcs4(codePoint);
    }
    return kept;
}

bool mayHoldTypedText(const QString& key) {
    static const std::set<QString> names{
        u"text"_s,         u"characters"_s,   u"character"_s,      u"charactercount"_s,   u"key"_s,
        u"keys"_s,         u"keycode"_s,      u"keycodes"_s,       u"keysequence"_s,      u"keystrokes"_s,
        u"physicalkey"_s,  u"virtualkey"_s,   u"virtualkeycode"_s, u"keyidentifier"_s,    u"keyvalue"_s,
        u"scancode"_s,     u"scancodes"_s,    u"submittedtext"_s,  u"typedtext"_s,        u"inputtext"_s,
        u"rawtext"_s,      u"keyboardtext"_s, u"observedtext"_s,   u"unicode"_s,          u"unicodestring"_s,
        u"texteventref"_s, u"query"_s,        u"searchquery"_s,    u"navigationtarget"_s, u"candidatepurpose"_s};
    return names.contains(key);
}

void filter(JSONValue& value, bool removesTrigger) {
    if (auto* members = value.object()) {
        *members = BundlePrivacyFilter::privacyFilteredPayload(std::move(*members), removesTrigger);
    } else if (auto* elements = value.array()) {
        for (JSONValue& element : *elements) filter(element, removesTrigger);
    }
}

}  // namespace

JSONValue::Object BundlePrivacyFilter::privacyFilteredPayload(JSONValue::Object payload,
                                                              bool removePhysicalKeyboardTrigger) {
    std::erase_if(payload, [&](const auto& member) {
        const QString name = normalized(member.first);
        return mayHoldTypedText(name) || (removePhysicalKeyboardTrigger && name == u"trigger");
    });
    for (auto& [key, value] : payload) filter(value, removePhysicalKeyboardTrigger);
    return payload;
}

VantleBundleBuildRequest BundlePrivacyFilter::privacyFilteredRequest(VantleBundleBuildRequest request) {
    const OwnEvidence own(request);
    std::erase_if(request.contexts, [&](const ContextSnapshot& context) { return own.includes(context); });
    std::erase_if(request.events, [&](const SessionEvent& event) {
        return event.type.startsWith(u"keyboard.") || own.includes(event);
    });
    for (SessionEvent& event : request.events) {
        event.payload = privacyFilteredPayload(std::move(event.payload), event.type == u"input.key");
    }
    return request;
}

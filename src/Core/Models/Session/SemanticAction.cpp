#include "Core/Models/Session/SemanticAction.h"

#include "Core/Json/JsonRecord.h"
#include "Core/Uuid.h"

using namespace Qt::StringLiterals;

JSONValue::Object SemanticAction::payload() const { return *JSONValue::fromQJson(toJson(*this)).object(); }

std::optional<SemanticAction> SemanticAction::of(const SessionEvent& event) {
    if (event.type != eventType) return std::nullopt;
    try {
        auto action = fromJson<SemanticAction>(JSONValue(event.payload).toQJson());
        action.id = idOf(event);
        return action;
    } catch (const JsonError&) {
        return std::nullopt;
    }
}

bool SemanticAction::isOfKind(QStringView action, QStringView kind) {
    return action.startsWith(kind) && (action.size() == kind.size() || action[kind.size()] == u'-');
}

bool SemanticAction::onlyMovesCursor(const QString& elementRole) {
    static const QStringList texts{u"document text"_s, u"entry"_s,    u"heading"_s, u"paragraph"_s,
                                   u"password text"_s, u"terminal"_s, u"text"_s};
    return texts.contains(elementRole);
}

QString SemanticAction::idOf(const SessionEvent& event) {
    for (const QString& key : {u"actionId"_s, u"id"_s}) {
        if (const QString* id = valueIn(event.payload, key).string()) return *id;
    }
    return u"action-"_s + uuidText(event.id);
}

void SemanticAction::describe(JsonMembers& json) {
    json.member("schema", schema, {});
    json.member("actionId", id, {});
    json.member("kind", kind, {});
    json.member("status", status, {});
    json.member("trigger", trigger, {});
    json.member("targetLocatorRefs", targetLocatorRefs, {});
    json.member("inputAssetRefs", inputAssetRefs, {});
    json.member("outputAssetRefs", outputAssetRefs, {});
    json.member("evidenceAssetRefs", evidenceAssetRefs, {});
    json.member("attributes", attributes, {});
}

#include "Bundle/Build/ContextContract/Payload.h"

#include "Core/Uuid.h"

using namespace Qt::StringLiterals;

std::optional<QString> Payload::text(const JSONValue::Object& members, const QStringList& keys) {
    for (const QString& key : keys) {
        if (const QString* text = valueIn(members, key).string()) return *text;
    }
    return std::nullopt;
}

std::optional<QUuid> Payload::uuid(const JSONValue& value) {
    return value.string() ? uuidFromText(*value.string()) : std::nullopt;
}

std::vector<QString> Payload::texts(const JSONValue& list, const QString& name, const QString& expected,
                                    std::vector<QString>& failures) {
    const auto* elements = list.array();
    if (!elements) {
        failures.push_back(name + u" must be an array of strings"_s);
        return {};
    }
    std::vector<QString> texts;
    for (std::size_t i = 0; i < elements->size(); ++i) {
        if (const QString* text = elements->at(i).string()) {
            texts.push_back(*text);
        } else {
            failures.push_back(u"%1[%2] must be %3"_s.arg(name, QString::number(i), expected));
        }
    }
    return texts;
}

std::vector<QString> Payload::texts(const SessionEvent& event, const QString& key, std::vector<QString>& failures) {
    const auto list = event.payload.find(key);
    if (list == event.payload.end()) return {};
    return texts(list->second, u"Event %1 field %2"_s.arg(uuidText(event.id), key), u"a string"_s, failures);
}

JSONValue::Object Payload::attributes(const JSONValue::Object& members, const QStringList& meaningful) {
    const auto* own = valueIn(members, u"attributes"_s).object();
    JSONValue::Object attributes = own ? *own : JSONValue::Object();
    for (const auto& [key, value] : members) {
        if (key != u"attributes" && !meaningful.contains(key)) attributes.insert_or_assign(key, value);
    }
    return attributes;
}

std::vector<QUuid> Payload::affectedEvents(const SessionEvent& gap) {
    std::vector<QUuid> events;
    for (const JSONValue& reference : valueIn(gap.payload, u"affectedEventRefs"_s).elements()) {
        if (const auto id = uuid(reference)) events.push_back(*id);
    }
    return events;
}

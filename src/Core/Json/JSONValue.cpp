#include "Core/Json/JSONValue.h"

#include "Core/Json/JsonText.h"

#include <QHash>
#include <QJsonArray>
#include <QJsonObject>

#include <cmath>

std::optional<qint64> JSONValue::wholeNumber() const {
    const double* value = number();
    if (!value || std::trunc(*value) != *value || *value < -0x1p63 || *value >= 0x1p63) return std::nullopt;
    return static_cast<qint64>(*value);
}

const JSONValue::Array& JSONValue::elements() const {
    static const Array none;
    const Array* list = array();
    return list ? *list : none;
}

const JSONValue* JSONValue::member(const QString& key) const {
    const Object* members = object();
    if (!members) return nullptr;
    const auto found = members->find(key);
    return found == members->end() ? nullptr : &found->second;
}

JSONValue JSONValue::fromQJson(const QJsonValue& value) {
    switch (value.type()) {
        case QJsonValue::Bool:
            return value.toBool();
        case QJsonValue::Double:
            return value.toDouble();
        case QJsonValue::String:
            return value.toString();
        case QJsonValue::Array: {
            Array elements;
            for (const QJsonValue element : value.toArray()) elements.push_back(fromQJson(element));
            return elements;
        }
        case QJsonValue::Object: {
            Object members;
            const QJsonObject object = value.toObject();
            for (auto it = object.begin(); it != object.end(); ++it) members.emplace(it.key(), fromQJson(it.value()));
            return members;
        }
        case QJsonValue::Null:
        case QJsonValue::Undefined:
            break;
    }
    return nullptr;
}

QJsonValue JSONValue::toQJson() const {
    if (const auto* text = string()) return *text;
    if (const auto* value = number()) return jsonNumber(*value);
    if (const auto* flag = boolean()) return *flag;
    if (const auto* members = object()) {
        QJsonObject object;
        for (const auto& [key, value] : *members) object.insert(key, value.toQJson());
        return object;
    }
    if (const auto* elements = array()) {
        QJsonArray array;
        for (const auto& value : *elements) array.append(value.toQJson());
        return array;
    }
    return QJsonValue::Null;
}

const JSONValue& valueIn(const JSONValue::Object& members, const QString& key) {
    static const JSONValue none;
    const auto found = members.find(key);
    return found == members.end() ? none : found->second;
}

std::optional<QString> textIn(const JSONValue::Object& members, const QString& key) {
    const QString* text = valueIn(members, key).string();
    return text ? std::optional(*text) : std::nullopt;
}

size_t qHash(const JSONValue& value, size_t seed) {
    if (const auto* text = value.string()) return qHashMulti(seed, 0, *text);
    if (const auto* number = value.number()) return qHashMulti(seed, 1, *number == 0 ? 0.0 : *number);
    if (const auto* flag = value.boolean()) return qHashMulti(seed, 2, *flag);
    if (const auto* members = value.object()) {
        size_t hash = qHash(3, seed);
        for (const auto& [key, member] : *members) hash = qHashMulti(hash, key, member);
        return hash;
    }
    if (const auto* elements = value.array()) return qHashRange(elements->begin(), elements->end(), qHash(4, seed));
    return qHash(5, seed);
}

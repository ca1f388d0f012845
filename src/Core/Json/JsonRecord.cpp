#include "Core/Json/JsonRecord.h"

#include "Core/Files/FileUrl.h"
#include "Core/Uuid.h"

#include <cmath>
#include <limits>

namespace JsonCoding {
namespace {

template <typename Integer>
void readInteger(const QJsonValue& json, Integer& value) {
    // The two fall-backs differ only when the value is no whole number within 64 bits.
    const qint64 whole = json.toInteger(0);
    if (!json.isDouble() || whole != json.toInteger(1)) failType("a whole number");
    if (!std::in_range<Integer>(whole)) failType("a number within its range");
    value = static_cast<Integer>(whole);
}

}  // namespace

void failType(const char* expected) { throw JsonError(QStringLiteral("is not %1").arg(QString::fromUtf8(expected))); }

void failMember(const char* key, const QString& reason) {
    // Nested members read as a path: "session.startedAt is missing".
    const bool nested = !reason.startsWith(u"is ");
    throw JsonError(QString::fromUtf8(key) + (nested ? u'.' : u' ') + reason);
}

void read(const QJsonValue& json, bool& value, JsonDates) {
    if (!json.isBool()) failType("true or false");
    value = json.toBool();
}

void read(const QJsonValue& json, quint8& value, JsonDates) { readInteger(json, value); }
void read(const QJsonValue& json, quint16& value, JsonDates) { readInteger(json, value); }
void read(const QJsonValue& json, qint32& value, JsonDates) { readInteger(json, value); }
void read(const QJsonValue& json, qint64& value, JsonDates) { readInteger(json, value); }
void read(const QJsonValue& json, quint32& value, JsonDates) { readInteger(json, value); }
void read(const QJsonValue& json, quint64& value, JsonDates) { readInteger(json, value); }

void read(const QJsonValue& json, double& value, JsonDates) {
    if (!json.isDouble()) failType("a number");
    value = json.toDouble();
}

void read(const QJsonValue& json, QString& value, JsonDates) {
    if (!json.isString()) failType("a text");
    value = json.toString();
}

void read(const QJsonValue& json, QUuid& value, JsonDates) {
    const auto uuid = json.isString() ? uuidFromText(json.toString()) : std::nullopt;
    if (!uuid) failType("an identifier");
    value = *uuid;
}

void read(const QJsonValue& json, Date& value, JsonDates dates) {
    std::optional<Date> date;
    if (dates == JsonDates::iso8601) {
        if (json.isString()) date = dateFromIsoText(json.toString());
    } else if (json.isDouble()) {
        date = dates == JsonDates::secondsSince1970 ? dateFromSecondsSince1970(json.toDouble())
                                                    : dateFromSecondsSince2001(json.toDouble());
    }
    if (!date) failType("a date");
    value = *date;
}

void read(const QJsonValue& json, JSONValue& value, JsonDates) { value = JSONValue::fromQJson(json); }

QJsonValue write(quint64 value, JsonDates) {
    if (!std::in_range<qint64>(value)) throw JsonError(QStringLiteral("A number is too large to be written as JSON."));
    return static_cast<qint64>(value);
}

QJsonValue write(const QUuid& value, JsonDates) { return uuidText(value); }

QJsonValue write(const Date& value, JsonDates dates) {
    switch (dates) {
        case JsonDates::iso8601:
            return isoText(value);
        case JsonDates::secondsSince1970:
            return secondsSince1970(value);
        case JsonDates::secondsSince2001:
            return secondsSince2001(value);
    }
    return {};
}

}  // namespace JsonCoding

void JsonMembers::fileUrl(const char* key, QString& path) {
    QString url = reading_ ? QString() : FileUrl::text(path);
    member(key, url);
    if (!reading_) return;
    const auto stored = FileUrl::path(url);
    if (!stored) JsonCoding::failMember(key, QStringLiteral("is not the address of a local file"));
    path = *stored;
}

void JsonMembers::title(const char* key, QString& text) {
    member(key, text);
    if (!reading_ || text.size() <= longestTitle) return;
    const bool cutsCharacter = text[longestTitle].isLowSurrogate();
    text.truncate(longestTitle - (cutsCharacter ? 1 : 0));
}

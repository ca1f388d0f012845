#pragma once

#include "Core/Json/JSONValue.h"
#include "Core/Json/JsonText.h"
#include "Core/Text/RawValue.h"
#include "Core/Time/Date.h"

#include <QJsonArray>
#include <QJsonObject>
#include <QUuid>

#include <map>
#include <optional>
#include <vector>

/// How a document writes its dates.
enum class JsonDates { iso8601, secondsSince1970, secondsSince2001 };

/// The members of one JSON object, being read into a record or written from it.
///
/// A record lists its members once, and the list serves both directions:
///
///     void TranscriptSegment::describe(JsonMembers& json) {
///         json.member("startMs", startMs);        // must be there and have the right type
///         json.member("confidence", confidence);  // std::optional: left out when absent, null reads as absent
///     }
///
/// Reading is strict: a missing key, another type, 1.5 for an integer or an unknown enumeration text throws a
/// JsonError that names the member. Keys that are not listed are ignored.
class JsonMembers {
  public:
    JsonMembers(const QJsonObject& source, JsonDates dates) : object_(source), dates_(dates), reading_(true) {}
    explicit JsonMembers(JsonDates dates) : dates_(dates), reading_(false) {}

    template <typename T>
    void member(const char* key, T& value);
    template <typename T>
    void member(const char* key, std::optional<T>& value);
    /// Reads an absent or null member as `fallback`; always writes it.
    template <typename T>
    void member(const char* key, T& value, const T& fallback);
    /// An absolute local path, stored as a "file:" address.
    void fileUrl(const char* key, QString& path);
    /// What lists show of a task. A damaged file may hold more than any field takes, which is cut off when it is read:
    /// to show it would take gigabytes.
    void title(const char* key, QString& text);
    static constexpr qsizetype longestTitle = 32'767;

    /// For the few records whose form depends on a value.
    bool isReading() const { return reading_; }
    JsonDates dates() const { return dates_; }
    const QJsonObject& object() const { return object_; }

  private:
    QJsonValue valueOf(const char* key) const { return object_.value(QLatin1StringView(key)); }
    template <typename T>
    void read(const char* key, const QJsonValue& json, T& value) const;

    QJsonObject object_;
    JsonDates dates_;
    bool reading_;
};

template <typename T>
concept JsonRecord = requires(T record, JsonMembers& members) { record.describe(members); };

namespace JsonCoding {

[[noreturn]] void failType(const char* expected);
[[noreturn]] void failMember(const char* key, const QString& reason);

void read(const QJsonValue& json, bool& value, JsonDates);
void read(const QJsonValue& json, quint8& value, JsonDates);
void read(const QJsonValue& json, quint16& value, JsonDates);
void read(const QJsonValue& json, qint32& value, JsonDates);
void read(const QJsonValue& json, qint64& value, JsonDates);
void read(const QJsonValue& json, quint32& value, JsonDates);
void read(const QJsonValue& json, quint64& value, JsonDates);
void read(const QJsonValue& json, double& value, JsonDates);
void read(const QJsonValue& json, QString& value, JsonDates);
void read(const QJsonValue& json, QUuid& value, JsonDates);
void read(const QJsonValue& json, Date& value, JsonDates);
void read(const QJsonValue& json, JSONValue& value, JsonDates);

inline QJsonValue write(bool value, JsonDates) { return value; }
inline QJsonValue write(quint8 value, JsonDates) { return value; }
inline QJsonValue write(quint16 value, JsonDates) { return value; }
inline QJsonValue write(qint32 value, JsonDates) { return value; }
inline QJsonValue write(qint64 value, JsonDates) { return value; }
inline QJsonValue write(quint32 value, JsonDates) { return static_cast<qint64>(value); }
QJsonValue write(quint64 value, JsonDates);
inline QJsonValue write(double value, JsonDates) { return jsonNumber(value); }
inline QJsonValue write(const QString& value, JsonDates) { return value; }
QJsonValue write(const QUuid& value, JsonDates);
QJsonValue write(const Date& value, JsonDates dates);
inline QJsonValue write(const JSONValue& value, JsonDates) { return value.toQJson(); }

template <HasRawValues Enum>
void read(const QJsonValue& json, Enum& value, JsonDates) {
    const auto known = json.isString() ? fromRawValue<Enum>(json.toString()) : std::nullopt;
    if (!known) failType("a known word");
    value = *known;
}
template <HasRawValues Enum>
QJsonValue write(const Enum& value, JsonDates) {
    return rawValue(value);
}

template <JsonRecord Record>
void read(const QJsonValue& json, Record& record, JsonDates dates) {
    if (!json.isObject()) failType("an object");
    JsonMembers members(json.toObject(), dates);
    record.describe(members);
}
template <JsonRecord Record>
QJsonValue write(const Record& record, JsonDates dates) {
    JsonMembers members(dates);
    // One member list serves both directions; writing only reads the record.
    const_cast<Record&>(record).describe(members);
    return members.object();
}

template <typename T>
void read(const QJsonValue& json, std::vector<T>& list, JsonDates dates);
template <typename T>
QJsonValue write(const std::vector<T>& list, JsonDates dates);
template <typename T>
void read(const QJsonValue& json, std::map<QString, T>& map, JsonDates dates);
template <typename T>
QJsonValue write(const std::map<QString, T>& map, JsonDates dates);

template <typename T>
void read(const QJsonValue& json, std::optional<T>& value, JsonDates dates) {
    value.reset();
    if (!json.isNull()) read(json, value.emplace(), dates);
}

template <typename T>
void read(const QJsonValue& json, std::vector<T>& list, JsonDates dates) {
    if (!json.isArray()) failType("a list");
    const QJsonArray array = json.toArray();
    list.clear();
    list.reserve(static_cast<std::size_t>(array.size()));
    for (const QJsonValue element : array) {
        T item{};
        read(element, item, dates);
        list.push_back(std::move(item));
    }
}
template <typename T>
QJsonValue write(const std::vector<T>& list, JsonDates dates) {
    QJsonArray array;
    for (const T& item : list) array.append(write(item, dates));
    return array;
}

template <typename T>
void read(const QJsonValue& json, std::map<QString, T>& map, JsonDates dates) {
    if (!json.isObject()) failType("an object");
    const QJsonObject object = json.toObject();
    map.clear();
    for (auto it = object.begin(); it != object.end(); ++it) read(it.value(), map[it.key()], dates);
}
template <typename T>
QJsonValue write(const std::map<QString, T>& map, JsonDates dates) {
    QJsonObject object;
    for (const auto& [key, item] : map) object.insert(key, write(item, dates));
    return object;
}

}  // namespace JsonCoding

template <typename T>
void JsonMembers::member(const char* key, T& value) {
    if (reading_) {
        read(key, valueOf(key), value);
    } else {
        object_.insert(QLatin1StringView(key), JsonCoding::write(value, dates_));
    }
}

template <typename T>
void JsonMembers::member(const char* key, std::optional<T>& value) {
    if (!reading_) {
        if (value) member(key, *value);
        return;
    }
    const QJsonValue json = valueOf(key);
    value.reset();
    if (!json.isUndefined() && !json.isNull()) read(key, json, value.emplace());
}

template <typename T>
void JsonMembers::member(const char* key, T& value, const T& fallback) {
    if (!reading_) return member(key, value);
    const QJsonValue json = valueOf(key);
    if (json.isUndefined() || json.isNull()) {
        value = fallback;
    } else {
        read(key, json, value);
    }
}

template <typename T>
void JsonMembers::read(const char* key, const QJsonValue& json, T& value) const {
    if (json.isUndefined()) JsonCoding::failMember(key, QStringLiteral("is missing"));
    try {
        JsonCoding::read(json, value, dates_);
    } catch (const JsonError& error) {
        JsonCoding::failMember(key, error.detail());
    }
}

/// Reads one stored record. Throws JsonError.
template <typename T>
T fromJson(const QJsonValue& json, JsonDates dates = JsonDates::iso8601) {
    T value{};
    JsonCoding::read(json, value, dates);
    return value;
}
template <typename T>
T fromJson(const QByteArray& text, JsonDates dates = JsonDates::iso8601) {
    return fromJson<T>(parseJson(text), dates);
}

/// Reads a document with one record on each line; empty lines don't count. Throws JsonError.
template <typename T>
std::vector<T> fromJsonLines(const QByteArray& text, JsonDates dates = JsonDates::iso8601) {
    std::vector<T> records;
    for (const QByteArray& line : text.split('\n')) {
        if (!line.isEmpty()) records.push_back(fromJson<T>(line, dates));
    }
    return records;
}

template <typename T>
QJsonValue toJson(const T& value, JsonDates dates = JsonDates::iso8601) {
    return JsonCoding::write(value, dates);
}

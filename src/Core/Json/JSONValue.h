#pragma once

#include <QJsonValue>
#include <QString>

#include <concepts>
#include <map>
#include <optional>
#include <variant>
#include <vector>

/// Any JSON document or fragment, for the open-ended members of records: event payloads, attributes, model answers.
///
/// All numbers are doubles. Values of different kinds are never equal: 1 is neither true nor "1".
class JSONValue {
  public:
    using Object = std::map<QString, JSONValue>;
    using Array = std::vector<JSONValue>;

    JSONValue() : value_(nullptr) {}
    JSONValue(std::nullptr_t) : value_(nullptr) {}
    JSONValue(QString text) : value_(std::move(text)) {}
    JSONValue(std::same_as<bool> auto flag) : value_(flag) {}
    template <typename Number>
        requires(std::is_arithmetic_v<Number> && !std::same_as<Number, bool>)
    JSONValue(Number number) : value_(static_cast<double>(number)) {}
    JSONValue(Object members) : value_(std::move(members)) {}
    JSONValue(Array elements) : value_(std::move(elements)) {}
    JSONValue(const std::vector<QString>& texts) : JSONValue(Array(texts.begin(), texts.end())) {}
    /// An absent value is null.
    template <typename T>
        requires std::constructible_from<JSONValue, T>
    JSONValue(const std::optional<T>& value) : JSONValue(value ? JSONValue(*value) : JSONValue()) {}

    bool isNull() const { return std::holds_alternative<std::nullptr_t>(value_); }
    /// The value as this kind, or nothing when it is of another.
    const QString* string() const { return std::get_if<QString>(&value_); }
    const double* number() const { return std::get_if<double>(&value_); }
    /// The number as an integer, when it is whole and fits.
    std::optional<qint64> wholeNumber() const;
    const bool* boolean() const { return std::get_if<bool>(&value_); }
    const Object* object() const { return std::get_if<Object>(&value_); }
    const Array* array() const { return std::get_if<Array>(&value_); }
    Object* object() { return std::get_if<Object>(&value_); }
    Array* array() { return std::get_if<Array>(&value_); }
    /// Those of an array; none when it is of another kind.
    const Array& elements() const;

    /// The member of an object; nothing when there is none or this is no object.
    const JSONValue* member(const QString& key) const;

    bool operator==(const JSONValue&) const = default;

    static JSONValue fromQJson(const QJsonValue& value);
    QJsonValue toQJson() const;

  private:
    std::variant<QString, double, bool, Object, Array, std::nullptr_t> value_;
};

/// What an object holds under this key; null when it holds nothing there.
const JSONValue& valueIn(const JSONValue::Object& members, const QString& key);
/// The text there; nothing when it holds none.
std::optional<QString> textIn(const JSONValue::Object& members, const QString& key);

size_t qHash(const JSONValue& value, size_t seed = 0);

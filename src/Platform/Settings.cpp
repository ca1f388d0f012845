#include "Platform/Settings.h"

#include "Core/Files/InputFile.h"
#include "Core/Files/OutputFile.h"
#include "Core/Json/JsonText.h"

namespace {

/// JSON has no bytes; they stand in an object of their own.
const QString bytesKey = QStringLiteral("base64");

QJsonValue toJson(const Settings::Value& value) {
    if (const auto* bytes = std::get_if<QByteArray>(&value)) {
        return QJsonObject{{bytesKey, QString::fromLatin1(bytes->toBase64())}};
    }
    if (const auto* text = std::get_if<QString>(&value)) return *text;
    if (const auto* number = std::get_if<qint64>(&value)) return *number;
    return std::get<bool>(value);
}

QJsonObject readValues(const QString& path) {
    if (!Files::exists(path)) return {};
    constexpr qint64 limit = 64 << 20;
    const QByteArray text = InputFile(path).readAll(limit);
    try {
        const QJsonValue document = parseJson(text);
        if (document.isObject()) return document.toObject();
    } catch (const JsonError& error) {
        qWarning("%s: %s", qUtf8Printable(path), error.what());
    }
    Files::write(path + QStringLiteral(".damaged"), text);
    return {};
}

}  // namespace

Settings::Settings(const QString& path) : path_(path), values_(readValues(path)) {}

QJsonObject Settings::allValues() const {
    const std::scoped_lock lock(lock_);
    return values_;
}

std::optional<Settings::Value> Settings::find(const QString& key) const {
    const QJsonValue value = allValues().value(key);
    if (value.isBool()) return value.toBool();
    if (value.isString()) return value.toString();
    if (value[bytesKey].isString()) return QByteArray::fromBase64(value[bytesKey].toString().toLatin1());
    const qint64 number = value.toInteger();
    if (value.isDouble() && value.toDouble() == static_cast<double>(number)) return number;
    return std::nullopt;
}

void Settings::set(const QString& key, const Value& value) { store(key, toJson(value)); }

void Settings::remove(const QString& key) { store(key, QJsonValue::Undefined); }

void Settings::store(const QString& key, const QJsonValue& value) {
    {
        const std::scoped_lock writing(writing_);
        QJsonObject values = allValues();
        if (values.value(key) == value) return;
        values.insert(key, value);  // an undefined value removes the key
        Files::write(path_, writeJson(values, JsonStyle::indented));
        const std::scoped_lock lock(lock_);
        values_ = std::move(values);
    }
    Q_EMIT changed(key);
}

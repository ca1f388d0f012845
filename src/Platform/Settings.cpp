#include "Platform/Settings.h"

#include "Core/Files/Copy.h"
#include "Core/Files/Folders.h"
#include "Core/Files/InputFile.h"
#include "Core/Files/OutputFile.h"
#include "Core/Files/Paths.h"
#include "Core/Json/JsonText.h"

#include <QRegularExpression>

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

/// The members that stand whole in a damaged text. Each begins a line and is followed by a comma or another line, so
/// none is a part of another's value or cut off.
QJsonObject wholeMembers(const QByteArray& text) {
    const QString string = QStringLiteral(R"("(?:[^"\\\n]++|\\.)*+")");
    static const QRegularExpression member(
        QStringLiteral(R"(^[ \t]*+(%1\s*+:\s*+(?:%1|\{\s*+%1\s*+:\s*+%1\s*+\}|true|false|-?\d+))(?=,|\n))").arg(string),
        QRegularExpression::MultilineOption);
    QJsonObject values;
    for (const QRegularExpressionMatch& match : member.globalMatch(QString::fromUtf8(text))) {
        ignoringErrors([&] {
            const QJsonObject found = parseJson('{' + match.captured(1).toUtf8() + '}').toObject();
            values.insert(found.begin().key(), found.begin().value());
        });
    }
    return values;
}

}  // namespace

Settings::Settings(const QString& path) : path_(path), values_(read()) {}

QJsonObject Settings::read() {
    if (!Files::exists(path_)) return {};
    const InputFile file(path_);
    constexpr qint64 largest = 4 << 20;  // a usual one has some kilobytes
    QByteArray text(std::min(file.size(), largest), Qt::Uninitialized);
    text.truncate(file.readAt(0, text));
    try {
        const QJsonValue document = parseJson(text);
        if (document.isObject() && file.size() <= largest) return document.toObject();
    } catch (const JsonError& error) {
        qWarning("%s: %s", qUtf8Printable(path_), error.what());
    }
    QJsonObject values = wholeMembers(text);
    ignoringErrors([&] {  // a full disk must not keep the application from starting
        const QString kept = path_ + QStringLiteral(".damaged");
        Files::remove(kept);
        Files::linkOrCopy(file, kept);
        damagedFile_ = Paths::fileName(kept);
        Files::write(path_, writeJson(values, JsonStyle::indented));
    });
    return values;
}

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

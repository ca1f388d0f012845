#include "Core/Json/JsonText.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <utility>
#include <vector>

namespace {

class Writer {
  public:
    explicit Writer(JsonStyle style) : indented_(style == JsonStyle::indented) {}

    void write(const QJsonValue& value) {
        switch (value.type()) {
            case QJsonValue::Null:
            case QJsonValue::Undefined:
                out_ += "null";
                break;
            case QJsonValue::Bool:
                out_ += value.toBool() ? "true" : "false";
                break;
            case QJsonValue::Double:
                writeNumber(value);
                break;
            case QJsonValue::String:
                writeString(value.toString().toUtf8());
                break;
            case QJsonValue::Array: {
                const QJsonArray array = value.toArray();
                writeList('[', ']', array, [this](const QJsonValue& element) { write(element); });
                break;
            }
            case QJsonValue::Object:
                writeObject(value.toObject());
                break;
        }
    }

    QByteArray take() { return std::move(out_); }

  private:
    template <typename List, typename WriteItem>
    void writeList(char open, char close, const List& items, WriteItem writeItem) {
        out_ += open;
        ++depth_;
        bool first = true;
        for (const auto& item : items) {
            if (!std::exchange(first, false)) out_ += ',';
            newLine();
            writeItem(item);
        }
        --depth_;
        if (!first) newLine();
        out_ += close;
    }

    void writeObject(const QJsonObject& object) {
        std::vector<std::pair<QByteArray, QJsonValue>> members;
        members.reserve(static_cast<std::size_t>(object.size()));
        for (auto it = object.begin(); it != object.end(); ++it) members.emplace_back(it.key().toUtf8(), it.value());
        std::ranges::sort(members, {}, &std::pair<QByteArray, QJsonValue>::first);
        writeList('{', '}', members, [this](const auto& member) {
            writeString(member.first);
            out_ += indented_ ? ": " : ":";
            write(member.second);
        });
    }

    void writeNumber(const QJsonValue& value) {
        // The two fall-backs differ only when the value is no whole number within 64 bits.
        if (const qint64 whole = value.toInteger(0); whole == value.toInteger(1)) {
            out_ += QByteArray::number(whole);
            return;
        }
        const double number = value.toDouble();
        char digits[32];
        out_.append(digits, std::to_chars(std::begin(digits), std::end(digits), number).ptr - digits);
    }

    void writeString(const QByteArray& utf8) {
        out_ += '"';
        for (const char c : utf8) {
            switch (c) {
                case '"':
                    out_ += "\\\"";
                    break;
                case '\\':
                    out_ += "\\\\";
                    break;
                case '\b':
                    out_ += "\\b";
                    break;
                case '\f':
                    out_ += "\\f";
                    break;
                case '\n':
                    out_ += "\\n";
                    break;
                case '\r':
                    out_ += "\\r";
                    break;
                case '\t':
                    out_ += "\\t";
                    break;
                default:
                    if (static_cast<unsigned char>(c) < 0x20) {
                        out_ += "\\u" + QByteArray::number(c, 16).rightJustified(4, '0');
                    } else {
                        out_ += c;
                    }
            }
        }
        out_ += '"';
    }

    void newLine() {
        if (indented_) out_ += '\n' + QByteArray(2 * depth_, ' ');
    }

    QByteArray out_;
    bool indented_;
    int depth_ = 0;
};

}  // namespace

QJsonValue parseJson(const QByteArray& text) {
    // QJsonDocument takes only arrays and objects at the top: any other value is read inside an array.
    QJsonParseError error;
    const QByteArrayView trimmed = QByteArrayView(text).trimmed();
    const bool container = trimmed.startsWith('{') || trimmed.startsWith('[');
    const QJsonDocument document = QJsonDocument::fromJson(container ? text : '[' + text + ']', &error);
    if (error.error != QJsonParseError::NoError) {
        throw JsonError(QStringLiteral("Not valid JSON: %1 (at byte %2)").arg(error.errorString()).arg(error.offset));
    }
    if (document.isObject()) return document.object();
    const QJsonArray array = document.array();
    if (container) return array;
    if (array.size() != 1) throw JsonError(QStringLiteral("Not valid JSON: exactly one value is expected"));
    return array.first();
}

QByteArray writeJson(const QJsonValue& value, JsonStyle style) {
    Writer writer(style);
    writer.write(value);
    return writer.take();
}

QJsonValue jsonNumber(double number) {
    if (!std::isfinite(number)) {
        throw JsonError(QStringLiteral("A number that is not finite can't be written as JSON."));
    }
    return number;
}

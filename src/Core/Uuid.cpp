#include "Core/Uuid.h"

#include <algorithm>
#include <array>

// Not by Qt's own functions, which are slow: a task library has tens of thousands of identifiers.

namespace {

constexpr qsizetype length = 36;

/// The parts between the hyphens, each as so many digits.
struct Parts {
    quint64 values[5] = {};
    static constexpr int digits[] = {8, 4, 4, 4, 12};
};

Parts partsOf(const QUuid& uuid) {
    quint64 end = 0;
    for (const uchar byte : uuid.data4) end = end << 8 | byte;
    return {{uuid.data1, uuid.data2, uuid.data3, end >> 48, end & 0xFFFF'FFFF'FFFF}};
}

QUuid uuidOf(const Parts& parts) {
    QUuid uuid(static_cast<uint>(parts.values[0]), static_cast<ushort>(parts.values[1]),
               static_cast<ushort>(parts.values[2]), 0, 0, 0, 0, 0, 0, 0, 0);
    quint64 end = parts.values[3] << 48 | parts.values[4];
    for (auto byte = std::rbegin(uuid.data4); byte != std::rend(uuid.data4); ++byte, end >>= 8) {
        *byte = static_cast<uchar>(end);
    }
    return uuid;
}

/// The value of each hexadecimal digit, and `none` for all else. To compare letters is slow: nobody can foresee which
/// come next.
constexpr quint8 none = 16;
constexpr auto valuesOfDigits = [] {
    std::array<quint8, 128> values{};
    values.fill(none);
    for (quint8 value = 0; value < 16; ++value) {
        values["0123456789ABCDEF"[value]] = value;
        values["0123456789abcdef"[value]] = value;
    }
    return values;
}();

}  // namespace

QString uuidText(const QUuid& uuid) {
    const Parts parts = partsOf(uuid);
    QString text(length, u'-');
    QChar* letter = text.data();
    for (int part = 0; part < 5; ++part, ++letter) {
        for (int digit = Parts::digits[part] - 1; digit >= 0; --digit) {
            *letter++ = QLatin1Char("0123456789ABCDEF"[parts.values[part] >> 4 * digit & 0xF]);
        }
    }
    return text;
}

std::optional<QUuid> uuidFromText(QStringView text) {
    if (text.size() != length) return std::nullopt;
    Parts parts;
    const char16_t* letter = text.utf16();
    for (int part = 0; part < 5; ++part) {
        if (part > 0 && *letter++ != u'-') return std::nullopt;
        for (int digit = 0; digit < Parts::digits[part]; ++digit) {
            const char16_t code = *letter++;
            const quint8 value = code < valuesOfDigits.size() ? valuesOfDigits[code] : none;
            if (value == none) return std::nullopt;
            parts.values[part] = parts.values[part] << 4 | value;
        }
    }
    return uuidOf(parts);
}

bool isCanonicalUuidText(QStringView text) {
    return uuidFromText(text) && std::ranges::none_of(text, [](QChar letter) { return letter >= u'a'; });
}

#pragma once

#include <QString>

#include <compare>
#include <vector>

/// Comparing texts as people see them: "é" is the same text whether it is stored as one code point or as "e"
/// with an accent. QString's own == and < compare the stored units instead.
namespace Text {

/// The composed form (NFC). Use it as the key of a hash table.
QString canonical(const QString& text);

bool sameText(const QString& a, const QString& b);

/// The order of the composed forms by code point, which is also the order of their UTF-8 bytes.
std::weak_ordering compare(const QString& a, const QString& b);

/// That order for sorting, and for sets and maps whose keys are the same when sameText says so.
struct Less {
    bool operator()(const QString& a, const QString& b) const { return compare(a, b) < 0; }
};

/// Each text once, in the order of first appearance.
std::vector<QString> withoutRepeats(const std::vector<QString>& texts);

}  // namespace Text

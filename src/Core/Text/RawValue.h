#pragma once

#include <QLatin1StringView>
#include <QString>

#include <algorithm>
#include <array>
#include <concepts>
#include <optional>

/// Gives an enumeration its stored texts: specialise it with an array `texts` in the order of the enumerators.
///
///     enum class CollectorStatus { ready, failed };
///     template <> struct RawValues<CollectorStatus> { static constexpr std::array texts{"ready", "failed"}; };
template <typename Enum>
struct RawValues;

template <typename Enum>
concept HasRawValues = std::is_enum_v<Enum> && requires { RawValues<Enum>::texts; };

template <HasRawValues Enum>
QString rawValue(Enum value) {
    return QString::fromUtf8(RawValues<Enum>::texts.at(static_cast<std::size_t>(value)));
}

/// The enumerator with exactly this text, or nothing.
template <HasRawValues Enum>
std::optional<Enum> fromRawValue(const QString& text) {
    const auto& texts = RawValues<Enum>::texts;
    const auto found =
        std::find_if(texts.begin(), texts.end(), [&](const char* raw) { return text == QString::fromUtf8(raw); });
    if (found == texts.end()) return std::nullopt;
    return static_cast<Enum>(found - texts.begin());
}

#pragma once

#include <QLatin1StringView>
#include <QString>

#include <algorithm>
#include <array>
#include <concepts>
#include <optional>
#include <string_view>

/// Gives an enumeration its stored texts: specialise it with an array `texts` in the order of the enumerators. The
/// compiler refuses another number of texts, and a text that is the name of another enumerator.
///
///     enum class CollectorStatus { ready, failed };
///     template <> struct RawValues<CollectorStatus> { static constexpr std::array texts{"ready", "failed"}; };
template <typename Enum>
struct RawValues;

template <typename Enum>
concept HasRawValues = std::is_enum_v<Enum> && requires { RawValues<Enum>::texts; };

namespace RawValueCheck {

/// How the compiler writes the value: "Enum::name", or "(Enum)5" where no enumerator has it.
template <auto value>
constexpr std::string_view written() {
    const std::string_view function = __PRETTY_FUNCTION__;
    const std::size_t start = function.find("value = ") + 8;
    return function.substr(start, function.rfind(']') - start);
}

template <auto value>
constexpr std::string_view name() {
    const std::string_view text = written<value>();
    const std::size_t colon = text.rfind(':');
    const std::size_t bracket = text.rfind(')');
    const bool isEnumerator = bracket == std::string_view::npos || (colon != std::string_view::npos && colon > bracket);
    return isEnumerator ? text.substr(colon + 1) : std::string_view();
}

/// "likely-static" and likelyStatic are the same name.
constexpr bool isSameName(std::string_view text, std::string_view name) {
    const auto next = [](std::string_view& rest) {
        while (!rest.empty() && (rest.front() == '-' || rest.front() == '_')) rest.remove_prefix(1);
        if (rest.empty()) return '\0';
        const char letter = rest.front();
        rest.remove_prefix(1);
        return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter - 'A' + 'a') : letter;
    };
    char letter = 0;
    do {
        letter = next(text);
        if (letter != next(name)) return false;
    } while (letter != '\0');
    return true;
}

template <HasRawValues Enum, std::size_t... places>
constexpr bool fits(std::index_sequence<places...> /*all texts*/) {
    constexpr auto& texts = RawValues<Enum>::texts;
    constexpr std::array names{name<static_cast<Enum>(places)>()...};
    if (std::ranges::count(names, std::string_view()) > 0) return false;
    if (!name<static_cast<Enum>(texts.size())>().empty()) return false;
    for (std::size_t place = 0; place < names.size(); ++place) {
        const auto hasThisName = [&](std::string_view name) { return isSameName(texts[place], name); };
        if (!hasThisName(names[place]) && std::ranges::any_of(names, hasThisName)) return false;
    }
    return true;
}

}  // namespace RawValueCheck

/// Whether there is one text for each enumerator, in their order as far as the names tell it.
template <HasRawValues Enum>
constexpr bool textsFitEnumerators =
    RawValueCheck::fits<Enum>(std::make_index_sequence<RawValues<Enum>::texts.size()>());

template <HasRawValues Enum>
QString rawValue(Enum value) {
    static_assert(textsFitEnumerators<Enum>);
    return QString::fromUtf8(RawValues<Enum>::texts.at(static_cast<std::size_t>(value)));
}

/// The enumerator with exactly this text, or nothing.
template <HasRawValues Enum>
std::optional<Enum> fromRawValue(const QString& text) {
    static_assert(textsFitEnumerators<Enum>);
    const auto& texts = RawValues<Enum>::texts;
    const auto found =
        std::find_if(texts.begin(), texts.end(), [&](const char* raw) { return text == QLatin1StringView(raw); });
    if (found == texts.end()) return std::nullopt;
    return static_cast<Enum>(found - texts.begin());
}

#include "Platform/Linux/Accessibility/NumberedGroup.h"

using namespace Qt::StringLiterals;

std::optional<ForeignText> NumberedGroup::complete(const AccessibleElement& element, std::optional<ForeignText> name) {
    const AtspiRole role = window_.facts().role(element);
    const bool isBox = role == ATSPI_ROLE_COMBO_BOX || role == ATSPI_ROLE_TOGGLE_BUTTON;
    if (role != ATSPI_ROLE_RADIO_BUTTON && (!isBox || name)) return name;
    const auto title = titleAround(element);
    if (!title) return name;
    return ForeignText(name ? *title + u": "_s + name->asWritten() : *title);
}

std::optional<QString> NumberedGroup::titleAround(const AccessibleElement& element) {
    ElementFacts& facts = window_.facts();
    constexpr int outermost = 4;
    auto outer = facts.parent(element);
    for (int level = 0; level < outermost && outer; ++level) {
        const AtspiRole role = facts.role(*outer);
        if (role != ATSPI_ROLE_PANEL && role != ATSPI_ROLE_FILLER) return std::nullopt;
        if (const auto name = facts.name(*outer)) {
            const QString title = name->asWritten();
            return title.back().isDigit() ? std::optional(title) : std::nullopt;
        }
        outer = facts.parent(*outer);
    }
    return std::nullopt;
}

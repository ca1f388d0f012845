#include "Platform/Linux/Accessibility/BrowserDescription.h"

#include "Platform/Linux/Accessibility/OpenedList.h"

std::optional<AccessibleElement> BrowserDescription::meantAt(QPoint place, const AccessibleElement& found) {
    const auto meant = WindowDescription::meantAt(place, found);
    return meant ? std::optional(wholeField(*meant)) : std::nullopt;
}

/// What browsers open is described as a part of their own window: the list of a page, the menu of a right click, and
/// the one of their own button, which is made of buttons.
std::optional<AccessibleElement> BrowserDescription::itemAt(QPoint place) {
    constexpr qint64 mostParts = 60;
    const std::vector<AccessibleElement> parts = childrenOf(root(), mostParts);
    facts().ask(parts, {ElementFacts::Fact::states});
    for (const AccessibleElement& part : parts) {
        if (isHidden(part)) continue;
        const AtspiRole role = facts().role(part);
        if (role == ATSPI_ROLE_COMBO_BOX || Roles::isMenu(role)) {
            if (auto item = OpenedList(*this).itemIn(part, place)) return item;
            continue;
        }
        const QRect area = frameOf(part).value_or(QRect());
        if (!area.contains(place) || !window().shown.frame.contains(area)) continue;
        const AccessibleElement button = innermostAt(place, part);
        if (kindOf(button) == AccessibleKind::control) return button;
    }
    return WindowDescription::itemAt(place);
}

/// Browsers make three of a date.
AccessibleElement BrowserDescription::wholeField(const AccessibleElement& part) {
    if (facts().role(part) != ATSPI_ROLE_SPIN_BUTTON) return part;
    auto around = facts().parent(part);
    constexpr int deepest = 3;
    for (int level = 0; around && level < deepest; ++level) {
        if (facts().role(*around) == ATSPI_ROLE_DATE_EDITOR) return *around;
        around = facts().parent(*around);
    }
    return part;
}

/// The page that is on. Chromium begins to describe its windows only when it is asked for relations: without this
/// question, nothing in a window that was open before would ever have a name.
std::optional<AccessibleElement> BrowserDescription::document() {
    const std::vector<AccessibleElement> embedded = facts().related(root(), ATSPI_RELATION_EMBEDS);
    return embedded.size() == 1 ? std::optional(embedded.front()) : std::nullopt;
}

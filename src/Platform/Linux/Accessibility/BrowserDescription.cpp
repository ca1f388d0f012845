#include "Platform/Linux/Accessibility/BrowserDescription.h"

#include "Platform/Linux/Accessibility/OpenedList.h"

#include <algorithm>

std::optional<AccessibleElement> BrowserDescription::elementAt(QPoint place) {
    auto found = WindowDescription::elementAt(place);
    isBesideMenu_ = found && facts().role(*found) == ATSPI_ROLE_DOCUMENT_WEB && isBesidePanel(*found, place);
    return found;
}

/// The browser's own menu lies over the page. A click beside it closes it and is also one on the page, where nothing
/// else comes of it unless something lies there.
bool BrowserDescription::isBesidePanel(const AccessibleElement& page, QPoint place) {
    constexpr qint64 mostParts = 60;
    std::vector<AccessibleElement> parts = childrenOf(root(), mostParts);
    facts().ask(parts, {ElementFacts::Fact::role, ElementFacts::Fact::states});
    std::erase_if(parts, [this](const AccessibleElement& part) {
        return facts().role(part) != ATSPI_ROLE_PANEL || isHidden(part);
    });
    const QRect area = frameOf(page).value_or(QRect());
    return std::ranges::any_of(parts, [&](const AccessibleElement& part) {
        const QRect frame = frameOf(part).value_or(QRect());
        return frame.intersects(area) && !frame.contains(place);
    });
}

/// Nothing on a page is found then, and no click there counts.
bool BrowserDescription::isGreyedOut(const AccessibleElement& element) {
    if (element != root()) return WindowDescription::isGreyedOut(element);
    const auto page = document();
    return page && hasMessage(*page);
}

/// It lies in a frame of its own beside that of the page.
bool BrowserDescription::hasMessage(const AccessibleElement& page) {
    const auto frame = facts().parent(page);
    const auto around = frame ? facts().parent(*frame) : std::nullopt;
    if (!around || facts().role(*frame) != ATSPI_ROLE_INTERNAL_FRAME) return false;
    constexpr qint64 mostFrames = 10;
    return std::ranges::any_of(childrenOf(*around, mostFrames), [&](const AccessibleElement& other) {
        return other != *frame && facts().role(other) == ATSPI_ROLE_INTERNAL_FRAME && !isHidden(other);
    });
}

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

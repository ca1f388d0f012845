#include "Platform/Linux/Accessibility/FirefoxDescription.h"

#include <algorithm>

std::optional<AccessibleElement> FirefoxDescription::elementAt(QPoint place) {
    auto found = BrowserDescription::elementAt(place);
    isBesideMenu_ = found && facts().role(*found) == ATSPI_ROLE_DOCUMENT_WEB && isBesidePanel(*found, place);
    return found;
}

/// The browser's own menu lies over the page. A click beside it closes it and is also one on the page, where nothing
/// else comes of it unless something lies there.
bool FirefoxDescription::isBesidePanel(const AccessibleElement& page, QPoint place) {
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
bool FirefoxDescription::isGreyedOut(const AccessibleElement& element) {
    if (element != root()) return BrowserDescription::isGreyedOut(element);
    const auto page = document();
    return page && hasMessage(*page);
}

/// It lies in a frame of its own beside that of the page.
bool FirefoxDescription::hasMessage(const AccessibleElement& page) {
    const auto frame = facts().parent(page);
    const auto around = frame ? facts().parent(*frame) : std::nullopt;
    if (!around || facts().role(*frame) != ATSPI_ROLE_INTERNAL_FRAME) return false;
    constexpr qint64 mostFrames = 10;
    return std::ranges::any_of(childrenOf(*around, mostFrames), [&](const AccessibleElement& other) {
        return other != *frame && facts().role(other) == ATSPI_ROLE_INTERNAL_FRAME && !isHidden(other);
    });
}

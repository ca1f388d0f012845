#include "Platform/Linux/Accessibility/OpenTabs.h"

#include <algorithm>

namespace {

constexpr int widestButton = 32;

}  // namespace

std::optional<OpenTab> OpenTabs::tabAt(QPoint place, const AccessibleElement& found) {
    const AtspiRole role = facts_.role(found);
    const auto tab = role == ATSPI_ROLE_PAGE_TAB        ? std::optional(found)
                     : role == ATSPI_ROLE_PUSH_BUTTON   ? tabWith(found)
                     : role == ATSPI_ROLE_PAGE_TAB_LIST ? tabNear(place, found)
                                                        : std::nullopt;
    const auto row = tab ? facts_.parent(*tab) : std::nullopt;
    if (!row || facts_.role(*row) != ATSPI_ROLE_PAGE_TAB_LIST) return std::nullopt;
    const QRect frame = window_.frameOf(*tab).value_or(QRect());
    const bool isAtEnd = *tab != found || std::min(place.x() - frame.left(), frame.right() - place.x()) < widestButton;
    return OpenTab{*row, facts_.childCount(*row), window_.nameOf(*tab).value_or(ForeignText()), isAtEnd};
}

/// Nor is it a button on the page of a tab: that has a part around it, or is wider.
std::optional<AccessibleElement> OpenTabs::tabWith(const AccessibleElement& button) {
    const auto frame = window_.frameOf(button);
    const auto around = frame && frame->width() <= widestButton ? facts_.parent(button) : std::nullopt;
    return around && facts_.role(*around) == ATSPI_ROLE_PAGE_TAB ? around : std::nullopt;
}

/// The one whose name ends there, or else has its middle nearest: tabs that share all of the width are equally wide.
std::optional<AccessibleElement> OpenTabs::tabNear(QPoint place, const AccessibleElement& row) {
    constexpr qint64 most = 200;
    std::vector<AccessibleElement> tabs = window_.childrenOf(row, most);
    std::erase_if(tabs, [this](const AccessibleElement& one) {
        return facts_.role(one) != ATSPI_ROLE_PAGE_TAB || window_.isHidden(one) || !window_.frameOf(one);
    });
    const auto distance = [&](const AccessibleElement& tab) {
        const QRect name = *window_.frameOf(tab);
        const bool endsThere = QRect(name.topRight(), QSize(widestButton, name.height())).contains(place);
        return endsThere ? 0 : (name.center() - place).manhattanLength();
    };
    const auto nearest = std::ranges::min_element(tabs, {}, distance);
    return nearest == tabs.end() ? std::nullopt : std::optional(*nearest);
}

bool OpenTabs::isClosed(const OpenTab& tab) {
    return facts_.role(tab.row) != ATSPI_ROLE_PAGE_TAB_LIST || facts_.childCount(tab.row) < tab.count;
}

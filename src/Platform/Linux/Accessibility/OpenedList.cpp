#include "Platform/Linux/Accessibility/OpenedList.h"

#include <algorithm>
#include <cstdlib>
#include <deque>
#include <ranges>

namespace {

constexpr qint64 longestMenu = 60;

}  // namespace

std::optional<AccessibleElement> OpenedList::itemAt(QPoint place) {
    const int left = frame_.left() + 5;
    for (const int y : {frame_.top() - 5, frame_.bottom() + 5}) {
        if (auto item = itemOfOpenerAt({left, y}, place)) return item;
    }
    // A menu that was opened from another menu lies beside it.
    const auto menu = menuIn(window_.root());
    if (auto item = menu ? itemIn(*menu, place) : std::nullopt) return item;
    // A list may cover its box, so that the choice so far stays where it was.
    constexpr int lowestBox = 18;
    for (int y = frame_.top() + 5; y < frame_.bottom(); y += lowestBox) {
        if (auto item = itemOfOpenerAt({left, y}, place)) return item;
    }
    return std::nullopt;
}

std::optional<AccessibleElement> OpenedList::itemBelowMenuBar(QPoint place) {
    constexpr int border = 5;
    constexpr qint64 mostParts = 15;
    const std::vector<AccessibleElement> parts = window_.childrenOf(window_.root(), mostParts);
    const auto bar =
        std::ranges::find(parts, ATSPI_ROLE_MENU_BAR, [this](const auto& one) { return facts_.role(one); });
    if (bar == parts.end()) return std::nullopt;
    const QRect barFrame = window_.frameOf(*bar).value_or(QRect());
    if (barFrame.isEmpty()) return std::nullopt;
    if (std::abs(frame_.top() - barFrame.bottom()) > border) return itemFurtherFrom(*bar, place);
    const std::vector<AccessibleElement> titles = window_.childrenOf(*bar, longestMenu);
    facts_.ask(titles, {ElementFacts::Fact::frame});
    const auto title = std::ranges::find_if(titles, [&](const AccessibleElement& one) {
        return std::abs(window_.frameOf(one).value_or(QRect()).left() - frame_.left()) <= border;
    });
    return title == titles.end() ? std::nullopt : itemIn(*title, place);
}

/// In a menu that was opened from another one. What has opened each on the way there says that it has the keyboard.
std::optional<AccessibleElement> OpenedList::itemFurtherFrom(const AccessibleElement& bar, QPoint place) {
    constexpr int deepest = 5;
    AccessibleElement menu = bar;
    for (int depth = 0; depth < deepest; ++depth) {
        const std::vector<AccessibleElement> items = window_.childrenOf(menu, longestMenu);
        facts_.ask(items, {ElementFacts::Fact::states});
        const auto opener = std::ranges::find_if(
            items, [this](const AccessibleElement& item) { return facts_.has(item, ATSPI_STATE_FOCUSED); });
        const auto opened = opener == items.end() ? items : window_.childrenOf(*opener, 1);
        if (opener == items.end() || opened.empty() || !Roles::isMenu(facts_.role(opened.front()))) break;
        menu = opened.front();
        if (facts_.frame(menu) == frame_) return itemIn(menu, place);
    }
    return std::nullopt;
}

std::optional<AccessibleElement> OpenedList::itemOfOpenerAt(QPoint opener, QPoint place) {
    const AccessibleElement element = window_.innermostAt(opener, window_.root());
    return Roles::opensList(facts_.role(element)) ? itemIn(element, place) : std::nullopt;
}

std::optional<AccessibleElement> OpenedList::itemIn(const AccessibleElement& list, QPoint place, int depth) {
    constexpr int deepest = 10;
    const std::vector<AccessibleElement> items = window_.childrenOf(list, longestMenu);
    if (depth == deepest || isClosed(list, items)) return std::nullopt;
    facts_.ask(items, {ElementFacts::Fact::frame});
    const auto isHere = [&](const AccessibleElement& item) {
        const QRect area = window_.frameOf(item).value_or(QRect());
        return area.contains(place) && frame_.contains(area.center()) && !facts_.isHidden(item);
    };
    const auto here = std::ranges::find_if(items, isHere);
    if (here != items.end()) {
        if (auto inner = itemIn(*here, place, depth + 1)) return inner;
        if (Roles::isItem(facts_.role(*here))) return *here;
    }
    for (const AccessibleElement& item : items) {
        if (auto inner = itemIn(item, place, depth + 1)) return inner;
    }
    return std::nullopt;
}

/// Some programs select the title of an open menu, others show all of its items.
bool OpenedList::isClosed(const AccessibleElement& list, const std::vector<AccessibleElement>& items) {
    constexpr int few = 3;
    const auto isHidden = [this](const AccessibleElement& item) { return facts_.isHidden(item); };
    return std::ranges::all_of(items | std::views::take(few), isHidden) && !facts_.has(list, ATSPI_STATE_SELECTED);
}

std::optional<AccessibleElement> OpenedList::menuIn(const AccessibleElement& window) {
    std::deque<AccessibleElement> parts{window};
    constexpr int mostParts = 40;  // menus stand before most others
    constexpr qint64 mostInside = 15;
    for (int count = 0; count < mostParts && !parts.empty(); ++count) {
        const AccessibleElement part = parts.front();
        parts.pop_front();
        if (Roles::isMenu(facts_.role(part))) {
            // A menu bar without any height is not the one that is shown.
            if (!window_.frameOf(part).value_or(QRect()).isEmpty()) return part;
        } else if (!facts_.isHidden(part)) {
            std::ranges::copy(window_.childrenOf(part, mostInside), std::back_inserter(parts));
        }
    }
    return std::nullopt;
}

bool OpenedList::isPlaceOf(const QRect& list, const QRect& box) {
    const auto isNear = [](int one, int other) { return std::abs(one - other) <= 5; };
    const bool isBeside = isNear(box.bottom(), list.top()) || isNear(box.top(), list.bottom());
    return isBeside && isNear(box.left(), list.left()) && box.width() <= list.width() + 5;
}

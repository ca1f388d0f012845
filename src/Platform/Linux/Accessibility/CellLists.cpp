#include "Platform/Linux/Accessibility/CellLists.h"

#include "Platform/Linux/Accessibility/OpenedList.h"

#include <QDeadlineTimer>
#include <QThread>

#include <algorithm>

std::optional<AccessibleElement> CellLists::meantAt(QPoint place, const AccessibleElement& found) {
    const AtspiRole role = facts_.role(found);
    if (role == ATSPI_ROLE_TABLE_CELL) return cellWithButtonAt(place, found);
    return window_.window().isPopUp() && Roles::isTable(role) ? rowAt(place.y(), found) : found;
}

/// Programs say of the rows of a list that they begin further right than they do, and end before the next one begins.
AccessibleElement CellLists::rowAt(int y, const AccessibleElement& list) {
    const int middle = window_.window().shown.frame.center().x();
    for (const int height : {y, y - 1, y + 1}) {
        const AccessibleElement row = window_.innermostAt({middle, height}, list);
        if (facts_.role(row) == ATSPI_ROLE_TABLE_CELL) return row;
    }
    return list;
}

/// The button of the current cell is drawn over the next one, and that one is found there.
std::optional<AccessibleElement> CellLists::cellWithButtonAt(QPoint place, const AccessibleElement& cell) {
    constexpr int widestButton = 18;
    const QRect frame = window_.frameOf(cell).value_or(QRect());
    if (!frame.contains(place) || place.x() - frame.left() >= widestButton) return cell;
    const AccessibleElement before = window_.innermostAt({frame.left() - 3, place.y()}, window_.root());
    if (!window_.mayHaveList(before)) return cell;
    if (hasKeyboardNow(before)) {
        if (window_.tellsLists()) return before;
        // The press takes the keyboard to the next cell or to the list. The program may be about to hear of it.
        constexpr int longestMs = 60;
        const QDeadlineTimer end(longestMs);
        while (hasKeyboardNow(before)) {
            if (end.hasExpired()) return std::nullopt;
            QThread::msleep(20);
        }
    }
    const QRect box = window_.frameOf(before).value_or(QRect());
    const auto isItsList = [&](const AccessibleElement& window) {
        return OpenedList::isPlaceOf(window_.frameOf(window).value_or(QRect()), box);
    };
    return std::ranges::any_of(window_.otherWindows(), isItsList) ? before : cell;
}

bool CellLists::hasKeyboardNow(const AccessibleElement& cell) {
    facts_.forget(cell, ElementFacts::Fact::states);
    return facts_.has(cell, ATSPI_STATE_FOCUSED);
}

#include "Platform/Linux/Accessibility/OfficeDescription.h"

#include "Platform/Linux/Accessibility/CellLists.h"

#include <algorithm>

using namespace Qt::StringLiterals;

std::optional<AccessibleElement> OfficeDescription::elementAt(QPoint place) {
    origin_ -= std::exchange(belowMenus_, QPoint());
    return WindowDescription::elementAt(place);
}

/// What lies below the menu bar takes no account of the bar.
AccessibleElement OfficeDescription::find(QPoint place) {
    const auto inside = childrenOf(root(), 1);
    const auto parts = inside.empty() ? inside : childrenOf(inside.front(), 3);
    const auto contents = parts.size() == 2 ? childrenOf(parts.back(), 1) : std::vector<AccessibleElement>();
    if (contents.empty() || facts().role(contents.front()) != ATSPI_ROLE_ROOT_PANE) return innermostAt(place, root());
    const QRect shown = frameOf(parts.back()).value_or(QRect());
    const QRect told = frameOf(contents.front()).value_or(shown);
    if (!shown.contains(place) || told.size() != shown.size()) return innermostAt(place, root());
    belowMenus_ = shown.topLeft() - told.topLeft();
    origin_ += belowMenus_;
    return findFrom({root(), contents.front()}, place);
}

/// On a slide, the first part is the page, and each of the others lies over those before it.
std::optional<AccessibleElement> OfficeDescription::partAt(QPoint place, const AccessibleElement& element) {
    if (facts().role(element) != ATSPI_ROLE_DOCUMENT_PRESENTATION) return WindowDescription::partAt(place, element);
    constexpr qint64 mostShapes = 200;
    const std::vector<AccessibleElement> parts = childrenOf(element, mostShapes);
    return parts.empty() ? std::nullopt : shownAt(place, {parts.rbegin(), std::prev(parts.rend())});
}

/// The title of a slide has a name, and the text in it has none.
std::optional<AccessibleElement> OfficeDescription::shapeAround(const AccessibleElement& text) {
    auto shape = facts().role(text) == ATSPI_ROLE_PARAGRAPH ? facts().parent(text) : std::nullopt;
    const auto slide = shape ? facts().parent(*shape) : std::nullopt;
    return slide && facts().role(*slide) == ATSPI_ROLE_DOCUMENT_PRESENTATION ? shape : std::nullopt;
}

std::optional<AccessibleElement> OfficeDescription::meantAt(QPoint place, const AccessibleElement& found) {
    if (auto shape = shapeAround(found)) return shape;
    const auto meant = CellLists(*this).meantAt(place, found);
    return meant == found ? WindowDescription::meantAt(place, found) : meant;
}

bool OfficeDescription::mayHaveList(const AccessibleElement& cell) {
    return facts().role(cell) == ATSPI_ROLE_TABLE_CELL && facts().attribute(cell, u"isdropdown"_s) == u"true";
}

/// In dialogs, a text and a button are shown in the place of a box, and only that has a label.
AccessibleElement OfficeDescription::wholeField(const AccessibleElement& part) {
    const auto parent = Roles::isClickable(facts().role(part)) ? std::nullopt : facts().parent(part);
    const auto parts = parent ? childrenOf(*parent, 4) : std::vector<AccessibleElement>();
    const auto box = std::ranges::find_if(parts, [this](const AccessibleElement& one) {
        return facts().role(one) == ATSPI_ROLE_COMBO_BOX && isHidden(one);
    });
    return parts.size() == 3 && box != parts.end() ? *box : part;
}

#include "Platform/Linux/Accessibility/OfficeDescription.h"

#include "Platform/Linux/Accessibility/CellLists.h"
#include "Platform/Linux/Accessibility/DocumentCells.h"
#include "Platform/Linux/Accessibility/NumberedGroup.h"

#include <algorithm>

using namespace Qt::StringLiterals;

std::optional<AccessibleElement> OfficeDescription::elementAt(QPoint place) {
    origin_ -= std::exchange(belowMenus_, QPoint());
    return WindowDescription::elementAt(place);
}

/// What lies below the menu bar takes no account of the bar.
AccessibleElement OfficeDescription::find(QPoint place) {
    const std::vector<AccessibleElement> way = wayBelowMenus();
    if (way.empty()) return innermostAt(place, root());
    const QRect shown = frameOf(way[1]).value_or(QRect());
    const QRect told = frameOf(way[2]).value_or(shown);
    if (!shown.contains(place) || told.size() != shown.size()) return innermostAt(place, root());
    belowMenus_ = shown.topLeft() - told.topLeft();
    origin_ += belowMenus_;
    return findFrom(way, place);
}

/// From the window to what it shows there, by way of the area that has this place.
std::vector<AccessibleElement> OfficeDescription::wayBelowMenus() {
    // A window may show another document since then.
    const auto isContents = [this](const AccessibleElement& part) {
        return facts().role(part) == ATSPI_ROLE_ROOT_PANE;
    };
    const std::vector<AccessibleElement> known = KnownPrograms::recall(WindowMemory::way, window().shown);
    if (known.size() > 2 && isContents(known[2])) return {known.begin(), known.begin() + 3};
    const auto inside = childrenOf(root(), 1);
    const auto parts = inside.empty() ? inside : childrenOf(inside.front(), 3);
    const auto contents = parts.size() == 2 ? childrenOf(parts.back(), 1) : std::vector<AccessibleElement>();
    if (contents.empty() || !isContents(contents.front())) return {};
    return {root(), parts.back(), contents.front()};
}

/// The first part is the page of a slide, or the cells of a sheet, and each of the others lies over those before it.
std::optional<AccessibleElement> OfficeDescription::partAt(QPoint place, const AccessibleElement& element) {
    const AtspiRole role = facts().role(element);
    if (const auto sheet = role == ATSPI_ROLE_TABLE ? facts().parent(element) : std::nullopt;
        sheet && facts().role(*sheet) == ATSPI_ROLE_DOCUMENT_SPREADSHEET) {
        return facts().elementAt(place - origin_, element);
    }
    if (role == ATSPI_ROLE_TABLE_CELL && DocumentCells(*this).isInSheet(element)) return std::nullopt;
    if (role != ATSPI_ROLE_DOCUMENT_PRESENTATION && role != ATSPI_ROLE_DOCUMENT_SPREADSHEET) {
        return WindowDescription::partAt(place, element);
    }
    constexpr qint64 mostShapes = 200;
    const std::vector<AccessibleElement> parts = childrenOf(element, mostShapes);
    if (parts.empty()) return std::nullopt;
    const auto part = shownAt(place, {parts.rbegin(), std::prev(parts.rend())});
    return part || role == ATSPI_ROLE_DOCUMENT_PRESENTATION ? part : parts.front();
}

/// The title of a slide has a name, and the text in it has none.
std::optional<AccessibleElement> OfficeDescription::shapeAround(const AccessibleElement& text) {
    auto shape = facts().role(text) == ATSPI_ROLE_PARAGRAPH ? facts().parent(text) : std::nullopt;
    const auto slide = shape ? facts().parent(*shape) : std::nullopt;
    return slide && facts().role(*slide) == ATSPI_ROLE_DOCUMENT_PRESENTATION ? shape : std::nullopt;
}

std::optional<AccessibleElement> OfficeDescription::meantAt(QPoint place, const AccessibleElement& found) {
    if (auto shape = shapeAround(found)) return shape;
    if (auto cell = DocumentCells(*this).around(found)) return cell;
    const auto meant = CellLists(*this).meantAt(place, found);
    return meant == found ? WindowDescription::meantAt(place, found) : meant;
}

std::optional<ForeignText> OfficeDescription::nameOf(const AccessibleElement& element) {
    if (DocumentCells(*this).isCoveredBy(element)) return std::nullopt;
    return NumberedGroup(*this).complete(element, WindowDescription::nameOf(element));
}

std::optional<ForeignText> OfficeDescription::descriptionOf(const AccessibleElement& element) {
    return DocumentCells(*this).isCoveredBy(element) ? std::nullopt : WindowDescription::descriptionOf(element);
}

std::optional<ForeignText> OfficeDescription::labelOf(const AccessibleElement& element) {
    if (DocumentCells cells(*this); cells.isOne(element)) return cells.nameOf(element);
    auto label = WindowDescription::labelOf(element);
    return label ? label : nameOfTool(element);
}

/// Of a box in a tool bar, its field and its button have no name, but what holds both; of a tab of the side bar, it is
/// the tool bar that holds nothing else.
std::optional<ForeignText> OfficeDescription::nameOfTool(const AccessibleElement& part) {
    if (!Roles::isButton(facts().role(part)) && facts().role(part) != ATSPI_ROLE_TEXT) return std::nullopt;
    constexpr int outermost = 8;
    std::optional<ForeignText> name;
    auto outer = facts().parent(part);
    for (int level = 0; level < outermost && outer && Roles::isArea(facts().role(*outer)); ++level) {
        const bool isBar = facts().role(*outer) == ATSPI_ROLE_TOOL_BAR;
        if (!name && (!isBar || childrenOf(*outer, 2).size() == 1)) name = facts().name(*outer);
        if (isBar) return name;
        outer = facts().parent(*outer);
    }
    return std::nullopt;
}

/// While somebody writes a formula, a click on a cell only adds its name there, and the writing goes on where it was.
bool OfficeDescription::isFilledOrChosen(const AccessibleElement& element) {
    const auto is = [&](AtspiStateType state) { return facts().has(element, state); };
    const AtspiRole role = facts().role(element);
    const bool isOnlyNamed = role == ATSPI_ROLE_TABLE_CELL && is(ATSPI_STATE_SELECTED) && !is(ATSPI_STATE_FOCUSED) &&
                             !is(ATSPI_STATE_FOCUSABLE);
    return !isOnlyNamed && (Roles::isLong(role) || Roles::isFilledOrChosen(role));
}

/// The tools that hang from a button are gone by the time they are asked for, and complain that they have no place.
std::vector<AccessibleElement> OfficeDescription::childrenOf(const AccessibleElement& element, qint64 limit) {
    std::vector<AccessibleElement> parts = WindowDescription::childrenOf(element, limit);
    const bool isInPopUp = !window().shown.isManaged && !window().isPart;
    if (isInPopUp && parts.size() == 1 && !facts().isTold(parts.front())) parts.clear();
    return parts;
}

bool OfficeDescription::mayHaveList(const AccessibleElement& cell) {
    return facts().role(cell) == ATSPI_ROLE_TABLE_CELL && facts().attribute(cell, u"isdropdown"_s) == u"true";
}

std::optional<ForeignText> OfficeDescription::labelBeside(const AccessibleElement& element) {
    return WindowDescription::labelBeside(boxShownBy(element).value_or(element));
}

AccessibleElement OfficeDescription::wholeField(const AccessibleElement& part) {
    if (auto cell = DocumentCells(*this).around(part)) return *cell;
    return boxShownBy(part).value_or(part);
}

/// In dialogs, a text and a button are shown in the place of a box, and only that has a label.
std::optional<AccessibleElement> OfficeDescription::boxShownBy(const AccessibleElement& part) {
    const AtspiRole role = facts().role(part);
    const bool mayShowBox = role == ATSPI_ROLE_TOGGLE_BUTTON || role == ATSPI_ROLE_TEXT;
    const auto parent = mayShowBox ? facts().parent(part) : std::nullopt;
    const auto parts = parent ? childrenOf(*parent, 4) : std::vector<AccessibleElement>();
    const auto box = std::ranges::find_if(parts, [this](const AccessibleElement& one) {
        return facts().role(one) == ATSPI_ROLE_COMBO_BOX && isHidden(one);
    });
    return parts.size() == 3 && box != parts.end() ? std::optional(*box) : std::nullopt;
}

#include "Platform/Linux/Accessibility/OfficeUnderKde.h"

#include "Platform/Linux/Accessibility/CellLists.h"
#include "Platform/Linux/Accessibility/DocumentCells.h"
#include "Platform/Linux/Accessibility/NumberedGroup.h"

#include <algorithm>

OfficeUnderKde::OfficeUnderKde(const FoundWindow& window, const KnownProgram& program, ElementFacts facts)
    : QtDescription(window, program, std::move(facts)) {
    // Messages don't know that they belong to the program, nor do lists.
    for (const AccessibleElement& one : otherWindows()) this->facts().noteParent(one, program.root);
    this->facts().noteParent(root(), program.root);
}

std::optional<QRect> OfficeUnderKde::frameOf(const AccessibleElement& element) {
    auto told = facts().frame(element);
    const auto isWindow = [this](const AccessibleElement& one) { return Roles::isWindow(facts().role(one)); };
    const QRect area = window().isPart ? QRect() : window().shown.frame;
    if (told && element == root() && !isWindow(element) && !area.isEmpty()) {
        told->moveBottomLeft(area.bottomLeft());  // below its title bar
        return told;
    }
    const auto outer = facts().parent(element);
    if (!told || !outer) return told;
    if (outer == program().root) {
        // The list of a cell counts from the window that it belongs to.
        const bool isList = element != root() && !isWindow(element) && isWindow(root());
        return isList ? told->translated(frameOf(root()).value_or(QRect()).topLeft()) : *told;
    }
    if (const auto around = areaOf(*outer)) {
        // Some are told to lie beside the one that they fill.
        const bool fills = told->size() == around->size() && !told->topLeft().isNull();
        return fills ? *around : told->translated(around->topLeft());
    }
    // What lies below the menu bar does not know that.
    if (!Roles::isMenu(facts().role(*outer)) && isWindow(element))
        told->moveBottomLeft(frameOf(*outer).value_or(*told).bottomLeft());
    return told;
}

/// From whose corner the places in an element count; nothing in windows and menus, which are the toolkit's own: it
/// knows where their parts are.
std::optional<QRect> OfficeUnderKde::areaOf(const AccessibleElement& outer) {
    const auto around = facts().parent(outer);
    const bool isWindow = Roles::isWindow(facts().role(outer));
    if (!around || (around == program().root && isWindow)) return std::nullopt;
    const auto [known, isNew] = areas_.try_emplace(outer);
    if (!isNew) return known->second;
    if (facts().role(outer) == ATSPI_ROLE_LIST && facts().role(*around) == ATSPI_ROLE_COMBO_BOX) {
        known->second = areaOfOpenList(outer);
    } else if (around == program().root || areaOf(*around) || isWindow) {
        known->second = frameOf(outer);
    }
    return known->second;
}

/// The open list of a box knows where it is, but its items count from where its window says that it is.
std::optional<QRect> OfficeUnderKde::areaOfOpenList(const AccessibleElement& list) {
    const QRect shown = facts().frame(list).value_or(QRect());
    for (const AccessibleElement& window : otherWindows()) {
        const QRect told = facts().frame(window).value_or(QRect());
        const bool isItsWindow = !told.isEmpty() && told.size() == shown.size() && facts().hasChildren(window);
        if (isItsWindow) return shown.translated(-told.topLeft());
    }
    return std::nullopt;
}

/// It looks for the place itself, and not for where it lies in an element, in all that this one contains.
std::optional<AccessibleElement> OfficeUnderKde::partAt(QPoint place, const AccessibleElement& element) {
    const AtspiRole role = facts().role(element);
    if (role == ATSPI_ROLE_INVALID) return std::nullopt;    // it may have millions of cells
    if (role == ATSPI_ROLE_COMBO_BOX) return std::nullopt;  // its field would have the name of what was in it
    if (Roles::isTable(role)) return cellAt(place, element);
    if (role == ATSPI_ROLE_TABLE_CELL) return std::nullopt;  // what lies in it is its content
    constexpr qint64 mostParts = 200;
    const std::vector<AccessibleElement> parts = childrenOf(element, mostParts);
    const auto part = shownAt(place, parts);
    return part || role != ATSPI_ROLE_PAGE_TAB_LIST ? part : onPageOf(parts, place);
}

std::optional<AccessibleElement> OfficeUnderKde::meantAt(QPoint place, const AccessibleElement& found) {
    const auto meant = CellLists(*this).meantAt(place, found);
    return meant == found ? QtDescription::meantAt(place, found) : meant;
}

/// Rows that have a check box end the program when they are asked for it.
QStringList OfficeUnderKde::actionsOf(const AccessibleElement& element, qint64 limit) {
    const auto outer = facts().parent(element);
    const AtspiRole role = outer ? facts().role(*outer) : ATSPI_ROLE_INVALID;
    return Roles::isLong(role) ? QStringList() : QtDescription::actionsOf(element, limit);
}

bool OfficeUnderKde::isOneOfSeveral(const AccessibleElement& item) {
    return facts().role(item) == ATSPI_ROLE_MENU_ITEM || QtDescription::isOneOfSeveral(item);
}

bool OfficeUnderKde::mayHaveList(const AccessibleElement& cell) { return facts().role(cell) == ATSPI_ROLE_TABLE_CELL; }

std::optional<ForeignText> OfficeUnderKde::nameOf(const AccessibleElement& element) {
    if (DocumentCells(*this).isCoveredBy(element)) return std::nullopt;
    return NumberedGroup(*this).complete(element, QtDescription::nameOf(element));
}

std::optional<ForeignText> OfficeUnderKde::descriptionOf(const AccessibleElement& element) {
    return DocumentCells(*this).isCoveredBy(element) ? std::nullopt : QtDescription::descriptionOf(element);
}

/// Texts are never asked for, so only the names of cells are surely none. A field may be named by what was typed there.
std::optional<ForeignText> OfficeUnderKde::labelOf(const AccessibleElement& element) {
    if (Roles::isNamedByContent(facts().role(element))) {
        DocumentCells cells(*this);
        return cells.isOne(element) ? cells.nameOf(element) : std::nullopt;
    }
    return isEditable(element) ? std::nullopt : facts().name(element);
}

std::optional<ForeignText> OfficeUnderKde::labelBeside(const AccessibleElement& element) {
    if (auto label = QtDescription::labelBeside(element)) return label;
    // It is told the other way round.
    const std::vector<AccessibleElement> labels = facts().related(element, ATSPI_RELATION_LABEL_FOR);
    if (labels.size() == 1) return textOf(labels.front());
    return facts().role(element) == ATSPI_ROLE_COMBO_BOX ? nameOfWrapper(element) : std::nullopt;
}

/// In a tool bar, it is not the box that has a name but what holds it and nothing else.
std::optional<ForeignText> OfficeUnderKde::nameOfWrapper(const AccessibleElement& element) {
    constexpr int outermost = 4;
    auto wrapper = facts().parent(element);
    for (int level = 0; level < outermost && wrapper && childrenOf(*wrapper, 2).size() == 1; ++level) {
        if (auto name = facts().name(*wrapper)) return name;
        wrapper = facts().parent(*wrapper);
    }
    return std::nullopt;
}

std::optional<AccessibleElement> OfficeUnderKde::keyboardAt(std::optional<QPoint> clicked, const QString& near) {
    if (!window().shown.isManaged) return itemWithKeyboard();
    return DocumentCells(*this).withKeyboard(clicked, near);
}

/// Of an open list.
std::optional<AccessibleElement> OfficeUnderKde::itemWithKeyboard() {
    const auto isList = [this](const AccessibleElement& one) { return facts().role(one) == ATSPI_ROLE_LIST; };
    std::vector<AccessibleElement> parts{root()};
    constexpr int deepest = 6;
    for (int depth = 0; depth < deepest && parts.size() == 1 && !isList(parts.front()); ++depth) {
        parts = childrenOf(parts.front(), 2);
    }
    if (parts.size() != 1 || !isList(parts.front())) return std::nullopt;
    constexpr qint64 longest = 60;
    const std::vector<AccessibleElement> items = childrenOf(parts.front(), longest);
    const auto item = std::ranges::find_if(
        items, [this](const AccessibleElement& one) { return facts().has(one, ATSPI_STATE_FOCUSED); });
    return item == items.end() ? std::nullopt : std::optional(*item);
}

#include "Platform/Linux/Accessibility/DocumentCells.h"

#include "Core/Text/CellName.h"

#include <algorithm>

namespace {

/// Counted from 0.
struct Cell {
    int row = 0;
    int column = 0;
};

/// As far as one key leads; first to the right and below. Return leads below the cell where the row was begun. Who
/// types fast may be a few cells further already.
std::vector<Cell> cellsNear(const CellName& name) {
    const int row = name.rowIndex();
    const int column = name.columnIndex();
    std::vector<Cell> cells{{row, column + 1}, {row, column}};
    constexpr int longestRow = 30;
    for (int left = column; left >= std::max(column - longestRow, 0); --left) cells.push_back({row + 1, left});
    constexpr int further = 4;
    for (int right = 1; right <= further; ++right) {
        cells.push_back({row, column + 1 + right});
        cells.push_back({row + 1, column + right});
        cells.push_back({row + 1 + right, column});
    }
    cells.push_back({row, column - 1});
    cells.push_back({row - 1, column});
    std::erase_if(cells, [](const Cell& one) { return one.row < 0 || one.column < 0; });
    return cells;
}

}  // namespace

std::optional<AccessibleElement> DocumentCells::documentOf(const AccessibleElement& cell) {
    const auto table = facts_.parent(cell);
    return table ? facts_.parent(*table) : std::nullopt;
}

bool DocumentCells::isOne(const AccessibleElement& element) {
    if (facts_.role(element) != ATSPI_ROLE_TABLE_CELL) return false;
    if (!CellName::in(facts_.name(element).value_or(QString()).asWritten())) return false;
    const auto document = documentOf(element);
    return document && window_.kindOf(*document) == AccessibleKind::document;
}

bool DocumentCells::isInSheet(const AccessibleElement& cell) {
    const auto document = documentOf(cell);
    return document && facts_.role(*document) == ATSPI_ROLE_DOCUMENT_SPREADSHEET;
}

/// The cells of a text keep their names when a row above them is deleted.
std::optional<ForeignText> DocumentCells::nameOf(const AccessibleElement& cell) {
    const auto document = documentOf(cell);
    if (!document || facts_.role(*document) != ATSPI_ROLE_DOCUMENT_TEXT) return facts_.name(cell);
    const auto place = facts_.placeInTable(cell, *facts_.parent(cell));
    return place ? std::optional<ForeignText>(CellName::at(place->y(), place->x()).text()) : std::nullopt;
}

bool DocumentCells::isCoveredBy(const AccessibleElement& element) {
    const auto around = facts_.parent(element);
    return around && facts_.role(*around) == ATSPI_ROLE_DOCUMENT_SPREADSHEET && !Roles::isTable(facts_.role(element));
}

std::optional<AccessibleElement> DocumentCells::around(const AccessibleElement& paragraph) {
    const AtspiRole role = facts_.role(paragraph);
    if (role != ATSPI_ROLE_PARAGRAPH && role != ATSPI_ROLE_HEADING) return std::nullopt;
    auto cell = facts_.parent(paragraph);
    return cell && isOne(*cell) ? cell : std::nullopt;
}

std::optional<AccessibleElement> DocumentCells::withKeyboard(std::optional<QPoint> clicked, const QString& before) {
    const auto cell = clicked ? window_.elementAt(*clicked) : std::nullopt;
    const bool isCell = cell && facts_.role(*cell) == ATSPI_ROLE_TABLE_CELL;
    if (cell && Roles::isMenuItem(facts_.role(*cell))) return std::nullopt;  // its menu is open now
    // What is written into the name box, or a comment, comes into no cell, although one says that it has the keyboard.
    if (cell && !isCell && (window_.isEditable(*cell) || isCoveredBy(*cell))) return std::nullopt;
    if (!clicked || (cell && !isCell)) return near(before, !clicked);  // as after a button
    return isCell && facts_.has(*cell, ATSPI_STATE_FOCUSED) ? cell : std::nullopt;
}

std::optional<AccessibleElement> DocumentCells::table() {
    const auto sheet = window_.documentInTheMiddle();
    constexpr qint64 mostParts = 10;
    const std::vector<AccessibleElement> parts =
        sheet ? window_.childrenOf(*sheet, mostParts) : std::vector<AccessibleElement>();
    const auto table = std::ranges::find_if(
        parts, [this](const AccessibleElement& part) { return Roles::isTable(facts_.role(part)); });
    return table == parts.end() ? std::nullopt : std::optional(*table);
}

/// What the cells contain is never asked: the program ends when somebody is writing there.
std::optional<AccessibleElement> DocumentCells::near(const QString& name, bool isAfterKey) {
    const auto middle = CellName::in(name);
    const auto table = middle ? this->table() : std::nullopt;
    if (!table) return std::nullopt;
    // Under KDE, all cells say together whether one of them has it, so that nobody has to ask each.
    const bool isTold = isAfterKey && window_.program().kind == ProgramKind::officeUnderKde;
    if (isTold && !facts_.has(*table, ATSPI_STATE_FOCUSED)) return std::nullopt;
    const QSize size = facts_.cellsIn(*table);  // few before it is printed
    for (const Cell& place : cellsNear(*middle)) {
        if (place.column >= size.width() || place.row >= size.height()) continue;
        const auto cell = facts_.cellAt(place.row, place.column, *table);
        if (cell && facts_.has(*cell, ATSPI_STATE_FOCUSED)) return cell;
    }
    return std::nullopt;
}

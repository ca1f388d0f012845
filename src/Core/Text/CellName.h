#pragma once

#include <QString>

#include <optional>

/// The place of a cell in a spreadsheet, as its name tells: "C4".
struct CellName {
    QString column;  ///< "C"
    QString row;     ///< "4"

    /// Counted from 0.
    int columnIndex() const;
    int rowIndex() const { return row.toInt() - 1; }
    QString text() const { return column + row; }

    /// Counted from 0.
    static CellName at(int row, int column);
    /// Nothing when the text is anything else.
    static std::optional<CellName> in(const QString& text);
};

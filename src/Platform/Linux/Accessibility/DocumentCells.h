#pragma once

#include "Platform/Linux/Accessibility/WindowDescription.h"

/// The cells in a document of an office program: of a spreadsheet, or of a table in a text. They are called "B3", and
/// so nobody has to ask what they contain to know that this is no part of it. The lists of dialogs have cells as well,
/// which are named by what they show.
class DocumentCells {
  public:
    explicit DocumentCells(WindowDescription& window) : window_(window), facts_(window.facts()) {}

    bool isOne(const AccessibleElement& element);
    /// Of a spreadsheet, and not of a table in a text, where paragraphs lie in the cells.
    bool isInSheet(const AccessibleElement& cell);
    /// Where it lies now.
    std::optional<ForeignText> nameOf(const AccessibleElement& cell);
    /// Whether it is drawn over the cells of a spreadsheet, as charts are. When one was taken away, LibreOffice goes on
    /// for a while to describe it, and ends when it is asked what that is called.
    bool isCoveredBy(const AccessibleElement& element);
    /// In which this paragraph lies; nothing elsewhere.
    std::optional<AccessibleElement> around(const AccessibleElement& paragraph);

    /// Of a spreadsheet: the one that was clicked, or else one near the cell with this name.
    std::optional<AccessibleElement> withKeyboard(std::optional<QPoint> clicked, const QString& before);

  private:
    /// In which the table of this cell lies.
    std::optional<AccessibleElement> documentOf(const AccessibleElement& cell);
    std::optional<AccessibleElement> table();
    std::optional<AccessibleElement> near(const QString& name, bool isAfterKey);

    WindowDescription& window_;
    ElementFacts& facts_;
};

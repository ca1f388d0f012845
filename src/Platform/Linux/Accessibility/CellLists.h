#pragma once

#include "Platform/Linux/Accessibility/WindowDescription.h"

/// The lists of allowed values that cells of a spreadsheet may have.
class CellLists {
  public:
    explicit CellLists(WindowDescription& window) : window_(window), facts_(window.facts()) {}

    /// The cell whose list is opened, or the row of a list that is chosen, by a click at a place where something else
    /// was found; or else that. Nothing when only the click will show it.
    std::optional<AccessibleElement> meantAt(QPoint place, const AccessibleElement& found);

  private:
    std::optional<AccessibleElement> cellWithButtonAt(QPoint place, const AccessibleElement& cell);
    AccessibleElement rowAt(int y, const AccessibleElement& list);
    bool hasKeyboardNow(const AccessibleElement& cell);

    WindowDescription& window_;
    ElementFacts& facts_;
};

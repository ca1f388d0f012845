#pragma once

#include "Platform/Linux/Accessibility/WindowDescription.h"

/// A window of a program that is made with Qt.
class QtDescription : public WindowDescription {
  public:
    QtDescription(const FoundWindow& window, const KnownProgram& program, ElementFacts facts);

    /// Other programs call what opens a menu from the bar a menu, and only what is in there an item.
    std::optional<QString> roleOf(const AccessibleElement& element) override;
    std::optional<ForeignText> nameOf(const AccessibleElement& element) override;
    /// Qt passes the question on to whoever draws the element. Some office programs end when that has no text just now,
    /// such as a cell in which somebody types a formula.
    std::optional<QString> shownTextOf(const AccessibleElement&, int) override { return std::nullopt; }

  protected:
    AccessibleElement find(QPoint place) override;
    std::optional<AccessibleElement> partAt(QPoint place, const AccessibleElement& element) override;
    bool findsParts(const AccessibleElement&) override { return true; }
    std::optional<AccessibleElement> meantAt(QPoint place, const AccessibleElement& found) override;
    std::optional<AccessibleElement> itemAt(QPoint place) override;
    /// Of a table that looks for where the place lies in it.
    std::optional<AccessibleElement> cellAt(QPoint place, const AccessibleElement& table);

  private:
    bool isFileOfTitledFolder(const AccessibleElement& item);

    std::optional<QString> unlistedItem_;  ///< the name of what was found in a menu that no window lists
};

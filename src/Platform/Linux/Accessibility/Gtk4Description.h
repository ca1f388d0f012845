#pragma once

#include "Platform/Linux/Accessibility/WindowDescription.h"

/// A window that GTK 4 draws. It does not know where it is on the desktop, says of nothing in it that it is showing,
/// finds only parts that somebody has come to by way of what they lie in, and calls what has no name by its type, such
/// as "GtkImage".
class Gtk4Description final : public WindowDescription {
  public:
    /// Throws an AccessibilityError when it is a menu that the program does not describe.
    Gtk4Description(const FoundWindow& window, const KnownProgram& program, ElementFacts facts);

    /// A button, cell or item as a whole, or else the innermost part.
    std::optional<AccessibleElement> elementAt(QPoint place) override;
    std::optional<AccessibleElement> pressedItem(QPoint place) override;
    std::optional<ForeignText> nameOf(const AccessibleElement& element) override;

  private:
    std::optional<AccessibleElement> bubbleOf(const DesktopWindow& shown);
    std::optional<AccessibleElement> knownPart(QPoint place);
    bool isBar(const QRect& area) const;
    std::vector<AccessibleElement> partsAt(QPoint place, std::vector<AccessibleElement> parts);
    std::vector<AccessibleElement> comeTo(QPoint place, std::vector<AccessibleElement> level);
    bool isIn(const AccessibleElement& outer, const AccessibleElement& element);
    AccessibleElement wholeAround(const AccessibleElement& part);
    bool isBesideItems(QPoint place, const AccessibleElement& list);

    AccessibleElement surface_;  ///< all that is drawn in the same window of the desktop
};

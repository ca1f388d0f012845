#pragma once

#include "Platform/Linux/Accessibility/WindowDescription.h"

/// Knows the items that a program offers to choose from, such as "Low", "Normal", "High".
///
/// Rows of data look the same, and so do suggestions of what was typed earlier: a choice is only what lies in the list
/// of a box in which nothing can be typed, what a menu offers as well, or a value that a cell allows.
class OfferedChoices {
  public:
    explicit OfferedChoices(WindowDescription& window) : window_(window), facts_(window.facts()) {}

    enum class Kind { offered, maybeTyped, unknown };
    Kind kindOf(const AccessibleElement& item);
    /// A list has a window of its own, but some programs find its items also when they are asked about the box below:
    /// then that box is meant.
    AccessibleElement boxMeantAt(QPoint place, const AccessibleElement& found);

  private:
    Kind kindIn(const AccessibleElement& box, const AccessibleElement& item);
    bool isInMenus(const AccessibleElement& item);
    bool isFontOrSize(const AccessibleElement& item);
    std::optional<AccessibleElement> boxAround(const AccessibleElement& item);
    std::optional<AccessibleElement> boxBesidePopUp();
    std::optional<AccessibleElement> openedBoxAt(QPoint place, const AccessibleElement& window);
    bool canTypeIn(const AccessibleElement& box);
    bool isReadOnly(const AccessibleElement& element);
    bool isShort(const AccessibleElement& item);

    WindowDescription& window_;
    ElementFacts& facts_;
};

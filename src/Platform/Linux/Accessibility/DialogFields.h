#pragma once

#include "Platform/Linux/Accessibility/WindowDescription.h"

/// The fields and buttons in a dialog of an office program. Its drawings and documents lie in other windows, so that
/// nobody has to ask about them to find what has the keyboard.
class DialogFields {
  public:
    explicit DialogFields(WindowDescription& window) : window_(window), facts_(window.facts()) {}

    /// Nothing in other windows, and when a list has it.
    std::optional<AccessibleElement> withKeyboard();

  private:
    std::vector<AccessibleElement> shownIn(const std::vector<AccessibleElement>& areas);

    WindowDescription& window_;
    ElementFacts& facts_;
};

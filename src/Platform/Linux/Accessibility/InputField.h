#pragma once

#include "Platform/Linux/Accessibility/WindowDescription.h"

/// Finds where the user types in a window, as in that of an agent.
class InputField {
  public:
    explicit InputField(WindowDescription& window) : window_(window), facts_(window.facts()) {}

    /// Of the field that has the keyboard, or else the one that lies lowest.
    std::optional<QRect> frame();

  private:
    std::optional<AccessibleElement> fieldAround(AccessibleElement element);

    WindowDescription& window_;
    ElementFacts& facts_;
};

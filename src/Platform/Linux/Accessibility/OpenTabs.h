#pragma once

#include "Platform/Linux/Accessibility/WindowDescription.h"

/// Knows the tabs of a window. Few programs tell of the button on a tab that closes it, and some only tell where its
/// name stands: so whether a click has closed one is seen by how many are left.
class OpenTabs {
  public:
    explicit OpenTabs(WindowDescription& window) : window_(window), facts_(window.facts()) {}

    std::optional<OpenTab> tabAt(QPoint place, const AccessibleElement& found);
    bool isClosed(const OpenTab& tab);

  private:
    std::optional<AccessibleElement> tabWith(const AccessibleElement& button);
    std::optional<AccessibleElement> tabNear(QPoint place, const AccessibleElement& row);

    WindowDescription& window_;
    ElementFacts& facts_;
};

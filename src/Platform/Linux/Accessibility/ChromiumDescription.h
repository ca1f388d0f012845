#pragma once

#include "Platform/Linux/Accessibility/BrowserDescription.h"

/// Chromium answers at once with what lay at a place before, such as the button below the menu that has just opened,
/// and looks only then. So it is asked again, until it has told the same twice.
class ChromiumDescription final : public BrowserDescription {
  public:
    using BrowserDescription::BrowserDescription;

    std::optional<AccessibleElement> elementAt(QPoint place) override;
};

#pragma once

#include "Platform/Linux/Accessibility/WindowDescription.h"

/// A window of a browser, all of which is made like a page.
class BrowserDescription : public WindowDescription {
  public:
    using WindowDescription::WindowDescription;

    AccessibleElement wholeField(const AccessibleElement& part) override;
    std::optional<AccessibleElement> document() override;

  protected:
    AccessibleElement find(QPoint place) override { return innermostAt(place, root()); }
    std::optional<AccessibleElement> meantAt(QPoint place, const AccessibleElement& found) override;
    std::optional<AccessibleElement> itemAt(QPoint place) override;
    bool isOnPage(const AccessibleElement&) override { return true; }
};

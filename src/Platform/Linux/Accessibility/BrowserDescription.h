#pragma once

#include "Platform/Linux/Accessibility/WindowDescription.h"

/// A window of a browser, all of which is made like a page.
class BrowserDescription : public WindowDescription {
  public:
    using WindowDescription::WindowDescription;

    std::optional<AccessibleElement> elementAt(QPoint place) override;
    bool isBesideMenu() const override { return isBesideMenu_; }
    /// True also for a page that waits for the answer to its own message.
    bool isGreyedOut(const AccessibleElement& element) override;
    AccessibleElement wholeField(const AccessibleElement& part) override;
    std::optional<AccessibleElement> document() override;

  protected:
    AccessibleElement find(QPoint place) override { return innermostAt(place, root()); }
    std::optional<AccessibleElement> meantAt(QPoint place, const AccessibleElement& found) override;
    std::optional<AccessibleElement> itemAt(QPoint place) override;
    bool isOnPage(const AccessibleElement&) override { return true; }

  private:
    bool isBesidePanel(const AccessibleElement& page, QPoint place);
    bool hasMessage(const AccessibleElement& page);

    bool isBesideMenu_ = false;
};

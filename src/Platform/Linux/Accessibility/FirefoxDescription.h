#pragma once

#include "Platform/Linux/Accessibility/BrowserDescription.h"

/// Firefox and its relatives draw their menu and the messages of pages in their own window.
class FirefoxDescription final : public BrowserDescription {
  public:
    using BrowserDescription::BrowserDescription;

    std::optional<AccessibleElement> elementAt(QPoint place) override;
    bool isBesideMenu() const override { return isBesideMenu_; }
    /// True also for a page that waits for the answer to its own message.
    bool isGreyedOut(const AccessibleElement& element) override;

  private:
    bool isBesidePanel(const AccessibleElement& page, QPoint place);
    bool hasMessage(const AccessibleElement& page);

    bool isBesideMenu_ = false;
};

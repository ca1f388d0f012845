#pragma once

#include "Platform/Linux/Accessibility/BrowserDescription.h"

/// Chromium answers at once with what lay at a place before, such as the button below the menu that has just opened,
/// and looks only then. So it is asked again, until it has told the same twice.
class ChromiumDescription final : public BrowserDescription {
  public:
    /// Throws an AccessibilityError when it is a dialog that GTK draws for the browser, such as the one for files, to
    /// which nothing has led yet (BrowserDialogs).
    ChromiumDescription(const FoundWindow& window, const KnownProgram& program, ElementFacts facts);

    std::optional<AccessibleElement> elementAt(QPoint place) override;
    std::optional<AccessibleElement> listIn(const AccessibleElement& part, QPoint clicked) override;
    std::optional<QString> addressOf(const AccessibleElement& page) override;

  protected:
    std::optional<AccessibleElement> partAt(QPoint place, const AccessibleElement& element) override;
    std::optional<AccessibleElement> itemAt(QPoint place) override;
    std::optional<ForeignText> labelOf(const AccessibleElement& element) override;

  private:
    ForeignText titleOf(const AccessibleElement& tab, const ForeignText& label);
    bool hasLooked(QPoint place);
    std::optional<AccessibleElement> wordsAt(QPoint place, const AccessibleElement& area);
    void letLook();
};

#pragma once

#include "Platform/Linux/Accessibility/WindowDescription.h"

/// Names the mails that a mail program lists, and their folders. Others have written them, and whoever does the work
/// again has to know which one was opened.
class ShownMails {
  public:
    explicit ShownMails(WindowDescription& window) : window_(window), facts_(window.facts()) {}

    /// The mail or folder to which this belongs; nothing when it is something else, such as a button on it.
    std::optional<AccessibleElement> around(const AccessibleElement& element);
    bool isOne(const AccessibleElement& element);
    std::optional<ForeignText> nameOf(const AccessibleElement& one);

  private:
    QString textOfRow(const AccessibleElement& cell, const AccessibleElement& table);

    WindowDescription& window_;
    ElementFacts& facts_;
};

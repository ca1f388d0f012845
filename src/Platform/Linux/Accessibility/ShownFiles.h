#pragma once

#include "Platform/Linux/Accessibility/WindowDescription.h"

/// Names the files and folders in file managers, in archives, and in dialogs that open or save one. Anywhere else, what
/// a cell or an item holds may be what somebody has typed.
class ShownFiles {
  public:
    explicit ShownFiles(WindowDescription& window) : window_(window), facts_(window.facts()) {}

    /// All of the file to which this belongs, or the view in which it lies; else the element itself.
    AccessibleElement fileAround(const AccessibleElement& element);
    bool isFile(const AccessibleElement& item);
    std::optional<ForeignText> nameOf(const AccessibleElement& file);
    /// The folder whose path stands in a field for places; nothing where it holds anything else.
    static std::optional<QString> folderNamedBy(const QString& path);

  private:
    bool areShown();

    WindowDescription& window_;
    ElementFacts& facts_;
};

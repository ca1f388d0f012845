#pragma once

#include "Platform/Linux/Accessibility/WindowDescription.h"

/// KDE's dialog that opens or saves a file, which it also shows for programs that are not its own. It does not say what
/// it is, but has a field that holds the path of the shown folder, and is hidden until somebody wants to type there.
class KdeFileDialog {
  public:
    explicit KdeFileDialog(WindowDescription& window) : window_(window), facts_(window.facts()) {}

    /// Whether this is the name of a file or folder, or one of the places beside them. What else stands in a list of
    /// files, such as a size, is not.
    bool names(const AccessibleElement& item);

  private:
    std::optional<QString> folderAround(const AccessibleElement& item);
    std::optional<QString> folderIn(const AccessibleElement& area, int depth);

    WindowDescription& window_;
    ElementFacts& facts_;
};

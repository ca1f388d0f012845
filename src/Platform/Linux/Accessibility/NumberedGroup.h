#pragma once

#include "Platform/Linux/Accessibility/WindowDescription.h"

/// Dialogs of LibreOffice may have the same parts several times, as for each key by which cells are sorted. Then only
/// the title above them tells them apart, such as "Sort Key 2".
class NumberedGroup {
  public:
    explicit NumberedGroup(WindowDescription& window) : window_(window) {}

    /// The name of an element, with that title where it needs one. Boxes are often told by nothing else.
    std::optional<ForeignText> complete(const AccessibleElement& element, std::optional<ForeignText> name);

  private:
    std::optional<QString> titleAround(const AccessibleElement& element);

    WindowDescription& window_;
};

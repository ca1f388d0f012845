#pragma once

#include "Platform/Linux/Accessibility/WindowDescription.h"

/// A window of a file manager that is made with GTK 3. Some of them tell nothing of their icons: then only the field
/// for places and the status bar say which folder is shown and what is selected there.
class FileManagerDescription final : public WindowDescription {
  public:
    using WindowDescription::WindowDescription;

    std::optional<QString> pressedFile() override;

  private:
    std::vector<AccessibleElement> findTools();
    std::optional<QString> folderNamedIn(const AccessibleElement& field);
};

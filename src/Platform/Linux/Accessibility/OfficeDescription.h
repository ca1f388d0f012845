#pragma once

#include "Platform/Linux/Accessibility/WindowDescription.h"

/// A window of LibreOffice where GTK 3 draws it, as under GNOME and Xfce.
class OfficeDescription final : public WindowDescription {
  public:
    using WindowDescription::WindowDescription;

    std::optional<AccessibleElement> elementAt(QPoint place) override;
    AccessibleElement wholeField(const AccessibleElement& part) override;
    bool mayHaveList(const AccessibleElement& cell) override;

  protected:
    AccessibleElement find(QPoint place) override;
    std::optional<AccessibleElement> partAt(QPoint place, const AccessibleElement& element) override;
    std::optional<AccessibleElement> meantAt(QPoint place, const AccessibleElement& found) override;

  private:
    std::optional<AccessibleElement> shapeAround(const AccessibleElement& text);

    QPoint belowMenus_;  ///< how much further down the contents lie than they say, where elements were last looked for
};

#pragma once

#include "Platform/Linux/Accessibility/DialogFields.h"
#include "Platform/Linux/Accessibility/DocumentCells.h"

/// A window of LibreOffice where GTK 3 draws it, as under GNOME and Xfce.
class OfficeDescription final : public WindowDescription {
  public:
    using WindowDescription::WindowDescription;

    std::optional<AccessibleElement> elementAt(QPoint place) override;
    std::optional<ForeignText> nameOf(const AccessibleElement& element) override;
    std::optional<ForeignText> descriptionOf(const AccessibleElement& element) override;
    bool isFilledOrChosen(const AccessibleElement& element) override;
    std::optional<AccessibleElement> keyboardAt(std::optional<QPoint> clicked, const QString& near) override {
        return window().shown.isManaged ? DocumentCells(*this).withKeyboard(clicked, near) : std::nullopt;
    }
    std::optional<AccessibleElement> fieldWithKeyboard() override { return DialogFields(*this).withKeyboard(); }
    AccessibleElement wholeField(const AccessibleElement& part) override;
    bool mayHaveList(const AccessibleElement& cell) override;
    std::vector<AccessibleElement> childrenOf(const AccessibleElement& element, qint64 limit) override;

  protected:
    AccessibleElement find(QPoint place) override;
    std::optional<AccessibleElement> partAt(QPoint place, const AccessibleElement& element) override;
    std::optional<AccessibleElement> meantAt(QPoint place, const AccessibleElement& found) override;
    std::optional<ForeignText> labelOf(const AccessibleElement& element) override;
    std::optional<ForeignText> labelBeside(const AccessibleElement& element) override;

  private:
    std::vector<AccessibleElement> wayBelowMenus();
    std::optional<AccessibleElement> shapeAround(const AccessibleElement& text);
    std::optional<ForeignText> nameOfTool(const AccessibleElement& part);
    std::optional<AccessibleElement> boxShownBy(const AccessibleElement& part);

    QPoint belowMenus_;  ///< how much further down the contents lie than they say, where elements were last looked for
};

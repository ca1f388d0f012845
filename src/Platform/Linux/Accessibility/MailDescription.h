#pragma once

#include "Platform/Linux/Accessibility/WindowDescription.h"

/// A window of a mail program that is made with GTK 3. Where such a program draws a list itself, it may tell of each
/// row that it lies higher than it does, by the height of the header. Many of its fields share a label, or have none
/// but a box that says what they hold.
class MailDescription final : public WindowDescription {
  public:
    using WindowDescription::WindowDescription;

    std::optional<QRect> frameOf(const AccessibleElement& element) override;

  protected:
    std::optional<AccessibleElement> partAt(QPoint place, const AccessibleElement& element) override;
    std::optional<ForeignText> labelOf(const AccessibleElement& element) override;
    std::optional<ForeignText> labelBeside(const AccessibleElement& element) override;

  private:
    int errorIn(const AccessibleElement& list);
    std::optional<ForeignText> dateAround(const AccessibleElement& part);

    std::optional<AccessibleElement> cell_;  ///< that was found in such a list
    int error_ = 0;
};

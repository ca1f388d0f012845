#pragma once

#include "Platform/Linux/Accessibility/DialogFields.h"
#include "Platform/Linux/Accessibility/QtDescription.h"

#include <map>

/// A window of LibreOffice where Qt draws it, as under KDE. It tells where an element lies in the one around it, but
/// counts from something else in menus, lists and messages; these places are added up to the one on the desktop. And it
/// can't tell which cells have a list, what was typed, or where the keyboard has gone.
class OfficeUnderKde final : public QtDescription {
  public:
    OfficeUnderKde(const FoundWindow& window, const KnownProgram& program, ElementFacts facts);

    std::optional<QRect> frameOf(const AccessibleElement& element) override;
    std::optional<ForeignText> nameOf(const AccessibleElement& element) override;
    std::optional<ForeignText> descriptionOf(const AccessibleElement& element) override;
    QStringList actionsOf(const AccessibleElement& element, qint64 limit) override;
    std::optional<AccessibleElement> keyboardAt(std::optional<QPoint> clicked, const QString& near) override;
    std::optional<AccessibleElement> fieldWithKeyboard() override { return DialogFields(*this).withKeyboard(); }
    bool isFilledOrChosen(const AccessibleElement& element) override {
        return Roles::isLong(facts().role(element)) || QtDescription::isFilledOrChosen(element);
    }
    bool isOneOfSeveral(const AccessibleElement& item) override;
    bool mayHaveList(const AccessibleElement& cell) override;
    bool tellsLists() const override { return false; }

  protected:
    /// It ends by them, as when a slide show has taken the place of a slide.
    bool bearsQuestionsAboutGone() const override { return false; }
    AccessibleElement find(QPoint place) override { return innermostAt(place, root()); }
    std::optional<AccessibleElement> partAt(QPoint place, const AccessibleElement& element) override;
    std::optional<AccessibleElement> meantAt(QPoint place, const AccessibleElement& found) override;
    std::optional<ForeignText> labelOf(const AccessibleElement& element) override;
    std::optional<ForeignText> labelBeside(const AccessibleElement& element) override;

  private:
    std::optional<QRect> areaOf(const AccessibleElement& outer);
    std::optional<QRect> areaOfOpenList(const AccessibleElement& list);
    std::optional<ForeignText> nameOfWrapper(const AccessibleElement& element);
    std::optional<AccessibleElement> itemWithKeyboard();

    std::map<AccessibleElement, std::optional<QRect>> areas_;
};

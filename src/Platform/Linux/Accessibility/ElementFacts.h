#pragma once

#include "Core/Text/ForeignText.h"
#include "Platform/Linux/Accessibility/AccessibilityBus.h"
#include "Platform/Linux/Accessibility/Roles.h"

#include <QRect>

#include <functional>
#include <map>
#include <set>

/// What a program tells of the elements of its windows, just as it tells it; WindowDescription understands it.
///
/// Each fact is asked for once, so an object serves for one look. What a program does not tell is absent. Only when it
/// is silent, or the time is over, an AccessibilityError is thrown.
class ElementFacts {
  public:
    /// `places` says from where the places of elements count.
    ElementFacts(AccessibilityBus bus, AtspiCoordType places) : bus_(std::move(bus)), places_(places) {}

    enum class Fact {
        role,
        states,
        name,
        description,
        identifier,
        frame,
        parent,
        childCount,
        children,
        interfaces,
        attributes,
        relations
    };
    /// Asks for all of this at once, where it will be needed: that takes no longer than one question.
    void ask(const std::vector<AccessibleElement>& elements, const std::vector<Fact>& facts);
    /// For what may have changed since it was asked.
    void forget(const AccessibleElement& element, Fact fact) { told_.erase({element, fact}); }
    void forgetAll();
    /// For what a program no longer tells.
    void assume(const AccessibleElement& element, Fact fact, QVariant answer) {
        told_[{element, fact}] = std::move(answer);
    }

    AtspiRole role(const AccessibleElement& element);  ///< ATSPI_ROLE_INVALID when it is not told
    QString roleName(const AccessibleElement& element);
    bool isTold(const AccessibleElement& element) { return role(element) != ATSPI_ROLE_INVALID; }
    bool has(const AccessibleElement& element, AtspiStateType state);
    bool tellsStates(const AccessibleElement& element);
    /// Says of itself that it is not shown.
    bool isHidden(const AccessibleElement& element);
    std::optional<ForeignText> name(const AccessibleElement& element) { return text(element, Fact::name); }
    std::optional<ForeignText> description(const AccessibleElement& element) {
        return text(element, Fact::description);
    }
    std::optional<ForeignText> identifier(const AccessibleElement& element) { return text(element, Fact::identifier); }
    std::optional<QRect> frame(const AccessibleElement& element);
    QString attribute(const AccessibleElement& element, const QString& name);

    std::optional<AccessibleElement> parent(const AccessibleElement& element);
    /// For who found an element in another one: some programs don't lead back there.
    void noteParent(const AccessibleElement& element, const AccessibleElement& parent);
    int childCount(const AccessibleElement& element) { return told(element, Fact::childCount).toInt(); }
    bool hasChildren(const AccessibleElement& element) { return childCount(element) > 0; }
    /// The first ones, at most `limit`.
    std::vector<AccessibleElement> children(const AccessibleElement& element, qint64 limit);
    /// The same with a gap for each one that is there but not described.
    std::vector<std::optional<AccessibleElement>> childrenWithGaps(const AccessibleElement& element, int limit);
    /// Whether what lies in it can tell where it is; true when there is nothing.
    bool arePartsPlaced(const AccessibleElement& element);
    /// What the program finds at this place, counted as it counts.
    std::optional<AccessibleElement> elementAt(QPoint place, const AccessibleElement& within);
    std::optional<AccessibleElement> cellAt(int row, int column, const AccessibleElement& table);
    /// How many columns a table has, as the width, and how many rows.
    QSize cellsIn(const AccessibleElement& table);
    /// Where a cell lies in its table: the row as y, the column as x, counted from 0. Nothing in a table that has
    /// joined or split cells.
    std::optional<QPoint> placeInTable(const AccessibleElement& cell, const AccessibleElement& table);
    std::vector<AccessibleElement> rowOf(const AccessibleElement& cell, const AccessibleElement& table);
    /// What the element says that it belongs to in this way.
    std::vector<AccessibleElement> related(const AccessibleElement& element, AtspiRelationType relation);

    /// What can be done with it, such as "click": the first ones, at most `limit`.
    QStringList actions(const AccessibleElement& element, qint64 limit);
    bool hasText(const AccessibleElement& element);
    /// Nothing when it is longer.
    std::optional<QString> shownText(const AccessibleElement& element, int longest);
    /// Of a web page or document, such as its address.
    QString documentAttribute(const AccessibleElement& document, const QString& name);

    /// Who really answers for it; 0 when nobody does.
    qint32 processOf(const AccessibleElement& element) const { return bus_.processOf(element.program); }

    /// Is then told of each element that the program names in an answer.
    void setListener(std::function<void(const AccessibleElement&)> listener) { listener_ = std::move(listener); }

  private:
    AccessibilityBus::Question questionFor(const AccessibleElement& element, Fact fact) const;
    const QVariant& told(const AccessibleElement& element, Fact fact);
    std::optional<ForeignText> text(const AccessibleElement& element, Fact fact);
    bool offers(const AccessibleElement& element, const QString& interface);
    bool hasPlace(const AccessibleElement& element);
    std::optional<AccessibleElement> noted(std::optional<AccessibleElement> element) const;

    AccessibilityBus bus_;
    AtspiCoordType places_;
    std::map<std::pair<AccessibleElement, Fact>, QVariant> told_;
    std::map<AccessibleElement, AccessibleElement> parents_;
    std::set<AccessibleElement> placed_;                                   ///< those whose parts know where they are
    std::map<std::pair<AccessibleElement, qint64>, QStringList> actions_;  ///< by how many were asked for
    std::function<void(const AccessibleElement&)> listener_;
};

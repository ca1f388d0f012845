#pragma once

#include "Platform/Linux/Accessibility/WindowDescription.h"

/// A menu or a list of choices that has a window of its own, while its program describes it as a part of the window
/// below: below the title of the menu, or the box that was opened.
class OpenedList {
  public:
    explicit OpenedList(WindowDescription& window)
        : window_(window), facts_(window.facts()), frame_(window.window().shown.frame) {}

    std::optional<AccessibleElement> itemAt(QPoint place);
    /// The same only for a menu that hangs from its title in the menu bar, or was opened from there by way of others.
    /// That takes few questions, and none about the window's contents.
    std::optional<AccessibleElement> itemBelowMenuBar(QPoint place);
    /// One that lies at this place in `list`, a menu or what opens one.
    std::optional<AccessibleElement> itemIn(const AccessibleElement& list, QPoint place, int depth = 0);
    /// The menu bar of a window, or the menu that it is.
    std::optional<AccessibleElement> menuIn(const AccessibleElement& window);

    /// Whether a list has just the place that it gets when this box opens it.
    static bool isPlaceOf(const QRect& list, const QRect& box);

  private:
    std::optional<AccessibleElement> itemFurtherFrom(const AccessibleElement& bar, QPoint place);
    std::optional<AccessibleElement> itemOfOpenerAt(QPoint opener, QPoint place);
    bool isClosed(const AccessibleElement& list, const std::vector<AccessibleElement>& items);

    WindowDescription& window_;
    ElementFacts& facts_;
    const QRect frame_;
};

#pragma once

#include "Platform/Linux/AccessiblePlaces.h"

/// Finds what lies in a window that GTK 4 draws. It says of nothing in there that it is showing, finds only parts that
/// somebody has come to by way of what they lie in, and calls what has no name by its type, such as "GtkImage".
class AccessibleWidgets {
  public:
    /// `surface` is all that is drawn in the same window of the desktop.
    AccessibleWidgets(AccessibleElement surface, const AccessibleElements& elements, const AccessiblePlaces& places)
        : surface_(std::move(surface)), elements_(elements), places_(places) {}

    /// The menu, or another bubble, that has a window of this size of its own.
    std::optional<AccessibleElement> bubbleOf(QSize size) const;
    /// A button, cell or item as a whole, or else the innermost part.
    std::optional<AccessibleElement> elementAt(QPoint place) const;
    std::optional<ForeignText> title(const AccessibleElement& element, AccessibleKind kind) const;

  private:
    std::vector<AccessibleElement> comeTo(QPoint place) const;
    AccessibleElement wholeAround(const AccessibleElement& part) const;
    bool isBesideItems(QPoint place, const AccessibleElement& list) const;

    const AccessibleElement surface_;
    const AccessibleElements& elements_;
    const AccessiblePlaces& places_;
};

#pragma once

#include "Capture/Accessibility/ClickedElements.h"
#include "Platform/AccessibleElement.h"

#include <algorithm>

/// An element that has got the keyboard or was chosen, as its program has told by itself.
struct ToldElement {
    /// Whichever program has told nothing by then has nothing to tell.
    static constexpr std::chrono::seconds longestDelay{1};

    AccessibleElement id;
    std::optional<AccessibleElement> box;  ///< in whose list it should lie
    bool isInTable = false;
    quint32 window = 0;  ///< 0 until its program has answered
    ClickedElement words;
    bool isEditable = false;
    int readings = 0;         ///< until its program has answered
    bool isAskedFor = false;  ///< its program won't tell when the keyboard leaves it

    bool is(QStringView role) const { return words.role == role; }
    bool isBox() const { return is(u"combo box"); }
    bool isKnown() const { return words.role && !is(u"unknown"); }
    bool isCell() const { return isKnown() ? words.isCell() : isInTable; }
    bool isItem() const { return is(u"menu item") || is(u"list item"); }
    bool isChoice() const { return is(u"check box") || is(u"radio button") || (isBox() && !isEditable); }
    /// One of its rows, or all of it: some tell last that it has the keyboard itself.
    bool isInList() const {
        static constexpr QStringView roles[]{u"table",     u"tree table", u"tree", u"list",      u"list box",
                                             u"table row", u"tree item",  u"icon", u"list item", u"layered pane"};
        return !isEditable && (isCell() || std::ranges::any_of(roles, [this](auto role) { return is(role); }));
    }
    /// Arrow keys choose something else in it, and it keeps the keyboard.
    bool choosesInside() const { return (isBox() && !isEditable) || (isInList() && !isCell()); }
    /// There to be filled in by typing, as cells are, too.
    bool isField() const {
        return is(u"entry") || is(u"text") || is(u"spin button") || is(u"date editor") || (isBox() && isEditable);
    }
};

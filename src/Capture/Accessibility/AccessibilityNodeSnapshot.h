#pragma once

#include "Platform/OpenTab.h"

#include <QString>

#include <optional>
#include <vector>

class JsonMembers;

/// Where an element lies on the desktop.
struct AccessibilityFrameSnapshot {
    double x = 0;
    double y = 0;
    double width = 0;
    double height = 0;

    bool operator==(const AccessibilityFrameSnapshot&) const = default;
    void describe(JsonMembers& json);
};

/// One element of another program's window, with some of what lies in it. Never holds what the element contains: no
/// typed text, no text of a page.
struct AccessibilityNodeSnapshot {
    std::optional<QString> role;     ///< such as "push button", in the words that all programs use
    std::optional<QString> subrole;  ///< "AXSecureTextField" for password fields
    std::optional<QString> title;
    std::optional<QString> description;
    std::optional<QString> identifier;  ///< the program's own name for it
    std::optional<AccessibilityFrameSnapshot> frame;
    std::vector<QString> actions;
    std::vector<AccessibilityNodeSnapshot> children;
    bool isSecure = false;            ///< a password field: no title, no children
    bool isBesideMenu = false;        ///< a click there only closes a menu that lies over the window; never kept
    bool isGreyedOut = false;         ///< a click there does nothing; never kept
    std::optional<OpenTab> tab = {};  ///< on which it lies; never kept

    /// What the program calls the element, in front of people.
    const std::optional<QString>& label() const { return title ? title : description; }

    bool operator==(const AccessibilityNodeSnapshot&) const = default;
    void describe(JsonMembers& json);
};

/// An element that the user works with by keyboard.
struct AccessibilityFieldSnapshot {
    AccessibilityNodeSnapshot element;
    bool isEditable = false;  ///< something can be typed there
};

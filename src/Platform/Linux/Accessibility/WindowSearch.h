#pragma once

#include "Platform/Linux/Accessibility/ElementFacts.h"
#include "Platform/Linux/Accessibility/KnownPrograms.h"

/// A window of the desktop and the element by which its program describes it.
struct FoundWindow {
    DesktopWindow shown;
    AccessibleElement root;
    bool isPart = false;  ///< a menu or a list that is only described as a part of the window below, which `root` is

    /// A menu or a list that is described as a window of its own.
    bool isPopUp() const { return !shown.isManaged && !shown.frame.isEmpty() && !isPart; }
};

/// Finds it among all windows of the program. Throws an AccessibilityError when it is none of them, or may be either of
/// two.
FoundWindow findWindow(const DesktopWindow& window, const KnownProgram& program, ElementFacts& facts);

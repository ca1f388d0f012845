#pragma once

#include "Platform/DesktopWindow.h"
#include "Platform/Linux/Accessibility/AccessibilityBus.h"

/// In which way a program describes its windows. Each has a class of its own; AccessibleWindow.cpp says which.
enum class ProgramKind { plain, fileManager, mail, gtk4, browser, chromium, qt, office, officeUnderKde };

/// A running program on the accessibility bus.
struct KnownProgram {
    AccessibleElement root;
    ProgramKind kind = ProgramKind::plain;
    bool isFileManager = false;
    bool showsFiles = false;  ///< those of folders or archives
    bool showsMails = false;
    /// Where those are described that another toolkit shows for it, such as the dialogs for files.
    std::optional<AccessibleElement> foreignDialogs{};
};

/// What is remembered of a window.
enum class WindowMemory {
    way,          ///< from the element that describes it, if it was surely that one, down to where the last look ended
    wayToMiddle,  ///< the same down to what lies in the middle
    tools         ///< what its description has once searched the whole window for
};

/// Remembers what was found out about running programs and their windows, so that no look has to begin with that. What
/// belongs to a process that has ended is never told. For any thread.
namespace KnownPrograms {

/// The accessibility bus that is there now, with the process that has started it. Where it is not the last one, nothing
/// holds that is remembered: programs have other names there, and may have those that others had.
void noteBus(const QString& address, qint32 service);

/// The one that shows this window. Throws an AccessibilityError when its process describes no windows.
KnownProgram find(const DesktopWindow& window, const AccessibilityBus& bus);
/// Whether it is LibreOffice, by what it calls itself.
bool isOffice(const AccessibleElement& program, const AccessibilityBus& bus);
/// For a program that no longer answers where it did.
void forget(qint32 process);
/// Whether it has a place on the accessibility bus, as most have soon after their start.
void notePresence(qint32 process, bool isPresent);

/// Nothing when that is not known. By now, the window may show something else.
std::vector<AccessibleElement> recall(WindowMemory what, const DesktopWindow& window);
void note(WindowMemory what, const DesktopWindow& window, std::vector<AccessibleElement> elements);

/// What has told last that it has the keyboard, by the program's name on the bus.
void noteKeyboardHolder(const AccessibleElement& element);
std::optional<AccessibleElement> keyboardHolder(const QString& program);

/// A list that was opened by a click on something in which nothing can be typed.
void noteOfferedList(const AccessibleElement& list);
bool isOfferedList(const AccessibleElement& list);

}  // namespace KnownPrograms

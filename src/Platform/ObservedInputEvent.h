#pragma once

#include "Platform/RunningApplication.h"

#include <QPoint>

#include <chrono>
#include <optional>

enum class ObservedInputKind {
    keyDown,
    pointerDown,
    pointerDragged,
    pointerUp,
    windowMoved,  ///< or made larger or smaller, with the button that was pressed in it; it may still be held
    scroll,
    wordsOffered,  ///< by an input method, as for Chinese, for what was typed; none of them is written yet
    wordsGone      ///< one was chosen, or all were dropped
};

/// The keys that can mean something to a recording: the letters as the user's keyboard layout has them, and only
/// together with Control. Those that write something stay unknown, so that nothing can tell what a person types.
enum class ObservedKey {
    s,
    f,
    z,
    x,
    c,
    v,
    l,
    y,
    b,
    i,
    u,
    d,
    a,
    f2,
    deleteKey,
    returnKey,
    keypadEnter,
    alt,
    tab,
    escape,
    home,
    end,
    pageUp,
    pageDown,
    left,
    right,
    up,
    down,
    other  ///< of a shortcut; only its name tells which
};

/// One thing that the user did with the keyboard or the pointer, anywhere on the desktop.
struct ObservedInputEvent {
    enum Button { leftButton = 0, rightButton = 1, middleButton = 2 };  // others are counted on from here

    ObservedInputKind kind{};
    std::chrono::nanoseconds time{};  ///< on the monotonic clock, in steps of a millisecond
    QPoint location;                  ///< of the pointer, for keys too
    Qt::KeyboardModifiers modifiers;
    std::optional<ObservedKey> key;
    /// What stands on the key, such as "P" or "F5", if the press is a shortcut: with Control, Alt or the Windows key,
    /// or that of a function key. Empty for all keys that write something.
    QString keyName;
    int buttonNumber = 0;
    int clickCount = 0;                        ///< 2 for the second press of a double click
    std::chrono::nanoseconds firstPress{};     ///< when the first one was, whoever got it
    QPoint scrollDelta;                        ///< in lines; positive is up and left
    bool hasCarried = false;                   ///< dragging took something along, such as a file
    bool isBesideMenu = false;                 ///< it has only closed the one that was open, or changed to another
    bool closesOpenedMenu = false;             ///< Escape, while a menu was open that had come after the last click
    std::optional<RunningApplication> target;  ///< who gets it; nothing on the bare desktop
    /// Of the window that was clicked, or in which dragging ended; 0 when that is not certain, as when another one has
    /// opened over it meanwhile.
    quint32 topLevelID = 0;
    /// The window of the target that gets it; for a menu, the window that it belongs to. 0 when that is not known.
    quint32 windowID = 0;
    std::optional<RunningApplication> frontmost;  ///< who was in front
    quint32 frontmostWindowID = 0;                ///< and with which window
};

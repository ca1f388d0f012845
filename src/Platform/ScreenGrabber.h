#pragma once

#include "Platform/DesktopDisplay.h"
#include "Platform/RunningApplication.h"

#include <QImage>

#include <chrono>
#include <functional>
#include <memory>

/// What one display showed.
struct ScreenPicture {
    DesktopDisplay display;
    QImage image;  ///< with the pointer, without transparency; never larger than the display
};

/// A window that the pictures don't show at its place.
struct ExcludedWindow {
    quint32 id = 0;
    RunningApplication owner;
    bool isOnScreen = false;  ///< false when it is minimised, for example
};

/// What all displays showed at one moment.
struct ScreenPictures {
    std::chrono::nanoseconds takenAt{};   ///< on the monotonic clock
    std::vector<ScreenPicture> displays;  ///< the main one first; none when no monitor is connected
    QRect pointer;                        ///< what it covers of the desktop
    /// Those of excluded programs, and hidden ones of which it can't be told whose they are.
    std::vector<ExcludedWindow> excluded;
    /// Whether the compositor may have drawn any window elsewhere than at its place, excluded and hidden ones too: in
    /// miniature or sliding, because the user is just switching between windows or workspaces, for example.
    bool mayShowAnyWindow = false;
};

/// Takes pictures of the desktop. An interface, so that tests can decide what there is to see.
class ScreenGrabber {
  public:
    /// Says whether the windows of a program must not be seen.
    using Exclusion = std::function<bool(const RunningApplication&)>;

    /// The real desktop. Make one for each recording: as long as it lives, the display server keeps what covered
    /// windows contain. Throws X11ConnectionLost when there is no desktop.
    static std::shared_ptr<ScreenGrabber> ofDesktop();

    ScreenGrabber() = default;
    ScreenGrabber(const ScreenGrabber&) = delete;
    ScreenGrabber& operator=(const ScreenGrabber&) = delete;
    virtual ~ScreenGrabber() = default;

    /// All displays as they are now; those wider than `greatestWidth` are scaled down to it. In place of an excluded
    /// window the pictures show what lies behind it; miniatures of it stay.
    ///
    /// Nothing when it can't be told whose a window is: it may be one that must not be seen, so no picture gets out.
    /// Blocks for some milliseconds, on any thread. Throws Error when the desktop can't be read.
    virtual std::optional<ScreenPictures> grab(int greatestWidth, const Exclusion& isExcluded) = 0;
};

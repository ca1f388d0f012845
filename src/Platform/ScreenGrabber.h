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

/// What all displays showed at one moment.
struct ScreenPictures {
    std::chrono::nanoseconds takenAt{};   ///< on the monotonic clock
    std::vector<ScreenPicture> displays;  ///< the main one first; none when no monitor is connected
    QRect pointer;                        ///< what it covers of the desktop
    /// Whether they may show any window in miniature, also excluded and minimised ones: the user is just switching
    /// between windows, for example. The exclusion was then asked about the programs of minimised windows too.
    bool showsMiniatures = false;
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

#pragma once

#include "Capture/Screen/CapturedScreenBatch.h"
#include "Core/Async/Async.h"

/// Takes the pictures of a recording. An interface, so that tests decide what there is to see. For the interface
/// thread.
class ScreenCamera {
  public:
    ScreenCamera() = default;
    ScreenCamera(const ScreenCamera&) = delete;
    ScreenCamera& operator=(const ScreenCamera&) = delete;
    virtual ~ScreenCamera() = default;

    /// Whether there is a display that can be read. Throws what prevents that.
    virtual Async<bool> probe() = 0;

    /// Pictures without this application and without password managers, and all that they are compared by. A batch is
    /// withheld while a password manager is in front or may still be fading out, and when it can't be told which
    /// windows are one's.
    virtual Async<CapturedScreenBatch> captureScreenBatch(ScreenSignalsByDisplay signals) = 0;

    /// The application the user works in.
    virtual std::optional<qint32> frontmostProcessIdentifier() const = 0;
};

#pragma once

#include "Core/Models/Capture/CaptureSessionState.h"
#include "Core/Models/Capture/FocusGesture.h"

#include <functional>
#include <optional>

/// Recognises the gestures with which the user marks something on the screen.
class FocusEventTap {
  public:
    using GestureHandler = std::function<void(FocusGesture)>;
    /// Gets the outline so far while the user draws it, and nothing when it has ended or was given up.
    using ProgressHandler = std::function<void(std::optional<FocusGesture>)>;
    using FailureHandler = std::function<void(CaptureFailure)>;

    virtual ~FocusEventTap() = default;

    /// The handlers are called on any thread and return at once. Throws an Error when another program has taken the
    /// gestures for itself.
    virtual void start(GestureHandler gestureHandler, ProgressHandler progressHandler,
                       FailureHandler failureHandler) = 0;

    /// When this returns, no handler runs and none is called any more. Harmless when called again.
    virtual void stop() = 0;
};

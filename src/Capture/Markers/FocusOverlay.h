#pragma once

#include "Core/Models/Capture/FocusGesture.h"

#include <optional>

/// Shows the user on the screen what was marked.
class FocusOverlay {
  public:
    virtual ~FocusOverlay() = default;

    /// Prepares every display, and those that are connected later.
    virtual void rebuildPanels() = 0;
    /// Shows the line that the user is drawing, in place of the last one; nothing takes it away. Returns at once.
    virtual void trace(const std::optional<FocusGesture>& gesture) = 0;
    /// Shows the marker for a moment; returns at once.
    virtual void flash(const FocusGesture& gesture, int markerNumber) = 0;
    /// Takes everything off the screen; later markers are not shown. Harmless when called again.
    virtual void stop() = 0;
};

#pragma once

#include "Capture/Overlay/FocusOverlay.h"

/// Holds the place of the numbers that appear where the user marks something. It shows nothing yet.
class FocusOverlayController final : public FocusOverlay {
  public:
    void rebuildPanels() override {}
    void flash(const FocusGesture&, int) override {}
    void stop() override {}
};

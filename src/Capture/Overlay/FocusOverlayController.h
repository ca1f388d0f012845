#pragma once

#include "Capture/Overlay/FocusOverlay.h"
#include "Core/Async/AsyncScope.h"
#include "Core/Time/Clock.h"
#include "Platform/Displays.h"
#include "Platform/OverlayPictures.h"

/// Draws a thin frame along the edges of every display while a recording runs, and each marker for two seconds where it
/// was made.
class FocusOverlayController final : public QObject, public FocusOverlay {
    Q_OBJECT

  public:
    explicit FocusOverlayController(Clock& clock);

    void rebuildPanels() override;
    void flash(const FocusGesture& gesture, int markerNumber) override;
    void stop() override;

  private:
    Async<> removeLater(std::vector<OverlayPictures::ID> marker);
    std::vector<DesktopDisplay> displaysOf(const FocusGesture& gesture) const;

    Clock& clock_;
    Displays displays_;
    std::vector<DesktopDisplay> panels_;  ///< the displays that have a frame; none before the start
    OverlayPictures pictures_;
    AsyncScope removals_;
};

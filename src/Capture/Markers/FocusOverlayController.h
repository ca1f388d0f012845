#pragma once

#include "Capture/Markers/FocusOverlay.h"
#include "Capture/Markers/FocusOverlayMarker.h"
#include "Core/Async/AsyncScope.h"
#include "Core/Time/Clock.h"
#include "Platform/Displays.h"
#include "Platform/OverlayPictures.h"

/// Draws a thin frame along the edges of every display while a recording runs, each outline while the user draws it,
/// and each marker for two seconds where it was made.
class FocusOverlayController final : public QObject, public FocusOverlay {
    Q_OBJECT

  public:
    explicit FocusOverlayController(Clock& clock);

    void rebuildPanels() override;
    void trace(const std::optional<FocusGesture>& gesture) override;
    void flash(const FocusGesture& gesture, int markerNumber) override;
    void stop() override;

  private:
    Async<> drawTrace();
    std::vector<OverlayPictures::ID> show(const FocusOverlayMarker& marker);
    Async<> removeLater(std::vector<OverlayPictures::ID> marker);
    std::vector<DesktopDisplay> displaysOf(const FocusGesture& gesture) const;

    Clock& clock_;
    Displays displays_;
    bool isShown_ = false;                ///< even while every display is off
    std::vector<DesktopDisplay> panels_;  ///< the displays that have a frame
    OverlayPictures pictures_;
    std::optional<FocusGesture> traced_;
    std::vector<OverlayPictures::ID> trace_;
    AsyncScope tracing_;
    AsyncScope removals_;
};

#pragma once

#include "Capture/Markers/FocusEventTap.h"
#include "Platform/DesktopDisplay.h"
#include "Platform/InputTap.h"

/// Recognises Control + right-click, which marks a point, and Control + right-drag, which outlines a region. No program
/// notices the gesture. Escape, or letting go of Control, gives it up.
///
/// On windows of this application and of password managers it is an ordinary click.
class FocusEventTapController final : public FocusEventTap {
  public:
    FocusEventTapController(std::shared_ptr<InputTap> tap, DisplayLookup displayContaining)
        : tap_(std::move(tap)), displayContaining_(std::move(displayContaining)) {}
    ~FocusEventTapController() override { stop(); }
    FocusEventTapController(const FocusEventTapController&) = delete;
    FocusEventTapController& operator=(const FocusEventTapController&) = delete;

    void start(GestureHandler gestureHandler, ProgressHandler progressHandler, FailureHandler failureHandler) override;
    void stop() override;

    /// A region when any point lies this far from the first one.
    static FocusGestureKind classify(const std::vector<QPointF>& points, double movementThreshold);

  private:
    bool handle(const ObservedInputEvent& event);
    bool begin(const ObservedInputEvent& press);
    void extend(const ObservedInputEvent& drag);
    void giveUp();
    void finish(const ObservedInputEvent& release);

    const std::shared_ptr<InputTap> tap_;
    const DisplayLookup displayContaining_;

    // While the tap runs, the rest is used on its thread only.
    GestureHandler gestureHandler_;
    ProgressHandler progressHandler_;
    std::optional<FocusGesture> gesture_;  ///< the one under way; nothing once it was given up
};

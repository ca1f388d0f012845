#pragma once

#include "Capture/Screen/ScreenCollector.h"

/// Holds the place of the collector that takes pictures of the screen. It takes none yet and says so, which makes every
/// recording a partial one.
class ScreenCaptureCollector final : public ScreenCollector {
  public:
    Async<> start(CaptureSessionContext) override { co_return; }
    Async<> stop() override { co_return; }

    Async<ScreenObservationResult> captureObservation(QString) override {
        co_return {.freshness = ScreenObservationFreshness::unavailable,
                   .errorMessage = QStringLiteral("The screen collector was unavailable.")};
    }
    Async<ScreenObservationResult> finish(QString) override {
        co_return {.freshness = ScreenObservationFreshness::unavailable,
                   .errorMessage = QStringLiteral("The screen collector was unavailable during finalization.")};
    }
    Async<FocusCaptureAssets> captureFocusAssets(FocusGesture, int, qint32, QUuid) override {
        co_return {.freshness = ScreenObservationFreshness::unavailable,
                   .errorMessage = QStringLiteral("screen-collector-unavailable")};
    }
    void setSemanticSignals(std::map<quint32, ScreenSemanticSignals>) override {}
    std::vector<CapturedAsset> capturedAssets() const override { return {}; }
};

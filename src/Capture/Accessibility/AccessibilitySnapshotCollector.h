#pragma once

#include "Capture/Accessibility/AccessibilityCollector.h"

/// Holds the place of the collector that describes what the user marks. It describes nothing yet and says so.
class AccessibilitySnapshotCollector final : public AccessibilityCollector {
  public:
    Async<AccessibilityCaptureOutcome> capture(QPointF, CaptureSessionContext, QUuid, FocusCaptureOrigin) override {
        co_return {.status = AccessibilityReadStatus::unavailable,
                   .detail = QStringLiteral("accessibility-collector-unavailable")};
    }
    std::vector<CapturedAsset> assets() const override { return {}; }
};

#pragma once

#include "Capture/Accessibility/AccessibilityCollector.h"
#include "Capture/Accessibility/AccessibilitySnapshotReader.h"

/// Describes what the user marks: leaves a document "assets/ax/focus-001.json" for each marker whose program tells
/// what lies there.
class AccessibilitySnapshotCollector final : public AccessibilityCollector {
  public:
    AccessibilitySnapshotCollector(Clock& clock, std::shared_ptr<const RunningApplications> applications,
                                   std::shared_ptr<const QuestionTime> time);

    Async<AccessibilityCaptureOutcome> capture(MarkedPlace place, CaptureSessionContext context, QUuid sourceEventID,
                                               FocusCaptureOrigin origin) override;
    std::vector<CapturedAsset> assets() const override { return assets_; }

  private:
    std::optional<RunningApplication> frontmost(const FocusCaptureOrigin& origin) const;
    std::optional<DesktopWindow> otherWindowAt(QPointF point) const;
    AccessibilityCaptureOutcome keep(AccessibilityNodeSnapshot element, const RunningApplication& program,
                                     const CaptureSessionContext& context, QUuid sourceEventID,
                                     AccessibilityCaptureOutcome outcome);
    Async<std::optional<QString>> nameOf(const AccessibilityNodeSnapshot& element, QRectF surrounded, qint32 process);
    Async<std::optional<QString>> surroundedCells(QRectF area, const AccessibilityNodeSnapshot& middle, qint32 process);

    const std::shared_ptr<const RunningApplications> applications_;
    AccessibilitySnapshotReader reader_;
    qint64 index_ = 0;
    std::vector<CapturedAsset> assets_;
};

#pragma once

#include "Capture/Screen/ScreenCamera.h"
#include "Capture/Screen/ScreenCapturePolicy.h"
#include "Platform/ScreenGrabber.h"

/// Photographs the real desktop.
class DesktopCamera final : public ScreenCamera {
  public:
    /// Gives the application the user works in.
    using Frontmost = std::function<std::optional<RunningApplication>()>;

    DesktopCamera(ScreenCapturePolicy policy, Frontmost frontmost, std::shared_ptr<ScreenGrabber> grabber);

    Async<bool> probe() override;
    Async<CapturedScreenBatch> captureScreenBatch(ScreenSignalsByDisplay signals) override;
    std::optional<qint32> frontmostProcessIdentifier() const override;

  private:
    bool isCredentialApplicationInFront() const;

    const ScreenCapturePolicy policy_;
    const Frontmost frontmost_;
    const std::shared_ptr<ScreenGrabber> grabber_;
};

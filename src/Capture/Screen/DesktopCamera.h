#pragma once

#include "Capture/Screen/CredentialVisibility.h"
#include "Capture/Screen/ScreenCamera.h"
#include "Capture/Screen/ScreenCapturePolicy.h"
#include "Platform/ScreenGrabber.h"

#include <QObject>

/// Photographs the real desktop.
class DesktopCamera final : public QObject, public ScreenCamera {
  public:
    /// Gives the application the user works in.
    using Frontmost = std::function<std::optional<RunningApplication>()>;

    /// Gives its window; 0 when there is none.
    using WindowInFront = std::function<quint32()>;

    DesktopCamera(
        const Clock& clock, ScreenCapturePolicy policy, Frontmost frontmost, std::shared_ptr<ScreenGrabber> grabber,
        WindowInFront windowInFront = [] { return 0; });

    Async<bool> probe() override;
    Async<CapturedScreenBatch> captureScreenBatch(ScreenSignalsByDisplay signals) override;
    std::optional<qint32> frontmostProcessIdentifier() const override;

    /// To be told when another application comes to the front: one may be there only between two pictures.
    void noteActivation(const RunningApplication& application) { credentials_.noteFrontmost(application); }

  private:
    bool mayShowCredentials();

    const ScreenCapturePolicy policy_;
    const Frontmost frontmost_;
    const std::shared_ptr<ScreenGrabber> grabber_;
    const WindowInFront windowInFront_;
    CredentialVisibility credentials_;
    std::vector<BufferedFrame> last_;  ///< none after one that had to be withheld
};

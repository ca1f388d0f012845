#pragma once

#include "Capture/Screen/CredentialVisibility.h"
#include "Capture/Screen/ScreenCamera.h"
#include "Capture/Screen/ScreenCapturePolicy.h"
#include "Platform/RunningApplications.h"
#include "Platform/ScreenGrabber.h"

#include <QObject>

/// Photographs the real desktop.
class DesktopCamera final : public QObject, public ScreenCamera {
  public:
    struct Front {
        RunningApplication application;
        quint32 window = 0;

        static std::optional<Front> of(const RunningApplications& applications);
    };
    /// What is asked about the desktop, as it is at that moment.
    struct Surroundings {
        std::function<std::optional<Front>()> front;  ///< where the user works
        /// Whether it may draw windows elsewhere than at their places though none tells of it, as a magnifier does.
        /// Only asked after a picture was taken, so that none comes late.
        std::function<Async<bool>()> mayDisplaceWindows;
    };

    DesktopCamera(Clock& clock, ScreenCapturePolicy policy, std::shared_ptr<ScreenGrabber> grabber,
                  Surroundings surroundings);

    /// Waits until windows that have made way for the recording are gone from the screen.
    Async<bool> probe() override;
    Async<CapturedScreenBatch> captureScreenBatch(ScreenSignalsByDisplay signals) override;
    std::optional<qint32> frontmostProcessIdentifier() const override;

    /// To be told when another application comes to the front: one may be there only between two pictures.
    void noteActivation(const RunningApplication& application) { credentials_.noteFrontmost(application); }

  private:
    /// The one place that decides whether what the screen shows now may get into the recording. Asked before a picture
    /// is taken, and again when it is known what there was to see.
    bool mayBePictured(const std::optional<Front>& front);
    Async<> noteWindows(std::vector<ExcludedWindow> excluded, bool mayShowAnyWindow);

    Clock& clock_;
    const ScreenCapturePolicy policy_;
    const std::shared_ptr<ScreenGrabber> grabber_;
    const Surroundings surroundings_;
    CredentialVisibility credentials_;
    std::chrono::nanoseconds rearrangedUntil_{};
    std::vector<BufferedFrame> last_;  ///< none after one that had to be withheld
};

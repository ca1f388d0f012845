#include "Capture/Screen/DesktopCamera.h"

#include "Capture/Privacy/CapturePrivacyPolicy.h"
#include "Core/Async/Background.h"
#include "Platform/ScreenRecordingAccess.h"

#include <algorithm>
#include <utility>

namespace {

/// Mostly a display shows what it did a second ago. To see that takes much less than another signature.
ScreenPerceptualSignature signatureOf(const ScreenPicture& picture, ScreenSemanticSignals signals,
                                      const ScreenCapturePolicy& policy, const std::vector<BufferedFrame>& last) {
    const auto before = std::ranges::find(last, picture.display.id, &BufferedFrame::displayID);
    if (before == last.end() || before->image != picture.image) {
        return ScreenPerceptualSignature::of(picture.image, picture.display.id, std::move(signals), policy);
    }
    ScreenPerceptualSignature signature = before->signature;
    signature.semanticSignals = std::move(signals);
    return signature;
}

struct Photograph {
    CapturedScreenBatch batch;
    std::set<qint32> credentialProcesses;  ///< that had windows
    bool showsMiniatures = false;
};

Photograph photograph(ScreenGrabber& grabber, const ScreenCapturePolicy& policy, ScreenSignalsByDisplay signals,
                      const std::vector<BufferedFrame>& last) {
    std::set<qint32> credentialProcesses;
    const auto isExcluded = [&](const RunningApplication& application) {
        if (CapturePrivacyPolicy::isCredentialApplication(application)) {
            credentialProcesses.insert(application.processIdentifier);
        }
        return CapturePrivacyPolicy::isExcluded(application);
    };
    auto pictures = grabber.grab(ScreenCapturePolicy::greatestPictureWidth, isExcluded);
    if (!pictures) return {.batch = {.privacySuppressed = true}};
    CapturedScreenBatch batch{.takenAt = pictures->takenAt};
    for (ScreenPicture& picture : pictures->displays) {
        auto signature = signatureOf(picture, std::move(signals[picture.display.id]), policy, last);
        batch.frames.push_back({.displayBounds = picture.display.bounds,
                                .image = std::move(picture.image),
                                .signature = std::move(signature),
                                .pointer = pictures->pointer});
    }
    return {std::move(batch), std::move(credentialProcesses), pictures->showsMiniatures};
}

}  // namespace

DesktopCamera::DesktopCamera(const Clock& clock, ScreenCapturePolicy policy, Frontmost frontmost,
                             std::shared_ptr<ScreenGrabber> grabber, WindowInFront windowInFront)
    : policy_(std::move(policy)),
      frontmost_(std::move(frontmost)),
      grabber_(std::move(grabber)),
      windowInFront_(std::move(windowInFront)),
      credentials_(clock) {}

Async<bool> DesktopCamera::probe() { return ScreenRecordingAccess::probe(); }

Async<CapturedScreenBatch> DesktopCamera::captureScreenBatch(ScreenSignalsByDisplay signals) {
    const std::vector<BufferedFrame> last = std::exchange(last_, {});
    if (mayShowCredentials()) co_return {.privacySuppressed = true};
    const quint32 window = windowInFront_();
    auto work = [grabber = grabber_, policy = policy_, signals = std::move(signals), last](std::stop_token) {
        return photograph(*grabber, policy, signals, last);
    };
    Photograph taken = co_await inBackground(std::move(work));
    if (taken.batch.privacySuppressed) co_return std::move(taken.batch);
    credentials_.noteWindowsOf(std::move(taken.credentialProcesses), taken.showsMiniatures);
    // One that has just come to the front may have put something on the screen before its window was known.
    if (mayShowCredentials()) co_return {.privacySuppressed = true};
    last_ = taken.batch.frames;
    if (windowInFront_() == window) {
        for (BufferedFrame& frame : taken.batch.frames) frame.windowInFront = window;
    }
    co_return std::move(taken.batch);
}

std::optional<qint32> DesktopCamera::frontmostProcessIdentifier() const {
    const auto application = frontmost_();
    return application ? std::optional(application->processIdentifier) : std::nullopt;
}

bool DesktopCamera::mayShowCredentials() {
    credentials_.noteFrontmost(frontmost_());
    return credentials_.isPossible();
}

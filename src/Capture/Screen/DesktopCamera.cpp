#include "Capture/Screen/DesktopCamera.h"

#include "Capture/CapturePrivacyPolicy.h"
#include "Core/Async/Background.h"
#include "Platform/ScreenRecordingAccess.h"

namespace {

constexpr int greatestWidth = 1280;

BufferedFrame frameOf(ScreenPicture picture, const ScreenCapturePolicy& policy, const ScreenSignalsByDisplay& signals) {
    const quint32 displayID = picture.display.id;
    const auto known = signals.find(displayID);
    auto signature = ScreenPerceptualSignature::of(
        picture.image, displayID, known == signals.end() ? ScreenSemanticSignals() : known->second, policy);
    return {
        .displayBounds = picture.display.bounds, .image = std::move(picture.image), .signature = std::move(signature)};
}

CapturedScreenBatch photograph(ScreenGrabber& grabber, const ScreenCapturePolicy& policy,
                               const ScreenSignalsByDisplay& signals) {
    auto pictures = grabber.grab(greatestWidth, CapturePrivacyPolicy::isExcluded);
    if (!pictures) return {.privacySuppressed = true};
    CapturedScreenBatch batch{.takenAt = pictures->takenAt};
    for (ScreenPicture& picture : pictures->displays) {
        batch.frames.push_back(frameOf(std::move(picture), policy, signals));
    }
    return batch;
}

}  // namespace

DesktopCamera::DesktopCamera(ScreenCapturePolicy policy, Frontmost frontmost, std::shared_ptr<ScreenGrabber> grabber)
    : policy_(std::move(policy)), frontmost_(std::move(frontmost)), grabber_(std::move(grabber)) {}

Async<bool> DesktopCamera::probe() { return ScreenRecordingAccess::probe(); }

Async<CapturedScreenBatch> DesktopCamera::captureScreenBatch(ScreenSignalsByDisplay signals) {
    if (isCredentialApplicationInFront()) co_return {.privacySuppressed = true};
    auto work = [grabber = grabber_, policy = policy_, signals = std::move(signals)](std::stop_token) {
        return photograph(*grabber, policy, signals);
    };
    CapturedScreenBatch batch = co_await inBackground(std::move(work));
    // One that has just come to the front may have put something on the screen before its window was known.
    if (isCredentialApplicationInFront()) co_return {.privacySuppressed = true};
    co_return batch;
}

std::optional<qint32> DesktopCamera::frontmostProcessIdentifier() const {
    const auto application = frontmost_();
    return application ? std::optional(application->processIdentifier) : std::nullopt;
}

bool DesktopCamera::isCredentialApplicationInFront() const {
    const auto application = frontmost_();
    return application && CapturePrivacyPolicy::isCredentialApplication(*application);
}

#include "Capture/Screen/DesktopCamera.h"

#include "Capture/Privacy/CapturePrivacyPolicy.h"
#include "Core/Async/Background.h"
#include "Platform/ScreenRecordingAccess.h"

namespace {

BufferedFrame frameOf(ScreenPicture picture, const ScreenCapturePolicy& policy, const ScreenSignalsByDisplay& signals) {
    const quint32 displayID = picture.display.id;
    const auto known = signals.find(displayID);
    auto signature = ScreenPerceptualSignature::of(
        picture.image, displayID, known == signals.end() ? ScreenSemanticSignals() : known->second, policy);
    return {
        .displayBounds = picture.display.bounds, .image = std::move(picture.image), .signature = std::move(signature)};
}

struct Photograph {
    CapturedScreenBatch batch;
    std::set<qint32> credentialProcesses;  ///< that had windows
    bool showsMiniatures = false;
};

Photograph photograph(ScreenGrabber& grabber, const ScreenCapturePolicy& policy,
                      const ScreenSignalsByDisplay& signals) {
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
        batch.frames.push_back(frameOf(std::move(picture), policy, signals));
    }
    return {std::move(batch), std::move(credentialProcesses), pictures->showsMiniatures};
}

}  // namespace

DesktopCamera::DesktopCamera(const Clock& clock, ScreenCapturePolicy policy, Frontmost frontmost,
                             std::shared_ptr<ScreenGrabber> grabber)
    : policy_(std::move(policy)), frontmost_(std::move(frontmost)), grabber_(std::move(grabber)), credentials_(clock) {}

Async<bool> DesktopCamera::probe() { return ScreenRecordingAccess::probe(); }

Async<CapturedScreenBatch> DesktopCamera::captureScreenBatch(ScreenSignalsByDisplay signals) {
    if (mayShowCredentials()) co_return {.privacySuppressed = true};
    auto work = [grabber = grabber_, policy = policy_, signals = std::move(signals)](std::stop_token) {
        return photograph(*grabber, policy, signals);
    };
    Photograph taken = co_await inBackground(std::move(work));
    if (taken.batch.privacySuppressed) co_return std::move(taken.batch);
    credentials_.noteWindowsOf(std::move(taken.credentialProcesses), taken.showsMiniatures);
    // One that has just come to the front may have put something on the screen before its window was known.
    if (mayShowCredentials()) co_return {.privacySuppressed = true};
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

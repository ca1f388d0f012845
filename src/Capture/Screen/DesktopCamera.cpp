#include "Capture/Screen/DesktopCamera.h"

#include "Capture/Privacy/CapturePrivacyPolicy.h"
#include "Core/Async/Background.h"
#include "Platform/ScreenRecordingAccess.h"
#include "Platform/ScreenUpdate.h"
#include "Platform/SelfCaptureExclusion.h"
#include "Platform/SessionLock.h"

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
    std::vector<ExcludedWindow> excluded;
    bool mayShowAnyWindow = false;
};

Photograph photograph(ScreenGrabber& grabber, const ScreenCapturePolicy& policy, ScreenSignalsByDisplay signals,
                      const std::vector<BufferedFrame>& last) {
    const auto isExcluded = [](const RunningApplication& one) { return CapturePrivacyPolicy::isExcluded(one); };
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
    return {std::move(batch), std::move(pictures->excluded), pictures->mayShowAnyWindow};
}

}  // namespace

std::optional<DesktopCamera::Front> DesktopCamera::Front::of(const RunningApplications& applications) {
    const auto window = applications.frontmostWindow();
    return window ? std::optional(Front{applications.ownerOf(*window), window->id}) : std::nullopt;
}

DesktopCamera::DesktopCamera(Clock& clock, ScreenCapturePolicy policy, std::shared_ptr<ScreenGrabber> grabber,
                             Surroundings surroundings)
    : clock_(clock),
      policy_(std::move(policy)),
      grabber_(std::move(grabber)),
      surroundings_(std::move(surroundings)),
      credentials_(clock) {}

Async<bool> DesktopCamera::probe() {
    co_await ScreenUpdate::finished(clock_);
    co_return co_await ScreenRecordingAccess::probe();
}

Async<CapturedScreenBatch> DesktopCamera::captureScreenBatch(ScreenSignalsByDisplay signals) {
    const std::vector<BufferedFrame> last = std::exchange(last_, {});
    const std::optional<Front> before = surroundings_.front();
    if (!mayBePictured(before)) co_return {.privacySuppressed = true};
    auto work = [grabber = grabber_, policy = policy_, signals = std::move(signals), last](std::stop_token) {
        return photograph(*grabber, policy, signals, last);
    };
    Photograph taken = co_await inBackground(std::move(work));
    if (taken.batch.privacySuppressed) co_return std::move(taken.batch);
    constexpr std::chrono::milliseconds sliding(500);
    if (taken.mayShowAnyWindow) rearrangedUntil_ = clock_.monotonic() + sliding;
    co_await noteWindows(std::move(taken.excluded), taken.mayShowAnyWindow);
    const std::optional<Front> after = surroundings_.front();
    if (!mayBePictured(after)) co_return {.privacySuppressed = true};
    if (clock_.monotonic() < rearrangedUntil_) co_return {.isRearranged = true};
    last_ = taken.batch.frames;
    if (before && after && before->window == after->window) {
        for (BufferedFrame& frame : taken.batch.frames) frame.windowInFront = after->window;
    }
    co_return std::move(taken.batch);
}

std::optional<qint32> DesktopCamera::frontmostProcessIdentifier() const {
    const auto front = surroundings_.front();
    return front ? std::optional(front->application.processIdentifier) : std::nullopt;
}

bool DesktopCamera::mayBePictured(const std::optional<Front>& front) {
    // One that has just come to the front may have put something on the screen before its window was known.
    credentials_.noteFrontmost(front ? std::optional(front->application) : std::nullopt);
    return !credentials_.isPossible() && !SessionLock::covers(clock_.monotonic());
}

Async<> DesktopCamera::noteWindows(std::vector<ExcludedWindow> excluded, bool mayShowAnyWindow) {
    std::set<quint32> onScreen;
    bool exists = false;
    for (const ExcludedWindow& window : excluded) {
        if (SelfCaptureExclusion::isOrvelBundleIdentifier(window.owner.bundleIdentifier)) continue;
        exists = true;
        if (window.isOnScreen) onScreen.insert(window.id);
    }
    const bool mayBeElsewhere = exists && (mayShowAnyWindow || co_await surroundings_.mayDisplaceWindows());
    credentials_.noteWindows(std::move(onScreen), mayBeElsewhere);
}

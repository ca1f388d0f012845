#include "Capture/Permissions/CapturePermissionService.h"

#include "Core/Async/AsyncDeadline.h"

#include <QLoggingCategory>

namespace {

Q_LOGGING_CATEGORY(screenPermission, "app.brivanta.mac.ScreenPermission")

}  // namespace

CapturePermissionService::CapturePermissionService(Clock& clock, CapturePermissionProbes probes)
    : clock_(clock), probes_(std::move(probes)) {}

Async<PermissionSnapshot> CapturePermissionService::snapshot(QString localeIdentifier) {
    AsyncScope meanwhile;
    Async<bool> speechModel = meanwhile.run(isSpeechModelReady(std::move(localeIdentifier)));
    PermissionSnapshot snapshot;
    snapshot.accessibility = co_await probes_.accessibilityProbe();
    snapshot.screenRecording = co_await screenRecordingReady();
    snapshot.microphone = co_await probes_.microphoneProbe();
    snapshot.speechModel = co_await std::move(speechModel);
    co_return snapshot;
}

/// What the system says about a permission may be out of date once the user was asked; then only trying it tells.
Async<bool> CapturePermissionService::screenRecordingReady() {
    const bool preflight = probes_.screenPreflight();
    if (!hasRequestedScreenAccess_) co_return preflight;

    auto outcome = co_await AsyncDeadline::run(clock_, 5000, probes_.screenAccessProbe());
    const bool isReadable = outcome.isSuccess() && outcome.take();
    qCInfo(screenPermission, "Screen access: preflight=%s, captureFramework=%s", preflight ? "true" : "false",
           isReadable ? "true" : "false");
    co_return isReadable;
}

Async<bool> CapturePermissionService::isSpeechModelReady(QString localeIdentifier) {
    if (co_await probes_.speechModelReadinessProbe(std::move(localeIdentifier))) co_return true;
    co_return co_await probes_.bundledSpeechModelReadinessProbe();
}

Async<PermissionSnapshot> CapturePermissionService::requestScreenRecording(QString localeIdentifier) {
    hasRequestedScreenAccess_ = true;
    return snapshot(std::move(localeIdentifier));
}

Async<PermissionSnapshot> CapturePermissionService::requestAccessibility(QString localeIdentifier) {
    co_await probes_.accessibilityRequest();
    co_return co_await snapshot(std::move(localeIdentifier));
}

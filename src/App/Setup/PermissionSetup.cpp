#include "App/Setup/PermissionSetup.h"

#include "App/Setup/PreferredSpeechLocale.h"
#include "Core/Text/AppText.h"

PermissionSetup::PermissionSetup(CaptureSessionService& captureService, CapturePermissionService& permissionService,
                                 Notices& notices)
    : captureService_(captureService), permissionService_(permissionService), notices_(notices) {
    connect(&captureService, &CaptureSessionService::permissionSnapshotChanged, this,
            &PermissionSetup::permissionsChanged);
}

Async<> PermissionSetup::refreshPermissions() {
    {
        ++refreshCount_;
        const auto end = qScopeGuard([this] { --refreshCount_; });
        Q_EMIT permissionsChanged();
        PermissionSnapshot now;
        int requestsBefore = 0;
        do {
            co_await requests_.finished();
            requestsBefore = requestCount_;
            now = co_await permissionService_.snapshot(preferredSpeechLocale());
        } while (requestCount_ != requestsBefore);  // or an old answer would take back what was just granted
        captureService_.setPermissionSnapshot(now);
    }
    Q_EMIT permissionsChanged();
    Q_EMIT refreshed();
}

void PermissionSetup::requestPermission(AppPermissionKind kind) {
    if (requested_) return;
    requested_ = kind;
    ++requestCount_;
    Q_EMIT permissionsChanged();
    requests_.start(request(kind));
}

Async<> PermissionSetup::request(AppPermissionKind kind) {
    captureService_.setPermissionSnapshot(co_await ask(kind));
    requested_.reset();
    if (isGranted(kind)) {
        unavailable_.erase(kind);
    } else {
        unavailable_.insert(kind);
        notices_.post(
            AppText::bilingual(u"权限未就绪", u"Permission Not Ready"),
            AppText::bilingual(
                u"这项能力在当前系统上不可用，请检查系统设置后重试。",
                u"This capability is unavailable on the current system. Check System Settings and try again."),
            true);
    }
    Q_EMIT permissionsChanged();
}

Async<PermissionSnapshot> PermissionSetup::ask(AppPermissionKind kind) {
    switch (kind) {
        case AppPermissionKind::ScreenRecording:
            return permissionService_.requestScreenRecording(preferredSpeechLocale());
        case AppPermissionKind::Microphone:
            return permissionService_.requestMicrophone(preferredSpeechLocale());
        case AppPermissionKind::Accessibility:
            return permissionService_.requestAccessibility(preferredSpeechLocale());
    }
    Q_UNREACHABLE();
}

PermissionSetup::State PermissionSetup::state(AppPermissionKind kind) const {
    if (isGranted(kind)) return State::Granted;
    if (requested_ == kind) return State::Requesting;
    return unavailable_.contains(kind) ? State::Unavailable : State::Missing;
}

bool PermissionSetup::isGranted(AppPermissionKind kind) const {
    const PermissionSnapshot& snapshot = captureService_.permissionSnapshot();
    switch (kind) {
        case AppPermissionKind::ScreenRecording:
            return snapshot.screenRecording;
        case AppPermissionKind::Microphone:
            return snapshot.microphone;
        case AppPermissionKind::Accessibility:
            return snapshot.accessibility;
    }
    Q_UNREACHABLE();
}

bool PermissionSetup::hasCorePermissions() const {
    const PermissionSnapshot& snapshot = captureService_.permissionSnapshot();
    return snapshot.screenRecording && snapshot.microphone && snapshot.accessibility;
}

void PermissionSetup::setShowingOnboarding(bool isShowing) {
    if (isShowingOnboarding_ == isShowing) return;
    isShowingOnboarding_ = isShowing;
    Q_EMIT isShowingOnboardingChanged();
}

void PermissionSetup::completeOnboarding() {
    if (hasCorePermissions()) setShowingOnboarding(false);
}

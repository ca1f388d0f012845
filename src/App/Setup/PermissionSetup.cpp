#include "App/Setup/PermissionSetup.h"

#include "App/Setup/PreferredSpeechLocale.h"
#include "Core/Text/AppText.h"

#include <algorithm>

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
        isWaylandSession_ = permissionService_.isWaylandSession();
        if (isWaylandSession_) unavailable_.insert(AppPermissionKind::ScreenRecording);
        if (!now.microphone) unavailable_.insert(AppPermissionKind::Microphone);
        const bool wasComplete = hasCorePermissions();
        captureService_.setPermissionSnapshot(now);
        // Who had everything is not asked again as soon as the headset is put away.
        if (wasComplete && !hasCorePermissions()) setShowingOnboarding(false);
    }
    Q_EMIT permissionsChanged();
    Q_EMIT refreshed();
}

Async<> PermissionSetup::refreshWithMicrophone() {
    while (true) {
        co_await permissionService_.microphoneChange(captureService_.permissionSnapshot().microphone);
        co_await refreshPermissions();
    }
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
        if (kind == AppPermissionKind::Accessibility) hasTurnedOnAccessibility_ = true;
    } else {
        unavailable_.insert(kind);
        notices_.post(AppText::bilingual(u"权限未就绪", u"Permission Not Ready"), reasonFor(kind), true);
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

QString PermissionSetup::sessionObstacle() const {
    if (!isWaylandSession_) return {};
    return AppText::bilingual(
        u"当前的登录会话（Wayland）不让程序看到屏幕，所以无法录制。请注销，在登录界面的齿轮菜单中选择“GNOME on "
        u"Xorg”或“Plasma (X11)”，再重新登录。",
        u"This session (Wayland) doesn’t let programs see the screen, so nothing can be recorded. Log out, choose "
        u"“GNOME on Xorg” or “Plasma (X11)” at the gear, and log in again.");
}

QString PermissionSetup::accessibilityAdvice() const {
    if (!hasTurnedOnAccessibility_) return {};
    return AppText::bilingual(u"浏览器如果已经打开，请重新启动一次：不然录制时不知道你在网页上点了什么。",
                              u"If your browser is open, start it again: until then, recordings can’t tell what you "
                              u"click in it.");
}

QString PermissionSetup::reasonFor(AppPermissionKind kind) const {
    switch (kind) {
        case AppPermissionKind::ScreenRecording:
            return isWaylandSession_
                       ? AppText::bilingual(u"当前的登录会话不让程序看到屏幕。",
                                            u"This session doesn’t let programs see the screen.")
                       : AppText::bilingual(u"现在无法读取屏幕内容。", u"The screen can’t be read right now.");
        case AppPermissionKind::Microphone:
            return AppText::bilingual(u"没有找到麦克风。请连接一个，或在系统的声音设置中选择它。",
                                      u"No microphone was found. Connect one, or choose it in the sound settings.");
        case AppPermissionKind::Accessibility:
            return AppText::bilingual(u"桌面的辅助功能服务没有响应。请安装软件包 at-spi2-core，再重新登录。",
                                      u"The desktop’s accessibility service doesn’t answer. Install the package "
                                      u"at-spi2-core and log in again.");
    }
    Q_UNREACHABLE();
}

QString PermissionSetup::missing() const {
    if (isWaylandSession_) return sessionObstacle();
    QStringList reasons;
    for (const AppPermissionKind kind : needed) {
        if (!isGranted(kind)) reasons.append(reasonFor(kind));
    }
    return reasons.join(AppText::bilingual(u"", u" "));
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

int PermissionSetup::missingCount() const {
    return static_cast<int>(std::ranges::count_if(needed, [this](auto kind) { return !isGranted(kind); }));
}

bool PermissionSetup::hasLastingPermissions() const {
    return isGranted(AppPermissionKind::ScreenRecording) && isGranted(AppPermissionKind::Accessibility);
}

void PermissionSetup::setShowingOnboarding(bool isShowing) {
    if (isShowingOnboarding_ == isShowing) return;
    isShowingOnboarding_ = isShowing;
    Q_EMIT isShowingOnboardingChanged();
}

void PermissionSetup::completeOnboarding() {
    if (hasCorePermissions()) setShowingOnboarding(false);
}

#pragma once

#include "App/Notices.h"
#include "Capture/CaptureSessionService.h"
#include "Core/Async/AsyncScope.h"

#include <QQmlEngine>

#include <array>
#include <set>

/// What a recording needs from the desktop, and how the user gets it. Everything can be had here with one click or not
/// at all. For the interface thread.
class PermissionSetup final : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("AppModel has it.")
    Q_PROPERTY(State screenRecording READ screenRecording NOTIFY permissionsChanged)
    Q_PROPERTY(State microphone READ microphone NOTIFY permissionsChanged)
    Q_PROPERTY(State accessibility READ accessibility NOTIFY permissionsChanged)
    Q_PROPERTY(bool hasCorePermissions READ hasCorePermissions NOTIFY permissionsChanged)
    Q_PROPERTY(bool isRequestingPermission READ isRequestingPermission NOTIFY permissionsChanged)
    /// False while something is looked at or asked for.
    Q_PROPERTY(bool canRefresh READ canRefresh NOTIFY permissionsChanged)
    /// Why nothing can be recorded in this session, and what to do; empty where it can
    Q_PROPERTY(QString sessionObstacle READ sessionObstacle NOTIFY permissionsChanged)
    /// What the user should do since accessibility was turned on; else empty
    Q_PROPERTY(QString accessibilityAdvice READ accessibilityAdvice NOTIFY permissionsChanged)
    Q_PROPERTY(bool isShowingOnboarding READ isShowingOnboarding NOTIFY isShowingOnboardingChanged)

  public:
    enum class AppPermissionKind { ScreenRecording, Microphone, Accessibility };
    Q_ENUM(AppPermissionKind)
    /// What a recording can't do without.
    static constexpr std::array needed{AppPermissionKind::ScreenRecording, AppPermissionKind::Microphone,
                                       AppPermissionKind::Accessibility};
    enum class State {
        Missing,
        Requesting,
        Unavailable,  ///< asking for it was or would be in vain
        Granted,
    };
    Q_ENUM(State)

    PermissionSetup(CaptureSessionService& captureService, CapturePermissionService& permissionService,
                    Notices& notices);

    /// Looks again. Waits for a request that is under way.
    Async<> refreshPermissions();
    /// The same without waiting for it.
    Q_INVOKABLE void refresh() { refreshes_.start(refreshPermissions()); }
    /// From now on looks again whenever a microphone is plugged in or out.
    void followMicrophone() { refreshes_.start(refreshWithMicrophone()); }
    /// Does nothing while another one is asked for.
    Q_INVOKABLE void requestPermission(AppPermissionKind kind);

    State screenRecording() const { return state(AppPermissionKind::ScreenRecording); }
    State microphone() const { return state(AppPermissionKind::Microphone); }
    State accessibility() const { return state(AppPermissionKind::Accessibility); }
    /// All that are `needed`; without the speech model one can record.
    bool hasCorePermissions() const { return missingCount() == 0; }
    int missingCount() const;
    /// Those that the user sets up once. A headset comes and goes.
    bool hasLastingPermissions() const;
    bool isRequestingPermission() const { return requested_.has_value(); }
    bool canRefresh() const { return refreshCount_ == 0 && !requested_; }

    QString sessionObstacle() const;
    QString accessibilityAdvice() const;
    /// What is wrong with one that is unavailable, and what to do.
    Q_INVOKABLE QString reasonFor(AppPermissionKind kind) const;
    /// The same for all that keeps the user from recording, in one text
    Q_INVOKABLE QString missing() const;

    /// Whether the user is asked to do what is missing.
    bool isShowingOnboarding() const { return isShowingOnboarding_; }
    void setShowingOnboarding(bool isShowing);
    /// Does nothing while something is missing.
    Q_INVOKABLE void completeOnboarding();

  Q_SIGNALS:
    void permissionsChanged();
    /// It has looked again, and knows how things are.
    void refreshed();
    void isShowingOnboardingChanged();

  private:
    Async<> refreshWithMicrophone();
    State state(AppPermissionKind kind) const;
    bool isGranted(AppPermissionKind kind) const;
    Async<> request(AppPermissionKind kind);
    Async<PermissionSnapshot> ask(AppPermissionKind kind);

    CaptureSessionService& captureService_;
    CapturePermissionService& permissionService_;
    Notices& notices_;
    std::optional<AppPermissionKind> requested_;
    int requestCount_ = 0;
    int refreshCount_ = 0;
    std::set<AppPermissionKind> unavailable_;
    bool isWaylandSession_ = false;
    bool hasTurnedOnAccessibility_ = false;
    bool isShowingOnboarding_ = false;
    AsyncScope requests_;
    AsyncScope refreshes_;
};

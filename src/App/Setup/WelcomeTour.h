#pragma once

#include "App/Activity.h"
#include "App/Setup/PermissionSetup.h"
#include "Platform/Settings.h"

/// The first meeting with a new user: who the character is and how one works with it, then what a recording needs. How
/// far it came outlasts the application; once over, it never returns, and the main window takes its place. For the
/// interface thread.
class WelcomeTour final : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("AppModel has it.")
    Q_PROPERTY(AppWelcomeTourStep step READ step NOTIFY changed)
    Q_PROPERTY(bool isCompleting READ isCompleting NOTIFY changed)

  public:
    enum class AppWelcomeTourStep { None, Introduction, Permissions };
    Q_ENUM(AppWelcomeTourStep)

    /// Under this key the settings have a number above 0 once the tour is over.
    static inline const QString completedVersionKey = QStringLiteral("brivanta.welcomeTour.completedVersion");

    WelcomeTour(Settings& settings, PermissionSetup& permissions, Notices& notices, const Activity& activity);

    Q_INVOKABLE void advanceWelcomeTourToPermissions();
    /// Looks again first, and stays on its page while something is missing.
    Q_INVOKABLE void completeWelcomeTourAfterPermissionRefresh();
    /// Ends the tour without what is missing. The user is asked for that when a recording needs it.
    Q_INVOKABLE void deferWelcomeTourPermissionSetup();

    AppWelcomeTourStep step() const { return step_; }
    bool isPending() const { return step_ != AppWelcomeTourStep::None; }
    bool isCompleting() const { return isCompleting_; }

  Q_SIGNALS:
    void changed();

  private:
    bool isOver() const;
    Async<> complete();
    void end(bool isDeferred);
    void followRefresh();

    Settings& settings_;
    PermissionSetup& permissions_;
    Notices& notices_;
    const Activity& activity_;
    AppWelcomeTourStep step_ = AppWelcomeTourStep::Introduction;
    bool isCompleting_ = false;
    AsyncScope work_;
};

#pragma once

#include "App/Notices.h"

/// The user's choice whether the application starts at login.
class LaunchAtLogin final : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("AppModel has it.")
    Q_PROPERTY(bool isEnabled READ isEnabled NOTIFY changed)

  public:
    explicit LaunchAtLogin(Notices& notices);

    bool isEnabled() const { return isEnabled_; }
    /// When it can't be changed, the user learns why, and `isEnabled` is what the desktop says.
    Q_INVOKABLE void setLaunchAtLogin(bool isEnabled);
    /// Looks whether it was changed elsewhere.
    Q_INVOKABLE void refresh();

  Q_SIGNALS:
    void changed();

  private:
    Notices& notices_;
    bool isEnabled_;
};

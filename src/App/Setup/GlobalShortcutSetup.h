#pragma once

#include "Platform/GlobalShortcutRegistrar.h"
#include "Platform/Settings.h"

#include <QQmlEngine>

/// The shortcut that starts and stops a recording from anywhere. There is none until the user has chosen one. For the
/// interface thread.
class GlobalShortcutSetup : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("AppModel has it.")
    /// Empty without a shortcut.
    Q_PROPERTY(QString displayText READ displayText NOTIFY changed)
    Q_PROPERTY(QString error READ error NOTIFY changed)

  public:
    GlobalShortcutSetup(Settings& settings, GlobalShortcutRegistrar& registrar, std::function<void()> onPress);

    /// At the start. One that can't be had any more stays chosen, and `error` tells why it does not work.
    void installGlobalShortcut();
    /// Nothing removes it. When the new one can't be had, the old one keeps working.
    void setGlobalShortcut(const std::optional<AppShortcut>& shortcut);
    /// While the user types a new shortcut, the present one must not start a recording.
    void setShortcutRecording(bool isRecording);

    const std::optional<AppShortcut>& globalShortcut() const { return globalShortcut_; }
    /// Also after another one was refused, which `error` tells.
    bool works() const { return globalShortcut_ && (registration_ || isRecording_); }
    QString displayText() const { return globalShortcut_ ? globalShortcut_->displayText() : QString(); }
    const QString& error() const { return error_; }

  Q_SIGNALS:
    void changed();

  private:
    void replaceRegistration(const std::optional<AppShortcut>& shortcut);
    void store();

    Settings& settings_;
    GlobalShortcutRegistrar& registrar_;
    const std::function<void()> onPress_;
    std::optional<AppShortcut> globalShortcut_;
    QString error_;
    bool isRecording_ = false;  ///< the user types a new one
    std::unique_ptr<GlobalShortcutRegistration> registration_;
};

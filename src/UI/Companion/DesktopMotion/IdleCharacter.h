#pragma once

#include "Core/Text/AppPersona.h"
#include "UI/Companion/DesktopMotion/OrvelDesktopMotionWindowController.h"

/// The idle character on the desktop, whichever of the two it is. Where its pictures are missing or damaged there is
/// none, and somebody else has to stand in. For the interface thread.
class IdleCharacter final : public QObject {
    Q_OBJECT

  public:
    IdleCharacter(QQmlEngine& engine, Settings& settings) : engine_(engine), settings_(settings) {}

    /// False when there is none.
    bool show(AppPersona persona);
    void hide();

  Q_SIGNALS:
    void badgePressed();
    void notebookPressed();
    /// It had to go; `show` will be in vain.
    void failed();

  private:
    void open(AppPersona persona);
    void fail(const QString& reason);

    QQmlEngine& engine_;
    Settings& settings_;
    std::optional<AppPersona> tried_;
    std::unique_ptr<OrvelDesktopMotionWindowController> window_;
};

#pragma once

#include "UI/Companion/DesktopMotion/IdleCharacter.h"
#include "UI/Companion/OrvelCompanionWindowController.h"

/// The character on the desktop, whichever of the two it is: the panel that tells something, or the idle character that
/// just stands there. For the interface thread.
class DesktopCharacter final : public QObject {
    Q_OBJECT

  public:
    DesktopCharacter(QQmlEngine& engine, Clock& clock, Settings& settings);

    /// The content is in the words of the first character. At the edge it is only a badge.
    void show(AppPersona persona, const OrvelCompanionContent& content, bool isAtEdge);
    void hide();
    /// False when its pictures are missing: then it is never shown.
    static bool isAvailable(AppPersona persona);

  Q_SIGNALS:
    void badgePressed();
    void notebookPressed();
    void statusPressed();
    void bubbleDismissed(const QUuid& id);
    void finishPressed();
    /// It wants to be shown again, in another window.
    void failed();

  private:
    void hideOther();
    OrvelCompanionWindowController& panel(AppPersona persona);

    QQmlEngine& engine_;
    Clock& clock_;
    Settings& settings_;
    AppPersona persona_{};
    IdleCharacter idle_;
    std::unique_ptr<OrvelCompanionWindowController> panel_;
    bool isIdle_ = false;
    QTimer handover_;
};

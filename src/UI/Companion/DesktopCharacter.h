#pragma once

#include "UI/Companion/OrvelCompanionWindowController.h"

/// The character on the desktop, whichever of the two it is: the panel that tells something, or the idle character that
/// just stands there. For the interface thread.
class DesktopCharacter final : public QObject {
    Q_OBJECT

  public:
    DesktopCharacter(QQmlEngine& engine, Clock& clock, Settings& settings)
        : engine_(engine), clock_(clock), settings_(settings) {}

    /// In the words of the first character. At the edge it is only a badge.
    void show(AppPersona persona, const OrvelCompanionContent& content, bool isAtEdge);
    void hide();

  Q_SIGNALS:
    void badgePressed();
    void notebookPressed();
    void statusPressed();
    void bubbleDismissed(const QUuid& id);
    void finishPressed();

  private:
    OrvelCompanionWindowController& panel(AppPersona persona);

    QQmlEngine& engine_;
    Clock& clock_;
    Settings& settings_;
    AppPersona persona_{};
    std::unique_ptr<OrvelCompanionWindowController> panel_;
};

#pragma once

#include "UI/Companion/OrvelCompanionWindowController.h"

/// The character on the desktop, whichever of the two it is. They stand at the same place. For the interface thread.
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

  private:
    OrvelCompanionWindowController& companion(AppPersona persona);

    QQmlEngine& engine_;
    Clock& clock_;
    Settings& settings_;
    AppPersona persona_{};
    std::unique_ptr<FigurePlacement> placement_;
    std::unique_ptr<OrvelCompanionWindowController> companion_;
};

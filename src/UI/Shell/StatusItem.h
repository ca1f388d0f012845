#pragma once

#include "Core/Text/AppText.h"
#include "Platform/DesktopAppearance.h"
#include "UI/Shell/PanelMenu.h"

#include <QMenu>
#include <QSystemTrayIcon>

class AppModel;
class Windows;

/// The application's place in the panel of the desktop: its symbol shows whether a recording runs, and its menu is
/// there also when no window is open. Desktops without such a place show nothing.
class StatusItem final : public QObject {
    Q_OBJECT

  public:
    StatusItem(AppModel& model, Windows& windows);

  private:
    /// What the menu offers, and in which words, depends on this.
    struct Offer {
        AppPersona persona = AppText::currentPersona();
        QString language = AppText::preferredLanguage();
        bool isRecording = false;
        bool canToggle = false;
        bool needsSetup = false;
        std::optional<QUuid> latestTask;
        QString latestTitle;

        bool operator==(const Offer&) const = default;
    };

    void update();
    /// With the time of a recording, so it is called many times a second.
    void tellState();
    void applyColours();
    Offer offer() const;
    /// Panels ask for the menu and show it at once: what changes then, they draw into a window of another size. So it
    /// is filled before, and only when it offers something else.
    void fillMenu();
    void add(const char* symbol, const QString& title, std::function<void()> action);
    QString header() const;

    AppModel& model_;
    Windows& windows_;
    DesktopAppearance appearance_;
    QMenu menu_;
    PanelMenu panelMenu_;
    QAction* header_ = nullptr;
    std::optional<Offer> offer_;
    bool showsRecording_ = false;
    QSystemTrayIcon icon_;
};

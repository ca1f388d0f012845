#pragma once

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
    void update();
    void fillMenu();
    void add(const char* symbol, const QString& title, std::function<void()> action);
    QString header() const;

    AppModel& model_;
    Windows& windows_;
    DesktopAppearance appearance_;
    QMenu menu_;
    PanelMenu panelMenu_;
    QAction* header_ = nullptr;
    bool showsRecording_ = false;
    QSystemTrayIcon icon_;
};

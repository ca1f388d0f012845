#pragma once

#include "Core/Time/Clock.h"
#include "Platform/RunningApplications.h"

#include <set>

/// The open menu of the tray icon, which the desktop's panel draws. While it is open, recordings leave out what the
/// user does.
class PanelMenu final : public QObject {
    Q_OBJECT

  public:
    PanelMenu();

    /// Call it when the menu is about to be shown.
    void open();
    /// Not all panels tell of that; so the menu's window is watched as well.
    void close();
    /// The symbol was clicked, which opens no menu.
    void noteClick();
    /// Whether its window was found.
    bool isSeen() const { return window_ != 0; }

  private:
    void look();

    SystemClock clock_;
    std::unique_ptr<RunningApplications> applications_;  // since the first time, as for the next one
    std::set<quint32> others_;                           ///< the windows that were there before
    quint32 window_ = 0;
    std::chrono::nanoseconds openedAt_{};
    QTimer looks_;
};

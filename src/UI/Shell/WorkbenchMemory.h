#pragma once

#include "UI/ScreenChanges.h"

#include <QDeadlineTimer>
#include <QPointer>
#include <QTimer>
#include <QWindow>

class AppModel;

/// Brings the main window back as the user has left it: in its size and place, and with the task that was open. For
/// the interface thread.
class WorkbenchMemory final : public QObject {
    Q_OBJECT

  public:
    /// Opens the task, if it is still there.
    explicit WorkbenchMemory(AppModel& model);

    /// Before the window shows for the first time; from then on it follows it.
    void restore(QWindow& window);

  private:
    /// Lets all of the window be seen, also where the screen was larger.
    void fitInto(const QRect& room);
    /// Keeps the window as large as it seems to the user when the desktop shows everything larger or smaller.
    void followScale();
    /// Gives the window that is about to show the size and place that it had.
    void putBack();
    void remember();
    void store();

    AppModel& model_;
    QPointer<QWindow> window_;
    ScreenChanges screens_;
    QSize least_;               ///< what it needs, if the screen has that much
    qreal scale_ = 1;           ///< of the screen that it was fitted into
    QDeadlineTimer fitting_;    ///< runs while a new scale may still change how much room there is
    QRect frame_;               ///< of the window when it is neither maximised nor minimised
    Qt::WindowStates filling_;  ///< whether it fills the screen
    bool hasSettled_ = false;   ///< the window manager has done with it what it does to a new window
    QTimer storing_;
};

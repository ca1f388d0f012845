#pragma once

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
    /// Gives the window that is about to show the size and place that it had.
    void putBack();
    void remember();
    void store();

    AppModel& model_;
    QPointer<QWindow> window_;
    QRect frame_;               ///< of the window when it is neither maximised nor minimised
    Qt::WindowStates filling_;  ///< whether it fills the screen
    bool hasSettled_ = false;   ///< the window manager has done with it what it does to a new window
    QTimer storing_;
};

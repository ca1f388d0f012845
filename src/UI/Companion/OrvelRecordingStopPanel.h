#pragma once

#include "Platform/EscapeKeyMonitor.h"

#include <QRect>
#include <QTimer>

#include <chrono>

class Clock;
class Panel;
class QQmlEngine;

/// The card beside the recording badge with the button that finishes the recording. It goes by itself when the user
/// presses Escape in any program, or leaves it and the badge alone. For the interface thread.
class OrvelRecordingStopPanel final : public QObject {
    Q_OBJECT

  public:
    OrvelRecordingStopPanel(QQmlEngine& engine, Clock& clock);
    ~OrvelRecordingStopPanel() override;

    bool isShown() const { return panel_ != nullptr; }
    /// `badge` is a place on the desktop, `area` the free part of the screen around it.
    void show(const QRect& badge, const QRect& area);
    /// The badge has another place now.
    void follow(const QRect& badge, const QRect& area);
    void hide();

    /// Under the badge, or above it where there is no room.
    static QRect frame(const QRect& badge, const QRect& area);

  Q_SIGNALS:
    void shownChanged();
    void stopPressed();

  private:
    void followPointer();

    QQmlEngine& engine_;
    Clock& clock_;
    std::unique_ptr<Panel> panel_;
    std::unique_ptr<EscapeKeyMonitor> escape_;
    QRect badge_;
    QTimer pointerLooks_;
    std::optional<std::chrono::nanoseconds> leaveTime_;
};

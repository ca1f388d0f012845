#pragma once

#include "Core/Async/Async.h"
#include "Core/Time/Clock.h"

#include <QQmlEngine>

namespace CountdownLength {
Q_NAMESPACE
QML_ELEMENT
/// From the user's word to the start of a recording
enum Length { Seconds = 5 };
Q_ENUM_NS(Length)
}  // namespace CountdownLength

/// Covers all displays and counts the seconds until a recording starts. Escape, pressed in any program, stops it, and
/// so does what keeps the user from seeing it. No window loses the keyboard to it. For the interface thread.
class RecordingCountdown final : public QObject {
    Q_OBJECT

  public:
    RecordingCountdown(QQmlEngine& engine, Clock& clock) : engine_(engine), clock_(clock) {}

    /// True when the time has run out. Its end may still be fading from the screen then, see ScreenUpdate.
    Async<bool> run(int seconds = CountdownLength::Seconds);

  Q_SIGNALS:
    /// It can't be called off any more. Whatever else shall not be in the first picture has to go now.
    void completed();

  private:
    Async<bool> count(QObject& panels, int seconds);

    QQmlEngine& engine_;
    Clock& clock_;
};

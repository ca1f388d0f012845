#pragma once

#include <QObject>
#include <QVariantMap>

#include <chrono>
#include <vector>

/// Knows when the user's session was locked: nothing of that time gets into a recording. Moments are those of input
/// events and of Clock::monotonic().
///
/// One object in a process, on the interface thread, asks the desktop. Without it, or where the desktop does not tell,
/// nothing was locked.
class SessionLock final : public QObject {
    Q_OBJECT

  public:
    SessionLock();

    struct Time {
        std::chrono::nanoseconds begin{}, end{};
    };
    /// All times since the start of the process. The last one ends in the far future while the session is locked.
    static std::vector<Time> times();

    /// Whether this moment may show or hold anything of the locked screen, also while that fades out. Any thread may
    /// ask.
    static bool covers(std::chrono::nanoseconds moment) { return coversAnyOf(moment, moment); }
    /// Whether a key or a click of this moment went to the locked screen. What fades out afterwards gets none any more.
    static bool takesInput(std::chrono::nanoseconds moment);
    static bool coversAnyOf(std::chrono::nanoseconds first, std::chrono::nanoseconds last);
    /// `covers` is sure of a moment when this much time has passed.
    static constexpr std::chrono::milliseconds untilKnown{700};

    /// To be told when that has changed. Harmless when it has not.
    static void note(bool isLocked, std::chrono::nanoseconds now);
    /// How long before that the user may have pressed the key that locks, and how long the locked screen may be seen
    /// afterwards.
    static constexpr std::chrono::milliseconds noticeDelay{300}, fading{500};

  private Q_SLOTS:
    void noteProperties(const QString& interface, const QVariantMap& changed);
    void noteBeginning();

  private:
    void ask();
};

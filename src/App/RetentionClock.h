#pragma once

#include "Core/Time/Clock.h"
#include "Platform/Settings.h"

#include <atomic>

/// The clock of everything that is kept for some days: deleted tasks, discarded recordings, recordings of failed jobs.
///
/// The computer's own one may be wrong for a while, after a start or because somebody tries another date, and must not
/// remove anything then. So a date is believed only once the clock has gone on from it for six hours. With a right
/// clock everything goes at most half a day of use later than it could.
class RetentionClock final : public Clock {
  public:
    RetentionClock(Clock& clock, Settings& settings);

    /// What was to be kept until this date may be removed. For the interface thread, every now and then.
    Date surelyPast();

    /// For the date from which something is kept: a clock that is behind doesn't shorten its time.
    Date now() const override { return std::max(clock_.now(), believed_.load()); }
    std::chrono::nanoseconds monotonic() const override { return clock_.monotonic(); }
    std::chrono::nanoseconds sinceBoot() const override { return clock_.sinceBoot(); }
    Async<> sleep(std::chrono::nanoseconds duration) override { return clock_.sleep(duration); }

    static const QString believedKey;  ///< in seconds since 1970, as the next one
    static const QString watchedKey;
    static const QString watchedUptimeKey;  ///< in seconds since the computer's start

  private:
    qint64 stored(const QString& key) const { return settings_.value<qint64>(key).value_or(0); }

    Clock& clock_;
    Settings& settings_;
    std::atomic<Date> believed_;
    Date watched_;  ///< the next one to be believed
    std::chrono::seconds watchedUptime_;
};

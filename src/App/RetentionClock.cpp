#include "App/RetentionClock.h"

#include "Core/Error.h"

#include <algorithm>

using namespace std::chrono_literals;

const QString RetentionClock::believedKey = QStringLiteral("brivanta.retention.believedDate.v1");
const QString RetentionClock::watchedKey = QStringLiteral("brivanta.retention.watchedDate.v1");
const QString RetentionClock::watchedUptimeKey = QStringLiteral("brivanta.retention.watchedUptime.v1");

RetentionClock::RetentionClock(Clock& clock, Settings& settings)
    : clock_(clock),
      settings_(settings),
      believed_(Date(std::chrono::seconds(stored(believedKey)))),
      watched_(std::chrono::seconds(stored(watchedKey))),
      watchedUptime_(stored(watchedUptimeKey)) {}

Date RetentionClock::surelyPast() {
    constexpr std::chrono::seconds proof = 6h;
    const Date now = wholeSeconds(clock_.now());
    const auto advance = now - watched_;
    if (advance < 0s || advance >= proof) {
        const auto uptime = std::chrono::floor<std::chrono::seconds>(clock_.sinceBoot());
        // Since before the computer's start, only the calendar tells how much time has passed.
        const bool hasPassed = uptime < watchedUptime_ || uptime - watchedUptime_ >= proof / 2;
        if (advance >= proof && hasPassed) believed_ = watched_;
        watched_ = now;
        watchedUptime_ = uptime;
        ignoringErrors([this] {
            settings_.set(believedKey, qint64(secondsSince1970(believed_)));
            settings_.set(watchedKey, qint64(secondsSince1970(watched_)));
            settings_.set(watchedUptimeKey, qint64(watchedUptime_.count()));
        });
    }
    return std::min(believed_.load(), now);
}

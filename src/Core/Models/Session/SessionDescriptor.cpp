#include "Core/Models/Session/SessionDescriptor.h"

#include "Core/Json/JsonRecord.h"

#include <QtNumeric>

std::optional<qint64> SessionDescriptor::durationMilliseconds() const {
    if (!endedAt) return std::nullopt;
    qint64 nanoseconds = 0;
    if (qSubOverflow<qint64>(endedAt->time_since_epoch().count(), startedAt.time_since_epoch().count(), &nanoseconds)) {
        return std::nullopt;
    }
    return nanoseconds / 1'000'000;
}

void SessionDescriptor::describe(JsonMembers& json) {
    json.member("id", id);
    json.member("startedAt", startedAt);
    json.member("endedAt", endedAt);
    json.member("localeIdentifier", localeIdentifier);
    json.member("timeZoneIdentifier", timeZoneIdentifier);
    json.member("monotonicOriginNanoseconds", monotonicOriginNanoseconds);
}

#pragma once

#include "Core/Time/Date.h"

#include <QString>
#include <QUuid>

#include <optional>

class JsonMembers;

/// Who, when and where of one recording.
struct SessionDescriptor {
    QUuid id;  ///< also names the session folder
    Date startedAt;
    std::optional<Date> endedAt;  ///< absent while the recording runs
    QString localeIdentifier;
    QString timeZoneIdentifier;
    /// The monotonic clock when the recording began: zero of its time line (see SessionClock).
    quint64 monotonicOriginNanoseconds = 0;

    /// From start to end, cut to whole milliseconds; negative when the wall clock was set back meanwhile.
    /// Nothing without an end, or when damaged dates lie too far apart.
    std::optional<qint64> durationMilliseconds() const;

    bool operator==(const SessionDescriptor&) const = default;
    void describe(JsonMembers& json);
};

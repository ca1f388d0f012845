#pragma once

#include "Core/Json/JSONValue.h"
#include "Core/Models/Session/CaptureChannel.h"

#include <QUuid>

class JsonMembers;

/// One observation on the time line of a recording.
///
/// `seq` is the order in which events were recorded, `offsetMs` the time at which they happened; the two can differ.
struct SessionEvent {
    /// The types of events for which others look than those who record them: that evidence is missing, where the user
    /// has come, that the recording is over, and a marker at a point or around a region. Events with a payload of their
    /// own have theirs there, such as SemanticAction::eventType.
    static inline const QString gapType = QStringLiteral("evidence.gap"),
                                contextType = QStringLiteral("context.snapshot"),
                                stopType = QStringLiteral("session.stopped"), pointType = QStringLiteral("focus.point"),
                                regionType = QStringLiteral("focus.region");

    QUuid id;
    qint64 seq = 0;                    ///< from 1
    QString type;                      ///< dot-separated lower-case words, chosen by the producer
    qint64 typeVersion = 1;            ///< layout of the payload
    qint64 offsetMs = 0;               ///< since the start of the recording
    std::optional<qint64> durationMs;  ///< absent for a point in time
    CaptureChannel source{};
    std::optional<QString> contextRef;  ///< ContextSnapshot::id
    std::vector<QString> assetRefs;
    std::vector<QString> riskFindingRefs;
    JSONValue::Object payload;

    /// When it was over: `offsetMs` for a point in time.
    qint64 endMs() const;

    bool operator==(const SessionEvent&) const = default;
    /// Timeline rows of a work bundle hold the same members with the identity under another key.
    void describe(JsonMembers& json, const char* idKey = "id");
};

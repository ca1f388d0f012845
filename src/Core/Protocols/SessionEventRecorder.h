#pragma once

#include "Core/Models/Session/SessionEvent.h"
#include "Core/Protocols/SessionClock.h"

#include <memory>
#include <mutex>

/// The events of one recording, in the order in which they were recorded. For any thread.
class SessionEventRecorder {
  public:
    /// What the producer of an event knows; the recorder adds number and time.
    struct Observation {
        QUuid eventID = QUuid::createUuid();
        QString type;
        CaptureChannel source{};
        std::optional<qint64> occurredAtMs;  ///< absent: now
        std::optional<qint64> durationMs;
        std::optional<QString> contextRef;
        std::vector<QString> assetRefs;
        std::vector<QString> riskFindingRefs;
        JSONValue::Object payload;

        SessionEvent event(qint64 seq, qint64 nowMs) &&;
    };

    explicit SessionEventRecorder(std::shared_ptr<SessionClock> clock) : clock_(std::move(clock)) {}

    ///     recorder.record({.type = QStringLiteral("session.started"), .source = CaptureChannel::application});
    SessionEvent record(Observation observation);

    std::vector<SessionEvent> snapshot() const;
    std::optional<SessionEvent> find(const QUuid& eventID) const;

  private:
    const std::shared_ptr<SessionClock> clock_;
    mutable std::mutex mutex_;
    std::vector<SessionEvent> events_;
};

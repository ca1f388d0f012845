#pragma once

#include "Core/Async/Async.h"
#include "Core/Models/Capture/CaptureSessionState.h"
#include "Core/Protocols/CaptureSessionContext.h"

#include <QObject>

/// What went wrong in one recording, in the order in which it happened. Each failure is noted for the result and
/// leaves a gap among the events.
class SessionFailures final : public QObject {
    Q_OBJECT

  public:
    /// `state` tells whether the recording is being started, runs or is being stopped.
    SessionFailures(CaptureSessionContext context, const CaptureSessionState& state);

    /// The recording can't go on without this channel. A start ends with the failure, see throwIfStartFailed().
    void handleCoreFailure(const CaptureFailure& failure);
    /// The recording goes on without this channel.
    void handleOptionalFailure(const CaptureFailure& failure);
    /// A channel had trouble while it was being stopped.
    void recordFinalizationIssue(const CaptureFailure& issue);
    /// Waits for the end of a channel's work and records its failure as such an issue.
    Async<> noteIssue(CaptureChannel channel, Async<> work);

    void add(const QString& reason) { reasons_.push_back(reason); }
    const std::vector<QString>& reasons() const { return reasons_; }

    /// Throws the first core failure that arrived before the recording had begun.
    void throwIfStartFailed() const;

  Q_SIGNALS:
    /// The user should know.
    void reported(const QString& reason);
    /// The running recording must be stopped.
    void coreFailed();

  private:
    void reportOnce(const CaptureFailure& failure);
    void recordGap(const CaptureFailure& failure, const QString& reason) const;

    const CaptureSessionContext context_;
    const CaptureSessionState& state_;
    std::optional<CaptureFailure> startFailure_;
    std::vector<QString> reasons_;
};

#pragma once

#include "Capture/Screen/KeyframeProvider.h"
#include "Capture/Sentinel/ActiveCaptureWindow.h"
#include "Capture/Sentinel/LocalModelLiveContextSentinel.h"
#include "Core/Protocols/CaptureSessionContext.h"

/// The sentinel of a recording: looks closer when something interesting happens.
///
/// Collectors tell it what they observe. For each observation it decides whether to take a picture at once, and whether
/// to take another some seconds later to see what came of it. Each decision becomes an event of the recording, and so
/// does the end of each such window.
///
/// Observations with one coalescing key belong to one moment: a newer one takes the place of one that is still being
/// decided, and joins a window that is open. For the interface thread.
class LiveContextSentinelCoordinator {
  public:
    LiveContextSentinelCoordinator(Clock& clock, KeyframeProvider keyframes,
                                   std::unique_ptr<SentinelInferenceClient> model = nullptr);

    void start(CaptureSessionContext context);
    /// Ends all moments where they are. Pictures that were asked for are still taken.
    Async<> stop();

    /// Returns at once. Nothing happens unless a recording is running.
    void observe(SentinelObservation observation);

  private:
    struct Moment {
        std::optional<ActiveCaptureWindow> window;
        std::optional<SentinelObservation> extension;  // came before the window that it wants to extend
        AsyncScope work;
    };

    Async<> decide(SentinelObservation observation, Moment& moment);
    Async<> collectImmediateEvidence(ActiveCaptureWindow& window);
    void recordDirective(const ActiveCaptureWindow& window) const;
    Async<> complete(const ActiveCaptureWindow& window);

    Async<std::vector<QString>> capture(QString reason);
    void recordGap(const QString& reason, const SentinelObservation& observation, const QUuid& affectedEvent) const;
    qint64 nowMs() const { return context_.clock->offsetMilliseconds(); }

    Clock& clock_;
    const KeyframeProvider keyframes_;
    LocalModelLiveContextSentinel decider_;
    CaptureSessionContext context_;
    bool isRecording_ = false;
    AsyncScope captures_;
    std::map<QString, Moment> moments_;  // by the keys of their observations
};

#pragma once

#include "Capture/Session/SessionEquipment.h"
#include "Capture/Session/SessionFailures.h"
#include "Core/Async/AsyncAdmissionGate.h"
#include "Core/Async/AsyncQueue.h"

/// Turns the gestures with which the user points at things into numbered markers with their evidence, one after
/// another in the order of the gestures.
class FocusMarkers final : public QObject {
    Q_OBJECT

  public:
    FocusMarkers(CaptureSessionContext context, const SessionEquipment& equipment, SessionFailures& failures);
    ~FocusMarkers() override { close(); }

    /// Begins to watch the pointer. Throws when that is impossible.
    void start();
    /// From now on gestures become markers; those before leave no trace.
    void open() { ingress_.open(); }
    /// Takes no more gestures. Markers under way are finished.
    void close();
    /// Fulfilled after close(), when every marker has its evidence.
    Async<> finished();

  Q_SIGNALS:
    /// These lead from the thread that watches the pointer to the interface thread.
    void gestureProgressed(const std::optional<FocusGesture>& gesture);
    void gestureAdmitted(const FocusGesture& gesture);
    void tapFailed(const CaptureFailure& failure);

  private:
    struct Marker {
        FocusGesture gesture;
        FocusCaptureOrigin origin;
        QUuid eventID{};  ///< this and the rest from its turn on
        qint64 offsetMs = 0;
        int number = 0;
    };

    void enqueue(const FocusGesture& gesture);
    Async<> handle(Marker marker);
    void record(const Marker& marker, const FocusCaptureAssets& screen,
                const AccessibilityCaptureOutcome& element) const;
    void recordGaps(const Marker& marker, const FocusCaptureAssets& screen,
                    const AccessibilityCaptureOutcome& element) const;
    std::optional<QString> contextOf(const FocusGesture& gesture) const;
    qint64 startOffsetMs(const FocusGesture& gesture) const;
    FocusCaptureAssets screenEvidence(AsyncResult<FocusCaptureAssets> result, int markerNumber);

    const CaptureSessionContext context_;
    const SessionEquipment& equipment_;
    SessionFailures& failures_;
    AsyncAdmissionGate ingress_;  ///< for gestures on their way to the queue
    int markerNumber_ = 0;
    AsyncQueue<Marker> queue_;
};

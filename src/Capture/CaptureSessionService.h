#pragma once

#include "Capture/Permissions/CapturePermissionService.h"
#include "Capture/Session/SessionStop.h"

/// Records what the user shows: one recording at a time, from start() to its result in lastCompletedSession().
///
/// This is the state that observers see. What happens in a recording lies in Capture/Session: SessionStart and
/// SessionStop, and between them SessionFailures, FocusMarkers and RecordingTime. Lives as long as the process, on the
/// interface thread.
class CaptureSessionService final : public QObject {
    Q_OBJECT

  public:
    /// Every recording gets a folder in `captureRootDirectory`.
    CaptureSessionService(Clock& clock, QString captureRootDirectory, CapturePermissionService& permissionService,
                          EquipmentMaker makeEquipment);

    const QString& captureRootDirectory() const { return captureRootDirectory_; }

    const CaptureSessionState& state() const { return state_; }
    qint64 elapsedMilliseconds() const { return elapsedMilliseconds_; }
    float microphoneLevel() const { return microphoneLevel_; }  ///< from 0 to 1
    /// Why the last start or recording failed, or what is wrong with the running one.
    const std::optional<QString>& lastErrorMessage() const { return lastErrorMessage_; }
    /// The last recording, until a new one is started.
    const std::optional<CaptureSessionResult>& lastCompletedSession() const { return lastCompletedSession_; }
    /// What would be left of the running recording if the process ended now.
    std::optional<CaptureSessionResult> interruptedSession() const;
    /// As of the last look, which may also be another object's.
    const PermissionSnapshot& permissionSnapshot() const { return permissionSnapshot_; }
    void setPermissionSnapshot(const PermissionSnapshot& snapshot);

    /// Returns when everything is being recorded. Otherwise throws, and nothing is left of the attempt. It runs to its
    /// end even when the caller stops waiting.
    Async<> start(QString localeIdentifier);

    /// Ends the recording, or a start that is under way. Never throws; does nothing when there is nothing to stop.
    Async<> stop(CaptureStopReason reason);

  Q_SIGNALS:
    void stateChanged();
    void elapsedMillisecondsChanged();
    void microphoneLevelChanged();
    void permissionSnapshotChanged();

  private:
    Async<> prepare(QString localeIdentifier);
    Async<> startSession(QString localeIdentifier);
    void openSession(const QString& localeIdentifier);
    Async<> finish(SessionStop ending);
    void endSession(const std::optional<QString>& failure);

    template <typename T>
    void change(T& member, const T& value, void (CaptureSessionService::*changed)());
    void setState(const CaptureSessionState& state);
    void setElapsedMilliseconds(qint64 milliseconds);
    void setMicrophoneLevel(float level);

    Clock& clock_;
    const QString captureRootDirectory_;
    CapturePermissionService& permissionService_;
    const EquipmentMaker makeEquipment_;

    CaptureSessionState state_;
    qint64 elapsedMilliseconds_ = 0;
    float microphoneLevel_ = 0;
    std::optional<QString> lastErrorMessage_;
    std::optional<CaptureSessionResult> lastCompletedSession_;
    PermissionSnapshot permissionSnapshot_;

    std::unique_ptr<CaptureSession> session_;
    AsyncScope work_;
};

#pragma once

#include "App/EditsFirst.h"
#include "App/Setup/PermissionSetup.h"

/// Counts down until a recording starts, and gives false when the user stops it. It disappears when nobody waits for it
/// any more.
using RecordingCountdownClient = std::function<Async<bool>()>;

/// Listens to the microphone without keeping anything, as long as somebody waits for it, so that a recording which
/// begins meanwhile has the user's first words.
using MicrophoneWaking = std::function<Async<>()>;

/// Stores what the running recording has so far, in case that the process ends before it.
using RunningCaptureSaving = std::function<Async<>(CaptureSessionResult soFar)>;

/// Throws when no task could be kept where the library lies.
using LibraryTrial = std::function<void()>;

/// Starts and stops recordings, and follows the one that runs until it has ended, for whatever reason. For the
/// interface thread.
class RecordingFlow final : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("AppModel has it.")
    /// Whether an important update waits for the user's word before a recording.
    Q_PROPERTY(bool isShowingStrongUpdateReminder READ isShowingStrongUpdateReminder NOTIFY
                   isShowingStrongUpdateReminderChanged)

  public:
    RecordingFlow(
        Clock& clock, Activity& activity, Notices& notices, EditsFirst& edits, PermissionSetup& permissions,
        CaptureSessionService& captureService, RecordingCountdownClient recordingCountdown,
        MicrophoneWaking keepMicrophoneAwake, RunningCaptureSaving saveRunning,
        std::function<bool()> shouldRemindOfUpdate = [] { return false; }, LibraryTrial tryOutLibrary = [] {});

    /// Ends the recording, or starts one: what every button and the shortcut do.
    Q_INVOKABLE void toggleSession();
    /// Does nothing while the application is busy with another recording.
    void startSession();
    /// The same without the reminder of an update.
    Q_INVOKABLE void startSessionAfterUpdateReminder();
    Q_INVOKABLE void closeUpdateReminder() { showUpdateReminder(false); }
    /// Ends a start as well. Returns when the recording has been handed on.
    Async<> stopSession(CaptureStopReason reason);

    qint64 elapsedMilliseconds() const { return captureService_.elapsedMilliseconds(); }

    bool isShowingStrongUpdateReminder() const { return isShowingStrongUpdateReminder_; }

  Q_SIGNALS:
    /// The receiver takes the recording over, and with it the phase of the activity.
    void completed(const CaptureSessionResult& recording);
    void elapsedMillisecondsChanged();
    void isShowingStrongUpdateReminderChanged();

  private:
    bool canStart() const;
    void showUpdateReminder(bool isShown);
    Async<> prepareSession();
    bool canKeepRecording();
    bool canKeepTasks();
    void tellNotStarted(const QString& reason);
    Async<> followSession();
    Async<> saveRegularly();
    void handOn();
    void setPhase(RecordingPhase phase) { activity_.set(&Activity::State::recording, phase); }

    Clock& clock_;
    Activity& activity_;
    Notices& notices_;
    EditsFirst& edits_;
    PermissionSetup& permissions_;
    CaptureSessionService& captureService_;
    const RecordingCountdownClient recordingCountdown_;
    const MicrophoneWaking keepMicrophoneAwake_;
    const RunningCaptureSaving saveRunning_;
    const std::function<bool()> shouldRemindOfUpdate_;
    const LibraryTrial tryOutLibrary_;
    bool isShowingStrongUpdateReminder_ = false;
    bool wasAskedToStop_ = false;
    AsyncScope start_;
    AsyncScope saves_;
    AsyncScope savingTimes_;
    AsyncScope work_;
};

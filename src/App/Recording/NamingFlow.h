#pragma once

#include "App/Recording/UnfinishedRecordings.h"
#include "Bundle/Trash/RecoveryStore.h"
#include "Core/Async/AsyncScope.h"
#include "Core/Text/WhiteSpace.h"

/// Keeps a finished recording until the user has named the new task, or thrown the recording away. For the interface
/// thread.
class NamingFlow : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("AppModel has it.")
    Q_PROPERTY(QString newTaskNameDraft READ newTaskNameDraft WRITE setNewTaskNameDraft NOTIFY newTaskNameDraftChanged)
    Q_PROPERTY(bool hasName READ hasName NOTIFY newTaskNameDraftChanged)
    Q_PROPERTY(bool isBusy READ isBusy NOTIFY isBusyChanged)
    Q_PROPERTY(QString endReason READ endReason NOTIFY recordingChanged)
    Q_PROPERTY(bool isCalled READ isCalled NOTIFY recordingChanged)
    Q_PROPERTY(Notices* notices READ notices CONSTANT)

  public:
    NamingFlow(Activity& activity, Notices& mainNotices, UnfinishedRecordings& unfinishedRecordings,
               std::shared_ptr<RecoveryStore> recoveryStore, QString captureRootDirectory, Clock& clock);

    /// A recording has ended.
    void handleCompletedCapture(const CaptureSessionResult& capture);
    /// Asks for the name of an unfinished recording again, with what the user had typed.
    Q_INVOKABLE void resumePendingTranscription(const QUuid& id);
    /// Once at the start: finds out which of the unfinished recordings came from the trash. There they are not shown.
    Async<> recognizeRestored();
    /// A recording came back from the trash, where its entry waits until it is a task.
    void nameRestoredCapture(const RestoredRecoveryCapture& restored, const QUuid& recoveryEntryID);

    /// The user wants to be asked for the name now.
    Q_INVOKABLE void call();
    /// Makes a task of the recording, with the name in the draft; does nothing when that is blank.
    Q_INVOKABLE void confirmNewTaskName();
    /// Both put the recording into the trash; the second records again.
    Q_INVOKABLE void abandon();
    Q_INVOKABLE void rerecord();
    /// Stores the recording and the name so far. Throws when that is impossible.
    Async<> keep();
    /// Before the application quits: the recording and the name so far are there at the next start. Throws when they
    /// can't be stored.
    Async<> keepForNextStart();
    /// The application quits without that: the next start finds what was stored while recording.
    void leaveUnsaved() { leave(); }

    const QString& newTaskNameDraft() const { return newTaskNameDraft_; }
    /// What the user types. It is kept a moment later, so that it outlives also a program that is killed.
    void setNewTaskNameDraft(const QString& draft);
    bool hasName() const { return !Text::isBlank(newTaskNameDraft_); }
    /// Why the recording ended by itself, and what it lacks; empty when there is nothing to tell.
    QString endReason() const;
    /// Whether the user expects to be asked for the name now, and has not been surprised at other work.
    bool isCalled() const { return isCalled_; }
    /// One of the three decisions is being carried out.
    bool isBusy() const { return isBusy_; }
    /// Why a recording could not be thrown away.
    Notices* notices() { return &notices_; }

  Q_SIGNALS:
    void newTaskNameDraftChanged();
    void recordingChanged();
    void called();
    void isBusyChanged();
    void discarded();  ///< the trash has a new entry
    void rerecordRequested();

  private:
    std::optional<QUuid> recoveryEntryID(const QUuid& recordingID) const;
    void dropEmpty(const CaptureSessionResult& capture);
    void awaitName(const CaptureSessionResult& capture, const QString& draft, bool isCalled = true);
    void showDraft(const QString& draft);
    Async<> storeResumePoint();
    Async<> keepDraft();
    Async<> confirm();
    Async<> postpone();
    Async<> resolvePendingCapture(bool isRerecording);
    /// Offers to delete the recording for good, when the trash has no room for it.
    void tellNotDiscarded(const std::exception_ptr& error, bool isRerecording);
    Async<> deletePermanently(bool isRerecording);
    Async<> endDiscarding(QUuid recordingID, bool isRerecording);
    void leave();
    void decide(Async<> decision);

    Activity& activity_;
    Notices& mainNotices_;
    UnfinishedRecordings& unfinishedRecordings_;
    const std::shared_ptr<RecoveryStore> recoveryStore_;
    const QString captureRootDirectory_;
    Clock& clock_;

    Notices notices_;
    std::optional<CaptureSessionResult> pendingCapture_;
    std::map<QUuid, QUuid> recoveryEntryIDs_;  ///< the trash entries of restored recordings, by recording
    bool isCalled_ = false;
    QString newTaskNameDraft_;
    bool isBusy_ = false;
    AsyncScope saving_;   // the recording with its name so far; a decision comes after it
    AsyncScope keeping_;  // waits for a pause in typing
    AsyncScope work_;
};

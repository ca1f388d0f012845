#pragma once

#include "App/Organizing/SemanticOrganizer.h"
#include "App/Packaging/PackagingArtifactCleanup.h"
#include "App/Recording/UnfinishedRecordings.h"
#include "Bundle/Trash/RecoveryStore.h"
#include "Capture/Transcription/SessionTranscription.h"
#include "Core/Async/AsyncScope.h"
#include "Platform/ApplicationFolders.h"

/// Makes a task of a finished recording: its narration becomes text, the work bundle is built and organised by the
/// user's language model, if there is one, and the library takes it.
///
/// Every step leaves behind, in the job and in the session folder, what the next attempt needs to go on from there. The
/// recording is removed only when the library has its bundle. For the interface thread.
class CaptureProcessing : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("AppModel has it.")
    /// From 0 to 1.
    Q_PROPERTY(double progress READ progress NOTIFY progressChanged)
    Q_PROPERTY(QString message READ message NOTIFY progressChanged)

  public:
    CaptureProcessing(Clock& clock, const ApplicationFolders& folders, Activity& activity, BackgroundJobs& jobs,
                      WorkbenchSelection& selection, UnfinishedRecordings& unfinishedRecordings,
                      SessionTranscription& transcription, SemanticOrganizer& organizer, TaskLibraryStore& library,
                      std::shared_ptr<RecoveryStore> recoveryStore);

    /// Does the job of a recording and notes its phases. Throws when it fails, CancelledError when the application
    /// quits, KeyringIsClosedError when it can go on later; all materials are safe then.
    Async<> processCaptureResult(BackgroundWorkJob job);
    /// The job pauses and keeps what is transcribed.
    Q_INVOKABLE void pauseTranscription() { transcriptionWork_.endAll(); }

    double progress() const { return progress_; }
    /// What is being done, for the user.
    const QString& message() const { return message_; }

  Q_SIGNALS:
    void progressChanged();
    /// The user has waited for this task, and it is there.
    void completed(const QUuid& taskID);

  private:
    using Cleanup = std::shared_ptr<PackagingArtifactCleanup>;

    Async<> makeTask(BackgroundWorkJob job, Cleanup cleanup);
    /// A recording that ended on a full disk, or was interrupted, has its narration still in pieces, the last one
    /// perhaps cut off. False when the job has been paused because there is no room to mend that.
    Async<bool> sealNarration(BackgroundWorkJob job, CaptureSessionResult capture);
    /// False when the job has been paused.
    Async<bool> transcribe(BackgroundWorkJob job, CaptureSessionResult& capture);
    Async<CaptureSessionResult> withTranscriptSoFar(CaptureSessionResult capture);
    Async<> saveTranscriptSoFar(CaptureSessionResult capture, QString title);
    std::function<void(const FileTranscriptionProgress&)> progressReport();
    Async<VantleBundleResult> workBundle(BackgroundWorkJob job, const CaptureSessionResult& capture, Cleanup cleanup);
    /// Copies a new bundle to `path`, after its job has taken note of it. One that can't be opened again must not take
    /// the place of its recording: then this throws.
    Async<VantleBundleResult> storeBundle(VantleBundleResult bundle, QString path, QUuid jobID);
    /// Only tasks that the user has named are worth a request.
    Async<OrganizedBundle> organize(BackgroundWorkJob job, VantleBundleResult bundle);
    Async<VantleTaskRecord> saveInLibrary(QUuid jobID, const CaptureSessionResult& capture, OrganizedBundle organized);
    Async<> handOver(BackgroundWorkJob job, VantleTaskRecord task, QString temporaryZIP, Cleanup cleanup);
    Async<> removeRecording(BackgroundWorkJob job, QUuid taskID, QString temporaryZIP, QString libraryZIP,
                            Cleanup cleanup);
    void pause(const QUuid& jobID, const QString& reason);
    void refuseWhenTerminating() const;
    void show(ProcessingPhase phase, double progress, const QString& message);

    Clock& clock_;
    const ApplicationFolders& folders_;
    Activity& activity_;
    BackgroundJobs& jobs_;
    WorkbenchSelection& selection_;
    UnfinishedRecordings& unfinishedRecordings_;
    SessionTranscription& transcription_;
    SemanticOrganizer& organizer_;
    TaskLibraryStore& library_;
    const std::shared_ptr<RecoveryStore> recoveryStore_;

    double progress_ = 0;
    QString message_;
    AsyncScope transcriptionWork_;
};

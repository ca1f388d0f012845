#pragma once

#include "App/Jobs/BackgroundJobs.h"
#include "App/Notices.h"
#include "Core/Async/AsyncScope.h"
#include "Core/Time/Clock.h"
#include "Security/KeyringQuestion.h"

/// Does the queued jobs one after the other, the first in the list first, and rests when there is none. What becomes of
/// a job is always noted in it, so that a restart finds it. For the interface thread.
class BackgroundWorker : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("AppModel has it.")

  public:
    /// Does one job to its end and notes the phases on the way. When it throws, or leaves the job in such a phase, the
    /// job counts as failed or interrupted. After a KeyringIsClosedError it waits, and is done again later.
    using Processing = std::function<Async<>(BackgroundWorkJob job)>;

    BackgroundWorker(Clock& clock, Activity& activity, Notices& notices, BackgroundJobs& jobs, KeyringQuestion& keyring,
                     Processing process);

    /// Called whenever a job was queued.
    void startBackgroundWorker();

    /// Takes up a job that has failed, was interrupted or waits in vain. One whose language model did not answer stays
    /// as it is, and a new one begins.
    Q_INVOKABLE void resumeBackgroundJob(const QUuid& id);
    /// The same, without transcribing what is missing.
    Q_INVOKABLE void resumeBackgroundJobKeepingMaterials(const QUuid& id);
    /// After a restart: brings jobs to their end whose task the library has already.
    void resumeInterruptedSaves();
    /// The speech engine for which some jobs wait may be ready, or the keyring open.
    void resumeResourceWaitingJobs();
    /// That engine can't be had now: the jobs go on waiting, and the user can read why and decide otherwise.
    void noteResourceFailure(const QString& reason);

  private:
    bool isResumable(const BackgroundWorkJob& job) const;
    void queue(BackgroundWorkJob job);
    void resumeWaiting(bool (*isWanted)(const BackgroundWorkJob&));
    Async<> work();
    const BackgroundWorkJob* nextJob() const;
    void noteEnd(const QUuid& id, const std::exception_ptr& error);

    Clock& clock_;
    Activity& activity_;
    Notices& notices_;
    BackgroundJobs& jobs_;
    KeyringQuestion& keyring_;
    const Processing process_;
    bool isWorking_ = false;
    AsyncScope work_;
};

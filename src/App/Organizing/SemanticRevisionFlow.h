#pragma once

#include "App/AIDataSharing/AIDataSharingConsentController.h"
#include "App/Jobs/BackgroundWorker.h"
#include "App/Library/WorkbenchSelection.h"
#include "App/Organizing/SemanticOrganizer.h"

/// Has tasks of the library organised by the user's language model, when the user asks for it. What comes out is a new
/// task beside the old one, which alone keeps what the user wrote: the page asks before. For the interface thread.
class SemanticRevisionFlow : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("AppModel has it.")
    // Of the task that the user looks at:
    Q_PROPERTY(bool canOrganize READ canOrganize NOTIFY changed)
    Q_PROPERTY(bool isOrganizing READ isOrganizing NOTIFY changed)
    /// Why the last attempt failed; empty when it did not, or there was none.
    Q_PROPERTY(QString failure READ failure NOTIFY changed)
    /// The newest task that was made from it in this way and that the user has not looked at; null without one.
    Q_PROPERTY(bool hasNewAIResult READ hasNewAIResult NOTIFY changed)
    Q_PROPERTY(QUuid newAIResult READ newAIResult NOTIFY changed)

  public:
    struct Services {
        Clock& clock;
        QString temporaryFolder;
        QString jobFolder;  ///< of the BackgroundWorkStore
        Activity& activity;
        Notices& notices;
        BackgroundJobs& jobs;
        BackgroundWorker& worker;
        WorkbenchSelection& selection;
        TaskLibraryStore& library;
        SemanticOrganizer& organizer;
        AIDataSharingConsentController& consent;
    };
    explicit SemanticRevisionFlow(Services services);

    /// Goes on with an earlier attempt if there is one. The outcome is told by the properties.
    Q_INVOKABLE void organizeTaskWithAI(const QUuid& taskID);

    /// Does the job that this has queued, for the worker. An interrupted one goes on from where it was. Asks again who
    /// may receive the text.
    Async<> processSemanticRevision(BackgroundWorkJob job);

    bool canOrganize() const;
    bool isOrganizing() const;
    QString failure() const;
    bool hasNewAIResult() const { return !newAIResult().isNull(); }
    QUuid newAIResult() const;

  Q_SIGNALS:
    void changed();

  private:
    /// Whether a job tells what is asked about the shown task.
    using JobFilter = std::function<bool(const BackgroundWorkJob& job, const QUuid& taskID)>;

    /// Null without such a job, or without a shown task.
    const BackgroundWorkJob* lastJob(const JobFilter& isWanted) const;
    /// A copy of the task's bundle that no one else changes, the same at every attempt. It has an identity of its own,
    /// which the result keeps.
    Async<VantleBundleRevisionResult> derivedInput(BackgroundWorkJob job, QString title, QString sourceZIP);
    Async<VantleTaskRecord> saveInLibrary(QUuid jobID, QUuid taskID, VantleBundleRevisionResult revision);

    Services services_;
};

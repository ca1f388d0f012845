#pragma once

#include "Bundle/Inspection/VantleBundleMaterializationSession.h"
#include "Bundle/Readiness/VantleSinglePasteArchiveAssessment.h"
#include "Core/Async/AsyncScope.h"
#include "Core/Files/ScratchFolder.h"
#include "UI/Detail/SecretsNotice.h"
#include "UI/Detail/TaskBundleChanges.h"
#include "UI/Detail/TaskBundleReadinessPresentation.h"

#include <QQuickTextDocument>

/// The work bundle that the user looks at, as it is. What the user changes is in `changes`; the bundle stays as it was.
///
/// DetailPane makes one for each task that it shows, and it goes with the task's page. What the sections show is
/// computed elsewhere, from `inspection` and the draft. For the interface thread.
class TaskBundleDetailViewModel final : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("DetailPane makes it.")
    Q_PROPERTY(TaskBundleChanges* changes READ changes CONSTANT)
    Q_PROPERTY(QUuid taskID READ taskID CONSTANT)
    Q_PROPERTY(QString title READ title CONSTANT)
    Q_PROPERTY(QString date READ date CONSTANT)
    Q_PROPERTY(LoadState loadState READ loadState NOTIFY changed)
    Q_PROPERTY(QString loadErrorMessage READ loadErrorMessage NOTIFY changed)
    /// Why the bundle can only be looked at; empty when it can be changed
    Q_PROPERTY(QString readOnlyReason READ readOnlyReason NOTIFY inspectionChanged)
    /// Why it can't be handed over, when there is nothing that the user could add or change for that; else empty
    Q_PROPERTY(QString unavailableReason READ unavailableReason NOTIFY inspectionChanged)
    Q_PROPERTY(bool canEditTask READ canEditTask NOTIFY inspectionChanged)
    Q_PROPERTY(bool canEditWorkflow READ canEditWorkflow NOTIFY inspectionChanged)
    /// The recording is there, but nobody has made a text of it
    Q_PROPERTY(bool isTaskUnorganized READ isTaskUnorganized NOTIFY inspectionChanged)
    Q_PROPERTY(bool isWorkflowUnorganized READ isWorkflowUnorganized NOTIFY inspectionChanged)
    Q_PROPERTY(bool hasSavedBaseline READ hasSavedBaseline NOTIFY inspectionChanged)
    /// The user has written the task or its steps
    Q_PROPERTY(bool hasUserTexts READ hasUserTexts NOTIFY inspectionChanged)
    /// Much of it may have been misheard
    Q_PROPERTY(bool isNarrationUncertain READ isNarrationUncertain NOTIFY inspectionChanged)
    /// All that was said, a line for each sentence or so
    Q_PROPERTY(QString originalNarration READ originalNarration NOTIFY inspectionChanged)
    Q_PROPERTY(QString observedActions READ observedActions NOTIFY inspectionChanged)
    Q_PROPERTY(bool isReadyForManualDelivery READ isReadyForManualDelivery NOTIFY inspectionChanged)
    Q_PROPERTY(bool requiresNoNarrationConfirmation READ requiresNoNarrationConfirmation NOTIFY inspectionChanged)
    Q_PROPERTY(bool hasTranscriptionFailure READ hasTranscriptionFailure NOTIFY inspectionChanged)
    /// That is why there is no text of the narration
    Q_PROPERTY(bool lacksSpeechModel READ lacksSpeechModel NOTIFY inspectionChanged)
    /// No speech model could help
    Q_PROPERTY(bool isNarrationLost READ isNarrationLost NOTIFY inspectionChanged)
    /// The user's screen was locked during the recording
    Q_PROPERTY(bool wasSessionLocked READ wasSessionLocked NOTIFY inspectionChanged)
    /// Clicks have no names because a browser was open before accessibility was turned on
    Q_PROPERTY(bool wasBrowserSilent READ wasBrowserSilent NOTIFY inspectionChanged)
    Q_PROPERTY(bool hadAccessibilityEnded READ hadAccessibilityEnded NOTIFY inspectionChanged)
    Q_PROPERTY(SecretsNotice secretsNotice READ secretsNotice NOTIFY inspectionChanged)
    /// False while the page is out of sight, behind the settings or in a closed window: then nothing plays or records
    Q_PROPERTY(bool isMediaActive MEMBER isMediaActive_ NOTIFY isMediaActiveChanged)

  public:
    enum class LoadState { Idle, Loading, Loaded, Failed };
    Q_ENUM(LoadState)

    /// Whether the library has written an archive itself, by its hash.
    using IsWrittenHere = std::function<bool(const QString& archiveSHA256)>;

    /// Begins to read the archive at once.
    TaskBundleDetailViewModel(Clock& clock, UnsavedChanges& unsaved, VantleTaskRecord task, QString archivePath,
                              IsWrittenHere isWrittenHere, QString temporaryFolder,
                              TaskBundleChanges::SaveRevision saveRevision, NoteTexts::Transcribe transcribe);

    TaskBundleChanges* changes() { return &changes_; }
    const VantleTaskRecord& task() const { return task_; }
    const QUuid& taskID() const { return task_.id; }
    const QString& title() const { return task_.title; }
    QString date() const;
    LoadState loadState() const { return loadState_; }
    const QString& loadErrorMessage() const { return loadErrorMessage_; }
    /// Reads the archive again. Nothing happens while a revision is made.
    Q_INVOKABLE void reload();
    /// What is written in the field from now on can be taken back without what was written before.
    Q_INVOKABLE static void beginUndoStep(QQuickTextDocument* field);
    /// Nobody needs it any more. What is being saved is saved all the same.
    void endWork();

    /// Null until the bundle is read.
    const std::shared_ptr<const VantleBundleInspection>& inspection() const { return inspection_; }
    /// Gets screenshots and sound out of the bundle; null until it is read. Work in the background shares it.
    const std::shared_ptr<const VantleBundleMaterializationSession>& session() const { return session_; }
    bool isReadyForManualDelivery() const;
    /// Only the spoken explanation is missing.
    bool requiresNoNarrationConfirmation() const;
    /// There may well be speech, but it could not be understood.
    bool hasTranscriptionFailure() const;
    bool lacksSpeechModel() const;
    bool isNarrationLost() const;
    Q_INVOKABLE TaskBundleReadinessPresentation readiness(const VantleClipboardDeliveryState& delivery) const;
    QString readOnlyReason() const;
    QString unavailableReason() const;
    bool canEditTask() const { return changes_.capability(VantleBundleCapability::editUserTask); }
    bool canEditWorkflow() const { return changes_.capability(VantleBundleCapability::editWorkflow); }
    bool isTaskUnorganized() const { return hasTaskDocument() && changes_.isTaskUnwritten(); }
    bool isWorkflowUnorganized() const { return hasTaskDocument() && changes_.isWorkflowUnwritten(); }
    /// A language model has organised the task.
    bool hasSavedBaseline() const { return hasTaskDocument() && inspection_->taskDocument->semanticBaseline; }
    bool hasUserTexts() const;
    bool isMediaActive() const { return isMediaActive_; }
    bool isNarrationUncertain() const;
    bool wasSessionLocked() const;
    bool wasBrowserSilent() const;
    bool hadAccessibilityEnded() const;
    QString originalNarration() const;
    QString observedActions() const;
    SecretsNotice secretsNotice() const { return inspection_ ? SecretsNotice::of(*inspection_) : SecretsNotice(); }
    /// For all that is extracted on this page; each use has a folder of its own in it. It is made when it is first
    /// asked for, which can throw a FileError, and goes with the last one who holds it.
    std::shared_ptr<const ScratchFolder> cache();

  Q_SIGNALS:
    /// Another bundle is there, or none any more: what was extracted from the last one is gone.
    void inspectionChanged();
    void isMediaActiveChanged();
    /// Everything else.
    void changed();

  private:
    Async<> load();
    void show(std::shared_ptr<const VantleBundleMaterializationSession> session,
              AsyncResult<std::optional<UnsavedWork>> earlier);
    bool hasGap(const QString& reason) const;
    bool hasTaskDocument() const { return inspection_ && inspection_->taskDocument; }

    UnsavedChanges& unsaved_;
    const VantleTaskRecord task_;
    const QString archivePath_;
    const IsWrittenHere isWrittenHere_;
    const QString temporaryFolder_;
    TaskBundleChanges changes_;

    LoadState loadState_{};
    QString loadErrorMessage_;
    std::shared_ptr<const VantleBundleMaterializationSession> session_;
    std::shared_ptr<const VantleBundleInspection> inspection_;  ///< a part of the session
    std::optional<VantleSinglePasteArchiveAssessment> assessment_;
    std::shared_ptr<const ScratchFolder> cache_;
    bool isMediaActive_ = true;
    AsyncScope work_;
};

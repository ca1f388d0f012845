#pragma once

#include "Bundle/Editing/VantleBundleDraft.h"
#include "Bundle/Inspection/VantleBundleMaterializationSession.h"
#include "Bundle/Readiness/VantleSinglePasteArchiveAssessment.h"
#include "Core/Async/AsyncScope.h"
#include "Core/Files/ScratchFolder.h"
#include "Core/Models/Library/VantleTaskRecord.h"
#include "Core/Time/Clock.h"
#include "UI/Detail/TaskBundleMetrics.h"
#include "UI/Detail/TaskBundleReadinessPresentation.h"

#include <QQmlEngine>

/// The work bundle that the user looks at and changes: what is in it, the draft of the next revision, and how saving
/// stands. It never changes the bundle.
///
/// DetailPane makes one for each task that it shows, and it goes with the task's page. What the sections show is
/// computed elsewhere, from `inspection` and `draft`. For the interface thread.
class TaskBundleDetailViewModel final : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("DetailPane makes it.")
    Q_PROPERTY(QUuid taskID READ taskID CONSTANT)
    Q_PROPERTY(QString title READ title CONSTANT)
    Q_PROPERTY(QString date READ date CONSTANT)
    Q_PROPERTY(LoadState loadState READ loadState NOTIFY changed)
    Q_PROPERTY(QString loadErrorMessage MEMBER loadErrorMessage_ NOTIFY changed)
    /// Why something about screenshots or sound has not worked; the sections write it, too
    Q_PROPERTY(QString mediaErrorMessage READ mediaErrorMessage WRITE setMediaErrorMessage NOTIFY changed)
    Q_PROPERTY(QString saveErrorMessage MEMBER saveErrorMessage_ NOTIFY changed)
    Q_PROPERTY(QString validationMessage READ validationMessage NOTIFY changed)
    Q_PROPERTY(bool isSaving READ isSaving NOTIFY changed)
    /// Written by the page: a language model organises this task, and nothing is changed until it has ended
    Q_PROPERTY(bool isGeneratingSemanticDraft MEMBER isGeneratingSemanticDraft_ NOTIFY changed)
    /// Written by the page: the newest task that the model has made of this one; null without one
    Q_PROPERTY(QUuid newAIResult MEMBER newAIResult_ NOTIFY changed)
    Q_PROPERTY(bool hasNewAIResult READ hasNewAIResult NOTIFY changed)
    Q_PROPERTY(bool hasUnsavedChanges READ hasUnsavedChanges NOTIFY changed)
    Q_PROPERTY(bool canSave READ canSave NOTIFY changed)
    Q_PROPERTY(bool canUpgradeForSinglePaste READ canUpgradeForSinglePaste NOTIFY changed)
    Q_PROPERTY(bool canGenerateSemanticDraft READ canGenerateSemanticDraft NOTIFY changed)
    /// Whether a change would be taken now
    Q_PROPERTY(bool canChangeDraft READ canChangeDraft NOTIFY changed)
    Q_PROPERTY(QString taskInstructionText READ taskInstructionText WRITE updateTaskInstruction NOTIFY textsChanged)
    Q_PROPERTY(QString workflowText READ workflowText WRITE updateWorkflow NOTIFY textsChanged)
    /// What the bundle holds, with the changes that are not saved yet
    Q_PROPERTY(QVariantList metrics READ metrics NOTIFY draftChanged)
    /// Why the bundle can only be looked at; empty when it can be changed
    Q_PROPERTY(QString readOnlyReason READ readOnlyReason NOTIFY inspectionChanged)
    Q_PROPERTY(bool canAddSupplements READ canAddSupplements NOTIFY inspectionChanged)
    Q_PROPERTY(bool canRemoveScreenshots READ canRemoveScreenshots NOTIFY inspectionChanged)
    Q_PROPERTY(bool canEditTask READ canEditTask NOTIFY inspectionChanged)
    Q_PROPERTY(bool canEditWorkflow READ canEditWorkflow NOTIFY inspectionChanged)
    /// The recording is there, but nobody has made a text of it
    Q_PROPERTY(bool isTaskUnorganized READ isTaskUnorganized NOTIFY inspectionChanged)
    Q_PROPERTY(bool isWorkflowUnorganized READ isWorkflowUnorganized NOTIFY inspectionChanged)
    Q_PROPERTY(bool hasSavedBaseline READ hasSavedBaseline NOTIFY inspectionChanged)
    Q_PROPERTY(QString originalNarration READ originalNarration NOTIFY inspectionChanged)
    Q_PROPERTY(QString observedActions READ observedActions NOTIFY inspectionChanged)
    Q_PROPERTY(bool isReadyForManualDelivery READ isReadyForManualDelivery NOTIFY inspectionChanged)
    Q_PROPERTY(bool requiresNoNarrationConfirmation READ requiresNoNarrationConfirmation NOTIFY inspectionChanged)
    Q_PROPERTY(bool hasTranscriptionFailure READ hasTranscriptionFailure NOTIFY inspectionChanged)
    /// False while the settings lie over the page: then nothing plays or records
    Q_PROPERTY(bool isMediaActive MEMBER isMediaActive_ NOTIFY isMediaActiveChanged)
    /// Something is made of the bundle, or for it, that must end first
    Q_PROPERTY(bool isBusy READ isBusy NOTIFY changed)
    /// Written by the sections that do it; nothing is handed over or organised meanwhile
    Q_PROPERTY(bool isRecordingNarration MEMBER isRecordingNarration_ NOTIFY changed)
    Q_PROPERTY(bool isCapturingScreenshot MEMBER isCapturingScreenshot_ NOTIFY changed)

  public:
    enum class LoadState { Idle, Loading, Loaded, Failed };
    Q_ENUM(LoadState)

    /// Makes a new task of the draft, also when the page closes meanwhile. It holds the files that the draft adds. Then
    /// it shows `nextTaskID`, or the new task when that is null.
    using SaveRevision =
        std::function<Async<>(VantleBundleDraft draft, std::shared_ptr<const ScratchFolder> files, QUuid nextTaskID)>;

    /// Begins to read the archive at once.
    TaskBundleDetailViewModel(const Clock& clock, VantleTaskRecord task, QString archivePath, QString temporaryFolder,
                              SaveRevision saveRevision);

    const VantleTaskRecord& task() const { return task_; }
    const QUuid& taskID() const { return task_.id; }
    const QString& title() const { return task_.title; }
    QString date() const;
    LoadState loadState() const { return loadState_; }
    /// Reads the archive again. Nothing happens while a revision is made.
    Q_INVOKABLE void reload();

    /// Null until the bundle is read.
    const std::shared_ptr<const VantleBundleInspection>& inspection() const { return inspection_; }
    /// Gets screenshots and sound out of the bundle; null until it is read. Work in the background shares it.
    const std::shared_ptr<const VantleBundleMaterializationSession>& session() const { return session_; }
    /// Whether the bundle may be handed to an agent; nothing until it is read.
    const std::optional<VantleSinglePasteArchiveAssessment>& assessment() const { return assessment_; }
    bool needsUpgrade() const;
    bool isReadyForManualDelivery() const;
    /// Only the spoken explanation is missing.
    bool requiresNoNarrationConfirmation() const;
    /// There may well be speech, but it could not be understood.
    bool hasTranscriptionFailure() const;
    Q_INVOKABLE TaskBundleReadinessPresentation readiness(const VantleClipboardDeliveryState& delivery) const;
    QVariantList metrics() const;
    QString readOnlyReason() const;
    bool isTaskUnorganized() const { return hasTaskDocument() && taskInstruction_.original.isEmpty(); }
    bool isWorkflowUnorganized() const { return hasTaskDocument() && workflow_.original.isEmpty(); }
    bool hasTaskDocument() const { return inspection_ && inspection_->taskDocument; }
    /// A language model has organised the task.
    bool hasSavedBaseline() const { return hasTaskDocument() && inspection_->taskDocument->semanticBaseline; }
    QString originalNarration() const;
    QString observedActions() const;
    /// For all that is extracted, captured or recorded on this page; each use has a folder of its own in it. It is made
    /// when it is first asked for, which can throw a FileError, and goes with the last one who holds it.
    std::shared_ptr<const ScratchFolder> cache();

    /// What the next revision will be. Null when this bundle can't be edited.
    const VantleBundleDraft* draft() const { return draft_ ? &*draft_ : nullptr; }
    bool capability(VantleBundleCapability capability) const;
    bool canAddSupplements() const { return capability(VantleBundleCapability::addSupplement); }
    bool canRemoveScreenshots() const { return capability(VantleBundleCapability::removeScreenshot); }
    bool canEditTask() const { return capability(VantleBundleCapability::editUserTask); }
    bool canEditWorkflow() const { return capability(VantleBundleCapability::editWorkflow); }
    bool canChangeDraft() const { return draft_ && !isSaving_ && !isGeneratingSemanticDraft_; }
    /// The one way to change the draft: `changeDraft([&](VantleBundleDraft& draft) { draft.removeSupplement(id); })`.
    /// What the function throws goes on to the caller, and then nothing has changed. False when no change is taken now.
    bool changeDraft(const std::function<void(VantleBundleDraft&)>& change);
    /// Looks at the files, adds those that can be used, and tells about the others in `mediaErrorMessage`.
    void importSupplements(const QStringList& paths, VantleBundleSupplementKind kind);

    const QString& taskInstructionText() const { return taskInstruction_.text; }
    const QString& workflowText() const { return workflow_.text; }
    void updateTaskInstruction(const QString& text) { updateText(taskInstruction_, text); }
    void updateWorkflow(const QString& text) { updateText(workflow_, text); }

    /// Changes that are in no revision yet.
    bool hasUnsavedChanges() const;
    /// Why the texts can't be saved.
    QString validationMessage() const;
    bool canSave() const;
    Q_INVOKABLE void save(const QUuid& nextTaskID = {});
    Q_INVOKABLE void discardChanges();
    /// An earlier bundle becomes one that can be handed over, without another change.
    bool canUpgradeForSinglePaste() const;
    Q_INVOKABLE void upgrade();
    bool canGenerateSemanticDraft() const;

    const QString& mediaErrorMessage() const { return mediaErrorMessage_; }
    void setMediaErrorMessage(const QString& message);
    bool isSaving() const { return isSaving_; }
    bool hasNewAIResult() const { return !newAIResult_.isNull(); }
    bool isBusy() const {
        return isSaving_ || isGeneratingSemanticDraft_ || isRecordingNarration_ || isCapturingScreenshot_;
    }
    /// Leaving the page now would lose something of the user's.
    bool isEditing() const { return hasUnsavedChanges() || isRecordingNarration_ || isCapturingScreenshot_; }

  Q_SIGNALS:
    /// Another bundle is there, or none any more: what was extracted from the last one is gone.
    void inspectionChanged();
    /// The screenshots or supplements of the draft; also after each of the other changes of it.
    void draftChanged();
    /// The user has taken all changes back.
    void discarded();
    void textsChanged();
    void isMediaActiveChanged();
    /// Everything else.
    void changed();

  private:
    struct EditedText {
        QString text;
        QString original;
        bool isChanged() const { return text != original; }
    };

    Async<> load();
    void show(std::shared_ptr<const VantleBundleMaterializationSession> session);
    void updateText(EditedText& edited, const QString& text);
    void noteChange();
    Async<> importUsable(QStringList paths, VantleBundleSupplementKind kind);
    /// The draft with the texts in it. Throws a VantleBundleDraftError.
    VantleBundleDraft draftWithTexts() const;
    void beginSaving(const QUuid& nextTaskID = {});
    Async<> commitRevision(VantleBundleDraft draft, QUuid nextTaskID);

    const Clock& clock_;
    const VantleTaskRecord task_;
    const QString archivePath_;
    const QString temporaryFolder_;
    const SaveRevision saveRevision_;

    LoadState loadState_{};
    QString loadErrorMessage_;
    std::shared_ptr<const VantleBundleMaterializationSession> session_;
    std::shared_ptr<const VantleBundleInspection> inspection_;  ///< a part of the session
    std::optional<VantleSinglePasteArchiveAssessment> assessment_;
    std::shared_ptr<const ScratchFolder> cache_;

    std::optional<VantleBundleDraft> draft_;
    EditedText taskInstruction_;
    EditedText workflow_;
    bool submittedCurrentDraft_ = false;  ///< the changes are in a revision

    QString mediaErrorMessage_;
    QString saveErrorMessage_;
    bool isSaving_ = false;
    bool isGeneratingSemanticDraft_ = false;
    QUuid newAIResult_;
    bool isMediaActive_ = true;
    bool isRecordingNarration_ = false;
    bool isCapturingScreenshot_ = false;
    AsyncScope work_;
};

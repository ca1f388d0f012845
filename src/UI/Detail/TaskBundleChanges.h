#pragma once

#include "App/Library/WorkbenchSelection.h"
#include "Core/Models/Library/VantleTaskRecord.h"
#include "UI/Detail/EarlierChanges.h"
#include "UI/Detail/EditedBundle.h"
#include "UI/Detail/IncomingFiles.h"
#include "UI/Detail/NoteTexts.h"
#include "UI/Detail/TaskPageObstacles.h"

#include <QQmlEngine>

/// What the user changes on the page of a task: the next revision of its work bundle, how far it is, and what may be
/// done with it now.
///
/// All changes are kept on the disk a moment later, until they are saved or discarded. When the page is opened again,
/// they are offered; the user takes them up or discards them before anything else is changed. For the interface thread.
class TaskBundleChanges final : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("TaskBundleDetailViewModel has them.")
    Q_PROPERTY(TaskPageObstacles obstacles READ obstacles NOTIFY changed)
    Q_PROPERTY(QString taskInstructionText READ taskInstructionText WRITE updateTaskInstruction NOTIFY textsChanged)
    Q_PROPERTY(QString workflowText READ workflowText WRITE updateWorkflow NOTIFY textsChanged)
    /// What the bundle holds, with the changes that are not saved yet
    Q_PROPERTY(QVariantList metrics READ metrics NOTIFY draftChanged)
    Q_PROPERTY(bool hasUnsavedChanges READ hasUnsavedChanges NOTIFY changed)
    /// More than a word would go with them: the user is asked before they are discarded
    Q_PROPERTY(bool hasMuchToLose READ hasMuchToLose NOTIFY changed)
    Q_PROPERTY(bool isSaving READ isSaving NOTIFY changed)
    Q_PROPERTY(bool isOrganizing READ isOrganizing NOTIFY changed)
    /// Why no language model can organise this recording; empty when one can
    Q_PROPERTY(QString missingWords READ missingWords NOTIFY changed)
    Q_PROPERTY(bool isCapturingScreenshot READ isCapturingScreenshot NOTIFY changed)
    /// Something is made of the bundle, or for it, that must end first
    Q_PROPERTY(bool isBusy READ isBusy NOTIFY changed)
    /// What is kept from an earlier visit; empty when there is nothing
    Q_PROPERTY(QString earlierChanges READ earlierChanges NOTIFY changed)
    Q_PROPERTY(bool canTakeUpEarlierChanges READ canTakeUpEarlierChanges NOTIFY changed)
    /// Messages for the user, each empty when there is none
    Q_PROPERTY(QString checkMessage READ checkMessage NOTIFY changed)
    /// Why something about screenshots or sound has not worked; the sections write it, too
    Q_PROPERTY(QString mediaErrorMessage READ mediaErrorMessage WRITE setMediaErrorMessage NOTIFY changed)
    Q_PROPERTY(QString saveErrorMessage READ saveErrorMessage NOTIFY changed)
    /// The last save has failed because another program has changed the file: it must be read again
    Q_PROPERTY(bool isFileChanged MEMBER isFileChanged_ NOTIFY changed)
    /// Why the changes are not on the disk
    Q_PROPERTY(QString keepErrorMessage MEMBER keepErrorMessage_ NOTIFY changed)
    /// Of a version that has just been made, until something else is to be said
    Q_PROPERTY(QString savedTitle MEMBER savedTitle_ NOTIFY changed)

  public:
    /// What the user wants after a save, such as going elsewhere; may be empty.
    using Then = std::function<void()>;
    /// Makes a new task of the draft, also when the page closes meanwhile, and does what follows.
    using SaveRevision = std::function<Async<>(VantleBundleDraft draft, Then then)>;

    TaskBundleChanges(Clock& clock, UnsavedChanges& unsaved, VantleTaskRecord task, SaveRevision saveRevision,
                      NoteTexts::Transcribe transcribe);

    /// The bundle is read. `earlier` is what was kept of an earlier visit, or the failure to read it.
    void begin(std::shared_ptr<const VantleBundleInspection> bundle, AsyncResult<std::optional<UnsavedWork>> earlier);
    /// The bundle will be read again.
    void end();
    void endWork();

    /// The user has gone on writing on the page of the `last` version until this one was read: that is taken over, and
    /// so is the wish to leave it. From a page of the same version, all changes are.
    void goOnFrom(const TaskBundleChanges& last);
    /// This page stays: what was to take its place can't be read.
    void stay(const QString& reason);
    /// What was written since the last version was saved, or since the bundle was read.
    UnsavedWork writtenSince() const;

    /// For those who know something of the page: changes.set(&TaskPageState::isRecording, true);
    template <typename T>
    void set(T TaskPageState::* member, std::type_identity_t<T> value) {
        if (state_.*member == value) return;
        state_.*member = std::move(value);
        Q_EMIT changed();
    }
    TaskPageState state() const;
    TaskPageObstacles obstacles() const { return TaskPageObstacles::of(state()); }

    /// What the next revision will be. Null when this bundle can't be edited, and until it is read.
    const VantleBundleDraft* draft() const { return edited_.draft ? &*edited_.draft : nullptr; }
    bool capability(VantleBundleCapability capability) const;
    /// The one way to change the draft: `changeDraft([&](VantleBundleDraft& draft) { draft.removeSupplement(id); })`.
    /// What the function throws goes on to the caller, and then nothing has changed. False when no change is taken now.
    bool changeDraft(const std::function<void(VantleBundleDraft&)>& change);
    /// The user knows better what is said in a recording that was added, now or earlier.
    Q_INVOKABLE void correctWords(const QString& recordingID, const QString& words);
    /// Looks at the files, adds copies of those that can be used, and tells about the others.
    void importSupplements(const QStringList& paths, VantleBundleSupplementKind kind);

    /// A spoken note is recorded from now on. Returns where, below `fileFolder`.
    QString beginTake();
    /// Other programs play sound meanwhile. That is kept at once, so that it is also known after a crash.
    void doubtTake();
    /// It goes into the draft, whatever else goes on; without a file, nothing does.
    void endTake(const QString& path, std::optional<qint64> durationMs = {}, bool isUnfinished = false);

    const QString& taskInstructionText() const { return edited_.taskInstruction.text; }
    const QString& workflowText() const { return edited_.workflow.text; }
    void updateTaskInstruction(const QString& text) { updateText(edited_.taskInstruction, text); }
    void updateWorkflow(const QString& text) { updateText(edited_.workflow, text); }
    bool isTaskUnwritten() const { return edited_.taskInstruction.original.isEmpty(); }
    bool isWorkflowUnwritten() const { return edited_.workflow.original.isEmpty(); }
    QVariantList metrics() const;

    /// Changes that are in no revision yet. What is still being recorded or looked at counts.
    bool hasUnsavedChanges() const;
    bool hasMuchToLose() const;
    /// Leaving the page now would lose something of the user's, or surprise them.
    bool isEditing() const { return hasUnsavedChanges() && !isPutAside_; }
    bool isBusy() const;

    /// A spoken note ends, and files that are being looked at are waited for: both belong to the revision. So does the
    /// text of spoken notes, if it comes soon.
    Q_INVOKABLE void save() { save({}); }
    void save(Then then);
    /// Shows another task in place of the new one.
    Q_INVOKABLE void saveAndShow(WorkbenchSelection* selection, const QUuid& taskID);
    Q_INVOKABLE void discardChanges();
    /// Leaves the changes on the disk, to be taken up another time, and goes on with `then`, which leaves the page.
    /// What the user has saved already is saved without waiting any longer.
    void putAside(Then then);
    /// An earlier bundle becomes one that can be handed over, without another change.
    Q_INVOKABLE void upgrade();

    /// Both wait while the task gets a new name, since what is kept goes along to its next version.
    Q_INVOKABLE void takeUpEarlierChanges();
    Q_INVOKABLE void discardEarlierChanges();
    const QString& earlierChanges() const { return earlier_.description; }
    bool canTakeUpEarlierChanges() const { return earlier_.work && edited_.draft; }

    bool isSaving() const { return state_.isSaving || state_.isBeingReplaced; }
    /// And nothing is awaited for that any more but the disk.
    bool isSavedSoon() const { return isSaving() && !(isRevisionDue_ && noteTexts_.isBusy()); }
    const QString& missingWords() const { return state_.missingWords; }
    bool isOrganizing() const { return state_.isOrganizing; }
    bool isCapturingScreenshot() const { return state_.isCapturingScreenshot; }
    QString checkMessage() const;
    const QString& mediaErrorMessage() const { return mediaErrorMessage_; }
    void setMediaErrorMessage(const QString& message);
    const QString& saveErrorMessage() const { return saveErrorMessage_; }
    /// This task has just been made; the user should hear of it.
    void announceRevision(const QString& title);

  Q_SIGNALS:
    /// The screenshots or supplements of the draft; also after each of the other changes of it.
    void draftChanged();
    void textsChanged();
    /// Spoken notes end now and go into the draft.
    void takesEnding();
    /// The user has taken all changes back; what is being recorded goes, too.
    void discarded();
    /// The user wants to go on with the file as it is now.
    void reopening();
    /// Everything else.
    void changed();

  private:
    void updateText(EditedText& edited, const QString& text);
    void noteChange();
    void keep();
    void add(const std::vector<UnsavedFile>& files);
    void beginSaving(Then then, bool isUpgrade);
    Async<> saveWhenComplete(Then then, bool isUpgrade);
    Async<> makeRevision(Then then);
    Async<> leave();
    /// A recording goes first, and nothing can be saved while it becomes a task.
    bool areTextsLate() const { return state_.isRecording || state_.isPackaging; }
    void addText(const QString& supplementID, const SpokenText& text);
    void noteWritten(const QUuid& taskID, const std::exception_ptr& failure);

    const Clock& clock_;
    UnsavedChanges& unsaved_;
    const VantleTaskRecord task_;
    const SaveRevision saveRevision_;

    TaskPageState state_;  ///< as far as others say it
    EditedBundle edited_;
    bool isSubmitted_ = false;  ///< the changes are in a revision
    /// The texts of the last version
    struct {
        QString taskInstruction;
        QString workflow;
    } submitted_;
    bool hasWritten_ = false;  ///< the user, on this page; also when it is taken back
    Then leaving_;             ///< what the user wants as soon as the page may be left
    bool isPutAside_ = false;
    bool isRevisionDue_ = false;  ///< the user has saved, and nobody writes it yet
    EarlierChanges earlier_;

    QString mediaErrorMessage_;
    QString saveErrorMessage_;
    bool isFileChanged_ = false;
    QString keepErrorMessage_;
    QString savedTitle_;
    IncomingFiles incoming_;
    NoteTexts noteTexts_;
    AsyncScope work_;
};

#include "UI/Detail/TaskBundleChanges.h"

#include "Core/Async/NextSignal.h"
#include "Core/ErrorReport.h"
#include "Core/Files/FileError.h"
#include "Core/Text/AppText.h"
#include "Style/ScreenReader.h"
#include "UI/Detail/TaskBundleDetailPresentation.h"
#include "UI/Detail/TaskBundleMetrics.h"

#include <algorithm>

using namespace TaskBundleDetailPresentation;

TaskBundleChanges::TaskBundleChanges(Clock& clock, UnsavedChanges& unsaved, VantleTaskRecord task,
                                     SaveRevision saveRevision, NoteTexts::Transcribe transcribe)
    : clock_(clock),
      unsaved_(unsaved),
      task_(std::move(task)),
      saveRevision_(std::move(saveRevision)),
      incoming_(clock, unsaved.folder(task_.id),
                [this](const ImportedFiles& files) {
                    mediaErrorMessage_ = files.complaint();
                    add(files.usable);
                    if (const auto count = files.usable.size(); count > 0 && edited_.draft) {
                        ScreenReader::say(AppText::bilingual(
                            u"已加入 %1 个文件，保存后生效。",
                            count == 1 ? u"%1 file added. Save to keep it." : u"%1 files added. Save to keep them.",
                            {count}));
                    }
                }),
      noteTexts_(clock, std::move(transcribe), std::bind_front(&TaskBundleChanges::addText, this)) {
    connect(&unsaved_, &UnsavedChanges::written, this, &TaskBundleChanges::noteWritten);
    connect(this, &TaskBundleChanges::changed, this, [this] {
        if (isRevisionDue_ && areTextsLate()) noteTexts_.endWork();
    });
}

void TaskBundleChanges::begin(std::shared_ptr<const VantleBundleInspection> bundle,
                              AsyncResult<std::optional<UnsavedWork>> earlier) {
    state_.readOnlyReason = readOnlyReason(*bundle, task_.id);
    state_.missingWords = TaskBundleDetailPresentation::missingWords(*bundle);
    edited_ = EditedBundle(std::move(bundle), state_.readOnlyReason.isEmpty());
    isSubmitted_ = false;
    submitted_ = {edited_.taskInstruction.original, edited_.workflow.original};
    earlier_ = EarlierChanges(std::move(earlier), task_.title);
    Q_EMIT draftChanged();
    Q_EMIT textsChanged();
    Q_EMIT changed();
}

void TaskBundleChanges::end() {
    incoming_.endWork();
    noteTexts_.endWork();
    edited_.source.reset();
    edited_.draft.reset();
    earlier_ = {};
    Q_EMIT draftChanged();
    Q_EMIT changed();
}

void TaskBundleChanges::endWork() {
    incoming_.endWork();
    noteTexts_.endWork();
    work_.endAll();
}

UnsavedWork TaskBundleChanges::writtenSince() const {
    UnsavedWork work{.changedAt = clock_.now()};
    if (edited_.taskInstruction.text != submitted_.taskInstruction) work.taskInstruction = edited_.taskInstruction.text;
    if (edited_.workflow.text != submitted_.workflow) work.workflow = edited_.workflow.text;
    return work;
}

void TaskBundleChanges::goOnFrom(const TaskBundleChanges& last) {
    if (savedTitle_.isEmpty()) savedTitle_ = last.savedTitle_;
    if (last.leaving_) putAside(last.leaving_);
    const UnsavedWork written = last.writtenSince();
    if (last.task_.id == task_.id) {
        takeUpEarlierChanges();
        if (written.taskInstruction) updateTaskInstruction(*written.taskInstruction);
        if (written.workflow) updateWorkflow(*written.workflow);
        return;
    }
    if (!last.hasWritten_ && !last.edited_.isChanged()) return;
    unsaved_.forget(last.task_.id);
    if (!earlier_.description.isEmpty())
        discardEarlierChanges();  // written there, too, until the task had its new name
    if (!written.isEmpty()) unsaved_.keep(task_.id, written);
    if (edited_.draft) edited_.takeUp(written);  // else it is offered when the bundle can be read
    Q_EMIT textsChanged();
    Q_EMIT changed();
}

void TaskBundleChanges::stay(const QString& reason) {
    saveErrorMessage_ = reason;
    set(&TaskPageState::isBeingReplaced, false);
}

TaskPageState TaskBundleChanges::state() const {
    TaskPageState state = state_;
    state.canAddSupplements = capability(VantleBundleCapability::addSupplement);
    state.canEditTexts =
        capability(VantleBundleCapability::editUserTask) && capability(VantleBundleCapability::editWorkflow);
    state.hasTaskDocument = edited_.source && edited_.source->taskDocument;
    state.isRecordingNarration = incoming_.isRecording();
    state.hasUnsavedChanges = hasUnsavedChanges();
    state.hasEarlierChanges = !earlier_.description.isEmpty();
    state.textProblem = edited_.textProblem();
    return state;
}

bool TaskBundleChanges::capability(VantleBundleCapability capability) const {
    return edited_.draft && edited_.source->capabilities[capability].isAvailable();
}

bool TaskBundleChanges::changeDraft(const std::function<void(VantleBundleDraft&)>& change) {
    if (!edited_.draft || !obstacles().change.isEmpty()) return false;
    VantleBundleDraft draft = *edited_.draft;
    change(draft);
    edited_.draft = std::move(draft);
    noteChange();
    Q_EMIT draftChanged();
    return true;
}

void TaskBundleChanges::correctWords(const QString& recordingID, const QString& words) {
    changeDraft([&](VantleBundleDraft& draft) { draft.correctWords(recordingID, words); });
}

void TaskBundleChanges::noteChange() {
    isSubmitted_ = false;
    saveErrorMessage_.clear();
    const bool isHandedOver = isSaving() && !isRevisionDue_;
    if (edited_.draft && !isHandedOver) noteTexts_.follow(edited_.draft->supplements());
    savedTitle_.clear();
    keep();
    Q_EMIT changed();
}

void TaskBundleChanges::keep() {
    UnsavedWork work = edited_.unsavedWork(unsaved_.folder(task_.id));
    work.changedAt = clock_.now();
    std::ranges::move(incoming_.unfinished(), std::back_inserter(work.files));
    if (work.isEmpty() && !incoming_.areThere()) {
        unsaved_.forget(task_.id);
    } else {
        unsaved_.keep(task_.id, work);
    }
}

void TaskBundleChanges::noteWritten(const QUuid& taskID, const std::exception_ptr& failure) {
    if (taskID != task_.id || (!failure && keepErrorMessage_.isEmpty())) return;
    keepErrorMessage_ = failure ? messageAbout(task_.title, failure) : QString();
    Q_EMIT changed();
}

void TaskBundleChanges::add(const std::vector<UnsavedFile>& files) {
    if (!edited_.draft) return;
    edited_.add(files, unsaved_.folder(task_.id));
    noteChange();
    Q_EMIT draftChanged();
}

void TaskBundleChanges::addText(const QString& supplementID, const SpokenText& text) {
    edited_.draft->setTranscript(supplementID, text);
    keep();
    Q_EMIT draftChanged();
}

void TaskBundleChanges::importSupplements(const QStringList& paths, VantleBundleSupplementKind kind) {
    if (paths.isEmpty() || !obstacles().addition.isEmpty()) return;
    incoming_.import(paths, kind);
    mediaErrorMessage_.clear();
    Q_EMIT changed();
}

QString TaskBundleChanges::beginTake() {
    const QString path = incoming_.beginTake();
    noteChange();
    return path;
}

void TaskBundleChanges::doubtTake() {
    if (incoming_.isRecording() && incoming_.doubtTake()) keep();
}

void TaskBundleChanges::endTake(const QString& path, std::optional<qint64> durationMs, bool isUnfinished) {
    if (incoming_.isRecording()) add(incoming_.endTake(path, durationMs, isUnfinished));
}

void TaskBundleChanges::setMediaErrorMessage(const QString& message) {
    if (message == mediaErrorMessage_) return;
    mediaErrorMessage_ = message;
    if (!message.isEmpty()) savedTitle_.clear();
    Q_EMIT changed();
}

QString TaskBundleChanges::checkMessage() const {
    const int count = incoming_.numberBeingChecked();
    if (count == 0) return {};
    return AppText::bilingual(u"正在检查 %1 个文件…", count == 1 ? u"Checking %1 file…" : u"Checking %1 files…",
                              {count});
}

void TaskBundleChanges::updateText(EditedText& edited, const QString& text) {
    if (text == edited.text || !edited_.draft || !obstacles().writing.isEmpty()) return;
    edited.text = text;
    hasWritten_ = true;
    Q_EMIT textsChanged();
    noteChange();
}

QVariantList TaskBundleChanges::metrics() const {
    QVariantList metrics;
    if (!edited_.source) return metrics;
    for (const auto& metric : TaskBundleMetric::of(*edited_.source, draft())) {
        metrics.append(QVariant::fromValue(metric));
    }
    return metrics;
}

bool TaskBundleChanges::hasUnsavedChanges() const {
    if (state_.isBeingReplaced) return !writtenSince().isEmpty();
    return incoming_.areThere() || state_.isCapturingScreenshot || (!isSubmitted_ && edited_.isChanged());
}

bool TaskBundleChanges::hasMuchToLose() const { return incoming_.areThere() || edited_.hasMuchToLose(); }

bool TaskBundleChanges::isBusy() const {
    return isSaving() || state_.isOrganizing || state_.isCapturingScreenshot || incoming_.areThere();
}

void TaskBundleChanges::save(Then then) {
    if (obstacles().saving.isEmpty()) beginSaving(std::move(then), false);
}

void TaskBundleChanges::saveAndShow(WorkbenchSelection* selection, const QUuid& taskID) {
    save([selection, taskID] { selection->selectOnly(taskID); });
}

void TaskBundleChanges::upgrade() {
    if (obstacles().upgrade.isEmpty()) beginSaving({}, true);
}

void TaskBundleChanges::beginSaving(Then then, bool isUpgrade) {
    saveErrorMessage_.clear();
    isRevisionDue_ = true;
    savedTitle_.clear();
    work_.start(saveWhenComplete(std::move(then), isUpgrade));
    set(&TaskPageState::isSaving, true);
    Q_EMIT takesEnding();
}

Async<> TaskBundleChanges::saveWhenComplete(Then then, bool isUpgrade) {
    while (incoming_.areThere()) co_await nextSignal(*this, &TaskBundleChanges::changed);
    // A note that was too short may have been all.
    if (isUpgrade || edited_.isChanged()) {
        if (!areTextsLate()) {
            if (edited_.draft) noteTexts_.follow(edited_.draft->supplements());  // there may be room on the disk again
            co_await noteTexts_.soon();
        }
        noteTexts_.endWork();
        co_await makeRevision(std::move(then));
    }
    isRevisionDue_ = false;
    set(&TaskPageState::isSaving, false);
}

Async<> TaskBundleChanges::makeRevision(Then then) {
    if (!edited_.draft) co_return;
    std::optional<VantleBundleDraft> draft;
    try {
        draft = edited_.draftWithTexts();
    } catch (const std::exception&) {
        saveErrorMessage_ = userFacingEditError(std::current_exception());
        co_return;
    }
    const auto last = std::exchange(submitted_, {edited_.taskInstruction.text, edited_.workflow.text});
    Async<> saving = saveRevision_(*draft, std::move(then));
    isRevisionDue_ = false;
    Q_EMIT changed();
    const auto saved = co_await std::move(saving).result();
    if (saved.error()) submitted_ = last;
    if (!saved.error() && writtenSince().isEmpty()) {
        edited_.draft = std::move(draft);
        isSubmitted_ = true;
    } else if (!saved.error()) {
        keep();  // the others are saved, and were forgotten with them
    } else if (!isCancellation(saved.error())) {
        isFileChanged_ = isAboutChangedFile(saved.error());
        saveErrorMessage_ = userFacingSaveError(saved.error(), task_.title);
        noteTexts_.follow(edited_.draft->supplements());
    }
}

void TaskBundleChanges::announceRevision(const QString& title) {
    savedTitle_ = title;
    Q_EMIT changed();
}

void TaskBundleChanges::discardChanges() {
    if (!edited_.source || !obstacles().discarding.isEmpty()) return;
    incoming_.discard();
    Q_EMIT discarded();
    edited_.discardChanges();
    mediaErrorMessage_.clear();
    noteChange();
    Q_EMIT draftChanged();
    Q_EMIT textsChanged();
}

void TaskBundleChanges::putAside(Then then) {
    leaving_ = std::move(then);
    Q_EMIT takesEnding();
    work_.start(leave());
}

Async<> TaskBundleChanges::leave() {
    while (incoming_.areThere()) co_await nextSignal(*this, &TaskBundleChanges::changed);
    noteTexts_.endWork();
    while (isRevisionDue_) co_await nextSignal(*this, &TaskBundleChanges::changed);
    // What was written since then would go with the saved changes
    while (isSaving() && !writtenSince().isEmpty()) co_await nextSignal(*this, &TaskBundleChanges::changed);
    const Then then = std::exchange(leaving_, {});
    if (!then) co_return;  // it was asked for twice
    isPutAside_ = true;
    Q_EMIT changed();
    then();
    isPutAside_ = false;
    Q_EMIT changed();
}

void TaskBundleChanges::takeUpEarlierChanges() {
    if (!canTakeUpEarlierChanges() || !obstacles().discarding.isEmpty()) return;
    const UnsavedWork work = *std::exchange(earlier_, {}).work;
    edited_.takeUp(work);
    incoming_.takeUp(work.files);
    noteChange();
    Q_EMIT draftChanged();
    Q_EMIT textsChanged();
}

void TaskBundleChanges::discardEarlierChanges() {
    if (!obstacles().discarding.isEmpty()) return;
    earlier_ = {};
    unsaved_.forget(task_.id);
    Q_EMIT changed();
}

#include "UI/Detail/TaskBundleChanges.h"

#include "Core/Async/Background.h"
#include "Core/Async/NextSignal.h"
#include "Core/ErrorReport.h"
#include "Core/Files/FileError.h"
#include "Core/Text/AppText.h"
#include "Core/Text/ValueTexts.h"
#include "Core/Text/WhiteSpace.h"
#include "Core/Uuid.h"
#include "UI/Detail/TaskBundleDetailPresentation.h"
#include "UI/Detail/TaskBundleMetrics.h"
#include "UI/Media/NewMediaFile.h"

#include <algorithm>

using namespace TaskBundleDetailPresentation;

namespace {

/// What somebody has typed between the parts that both texts share.
QStringView typedPart(const QString& text, const QString& original) {
    const QStringView typed(text);
    const QStringView old(original);
    const qsizetype begin = std::ranges::mismatch(typed, old).in1 - typed.begin();
    qsizetype shared = 0;
    const qsizetype most = std::min(typed.size(), old.size()) - begin;
    while (shared < most && typed[typed.size() - shared - 1] == old[old.size() - shared - 1]) shared++;
    return typed.sliced(begin, typed.size() - shared - begin);
}

/// Chinese is written without blanks.
bool isMoreThanAWord(QStringView text) {
    constexpr int longestChineseWord = 4;
    const auto isChinese = [](QChar character) { return character.script() == QChar::Script_Han; };
    return std::ranges::count_if(text, isChinese) > longestChineseWord ||
           std::ranges::any_of(text.trimmed(), [](QChar character) { return character.isSpace(); });
}

}  // namespace

TaskBundleChanges::TaskBundleChanges(const Clock& clock, UnsavedChanges& unsaved, VantleTaskRecord task,
                                     SaveRevision saveRevision)
    : clock_(clock), unsaved_(unsaved), task_(std::move(task)), saveRevision_(std::move(saveRevision)) {
    connect(&unsaved_, &UnsavedChanges::written, this, &TaskBundleChanges::noteWritten);
}

void TaskBundleChanges::begin(std::shared_ptr<const VantleBundleInspection> bundle,
                              AsyncResult<std::optional<UnsavedWork>> earlier) {
    bundle_ = std::move(bundle);
    state_.readOnlyReason = readOnlyReason(*bundle_, task_.id);
    if (state_.readOnlyReason.isEmpty()) draft_.emplace(bundle_);
    taskInstruction_.text = taskInstruction_.original = initialTaskInstruction(*bundle_);
    workflow_.text = workflow_.original = initialWorkflow(*bundle_);
    isSubmitted_ = false;
    if (earlier.error()) {
        earlierChanges_ = AppText::bilingual(u"但它们无法读取：%1", u"They could not be read: %1",
                                             {messageAbout(task_.title, earlier.error())});
    } else {
        earlier_ = earlier.take();
    }
    if (earlier_) {
        const QString time = AppText::dayAndTime(earlier_->changedAt);
        earlierChanges_ = earlier_->isDamaged
                              ? AppText::bilingual(u"最后一次修改：%1。其中一部分已损坏，其余的可以继续编辑。",
                                                   u"Last edited on %1. Some of it is damaged; you can go on with the "
                                                   u"rest.",
                                                   {time})
                              : AppText::bilingual(u"最后一次修改：%1", u"Last edited on %1", {time});
    }
    Q_EMIT draftChanged();
    Q_EMIT textsChanged();
    Q_EMIT changed();
}

void TaskBundleChanges::end() {
    checks_.endAll();
    bundle_.reset();
    draft_.reset();
    earlier_.reset();
    earlierChanges_.clear();
    Q_EMIT draftChanged();
    Q_EMIT changed();
}

void TaskBundleChanges::endWork() {
    checks_.endAll();
    work_.endAll();
}

TaskPageState TaskBundleChanges::state() const {
    TaskPageState state = state_;
    state.canAddSupplements = capability(VantleBundleCapability::addSupplement);
    state.canEditTexts =
        capability(VantleBundleCapability::editUserTask) && capability(VantleBundleCapability::editWorkflow);
    state.hasTaskDocument = bundle_ && bundle_->taskDocument;
    state.hasUnsavedChanges = hasUnsavedChanges();
    state.hasEarlierChanges = !earlierChanges_.isEmpty();
    state.textProblem = textProblem();
    return state;
}

bool TaskBundleChanges::capability(VantleBundleCapability capability) const {
    return draft_ && bundle_->capabilities[capability].isAvailable();
}

bool TaskBundleChanges::changeDraft(const std::function<void(VantleBundleDraft&)>& change) {
    if (!draft_ || !obstacles().change.isEmpty()) return false;
    VantleBundleDraft draft = *draft_;
    change(draft);
    draft_ = std::move(draft);
    noteChange();
    Q_EMIT draftChanged();
    return true;
}

void TaskBundleChanges::noteChange() {
    isSubmitted_ = false;
    saveErrorMessage_.clear();
    keep();
    Q_EMIT changed();
}

void TaskBundleChanges::keep() {
    const UnsavedWork work = unsavedWork();
    if (work.isEmpty() && !isAdding()) {
        unsaved_.forget(task_.id);
    } else {
        unsaved_.keep(task_.id, work);
    }
}

UnsavedWork TaskBundleChanges::unsavedWork() const {
    UnsavedWork work{.changedAt = clock_.now(), .files = returning_};
    if (taskInstruction_.isChanged()) work.taskInstruction = taskInstruction_.text;
    if (workflow_.isChanged()) work.workflow = workflow_.text;
    const auto note = [&](const QString& path, VantleBundleSupplementKind kind, Date addedAt, bool isUnfinished) {
        const QString below = path.sliced(unsaved_.folder(task_.id).size() + 1);
        work.files.push_back({.path = below, .kind = kind, .addedAt = addedAt, .isUnfinished = isUnfinished});
    };
    if (draft_) {
        work.removedScreenshots.assign(draft_->deletedScreenshotAssetIDs().begin(),
                                       draft_->deletedScreenshotAssetIDs().end());
        for (const auto& file : draft_->supplements()) note(file.sourcePath, file.kind, file.importedAt, false);
    }
    if (!takePath_.isEmpty()) note(takePath_, VantleBundleSupplementKind::audio, work.changedAt, true);
    return work;
}

void TaskBundleChanges::noteWritten(const QUuid& taskID, const std::exception_ptr& failure) {
    if (taskID != task_.id || (!failure && keepErrorMessage_.isEmpty())) return;
    keepErrorMessage_ = failure ? messageAbout(task_.title, failure) : QString();
    Q_EMIT changed();
}

void TaskBundleChanges::add(const std::vector<UnsavedFile>& files) {
    if (!draft_) return;
    for (const UnsavedFile& file : files) {
        draft_->importSupplement(file.kind, unsaved_.folder(task_.id) + u'/' + file.path, file.addedAt);
    }
    noteChange();
    Q_EMIT draftChanged();
}

void TaskBundleChanges::importSupplements(const QStringList& paths, VantleBundleSupplementKind kind) {
    if (paths.isEmpty() || !obstacles().addition.isEmpty()) return;
    checks_.start(importUsable(paths, kind));
    setMediaErrorMessage({});
    set(&TaskPageState::filesBeingChecked, state_.filesBeingChecked + int(paths.size()));
}

Async<> TaskBundleChanges::importUsable(QStringList paths, VantleBundleSupplementKind kind) {
    const auto look = [=, folder = unsaved_.folder(task_.id), now = clock_.now()](const std::stop_token& stop) {
        return ImportedFiles::copied(paths, kind, folder, now, stop);
    };
    const ImportedFiles files = co_await inBackground(look);
    state_.filesBeingChecked -= int(paths.size());
    mediaErrorMessage_ = files.complaint();
    add(files.usable);
}

QString TaskBundleChanges::beginTake() {
    const QString folder = unsaved_.folder(task_.id);
    takePath_ =
        newMediaFile(folder, uuidText(QUuid::createUuid()), QStringLiteral("added-audio"), QStringLiteral("m4a"));
    noteChange();
    set(&TaskPageState::isRecordingNarration, true);
    return takePath_;
}

void TaskBundleChanges::endTake(const QString& path) {
    if (takePath_.isEmpty()) return;
    takePath_.clear();
    state_.isRecordingNarration = false;
    if (path.isEmpty()) return noteChange();
    const QString below = path.sliced(unsaved_.folder(task_.id).size() + 1);
    add({{.path = below, .kind = VantleBundleSupplementKind::audio, .addedAt = clock_.now()}});
}

void TaskBundleChanges::setMediaErrorMessage(const QString& message) {
    if (message == mediaErrorMessage_) return;
    mediaErrorMessage_ = message;
    Q_EMIT changed();
}

QString TaskBundleChanges::checkMessage() const {
    const int count = state_.filesBeingChecked;
    if (count == 0) return {};
    return AppText::bilingual(u"正在检查 %1 个文件…", count == 1 ? u"Checking %1 file…" : u"Checking %1 files…",
                              {count});
}

void TaskBundleChanges::updateText(EditedText& edited, const QString& text) {
    if (text == edited.text || !draft_ || !obstacles().change.isEmpty()) return;
    edited.text = text;
    Q_EMIT textsChanged();
    noteChange();
}

QVariantList TaskBundleChanges::metrics() const {
    QVariantList metrics;
    if (!bundle_) return metrics;
    for (const auto& metric : TaskBundleMetric::of(*bundle_, draft())) metrics.append(QVariant::fromValue(metric));
    return metrics;
}

bool TaskBundleChanges::hasDraftChanges() const {
    return draft_ && (draft_->isDirty() || taskInstruction_.isChanged() || workflow_.isChanged());
}

bool TaskBundleChanges::hasUnsavedChanges() const {
    return isAdding() || state_.isCapturingScreenshot || (!isSubmitted_ && hasDraftChanges());
}

bool TaskBundleChanges::hasMuchToLose() const {
    return isAdding() || (draft_ && !draft_->supplements().empty()) ||
           isMoreThanAWord(typedPart(taskInstruction_.text, taskInstruction_.original)) ||
           isMoreThanAWord(typedPart(workflow_.text, workflow_.original));
}

bool TaskBundleChanges::isBusy() const {
    return state_.isSaving || state_.isOrganizing || state_.isCapturingScreenshot || isAdding();
}

QString TaskBundleChanges::textProblem() const {
    if (taskInstruction_.isChanged() && Text::isBlank(taskInstruction_.text)) return taskInstructionIsEmpty();
    if (workflow_.isChanged() && Text::isBlank(workflow_.text)) return workflowIsEmpty();
    return {};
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
    work_.start(commitRevision(std::move(then), isUpgrade));
    set(&TaskPageState::isSaving, true);
    Q_EMIT takesEnding();
}

/// An earlier save may have left a text in the draft that the user has taken back since.
VantleBundleDraft TaskBundleChanges::withTexts(VantleBundleDraft draft) const {
    if (taskInstruction_.isChanged()) {
        draft.setUserTaskInstruction(taskInstruction_.text);
    } else if (draft.userTaskInstruction()) {
        draft.setUserTaskInstruction({});
    }
    if (workflow_.isChanged()) {
        draft.setUserWorkflow(workflow_.text);
    } else if (draft.userWorkflow()) {
        draft.setUserWorkflow({});
    }
    return draft;
}

Async<> TaskBundleChanges::commitRevision(Then then, bool isUpgrade) {
    while (isAdding()) co_await nextSignal(*this, &TaskBundleChanges::changed);
    // A note that was too short may have been all.
    if (isUpgrade || hasDraftChanges()) co_await commit(std::move(then));
    set(&TaskPageState::isSaving, false);
}

Async<> TaskBundleChanges::commit(Then then) {
    if (!draft_) co_return;
    VantleBundleDraft draft = *draft_;
    try {
        draft = withTexts(std::move(draft));
    } catch (const std::exception&) {
        saveErrorMessage_ = userFacingEditError(std::current_exception());
        co_return;
    }
    const auto saved = co_await saveRevision_(draft, std::move(then)).result();
    if (!saved.error()) {
        draft_ = std::move(draft);
        isSubmitted_ = true;
    } else if (!isCancellation(saved.error())) {
        saveErrorMessage_ = AppText::bilingual(u"新版本没有生成，原工作包保持不变：%1",
                                               u"The new version was not created. The original bundle is unchanged: %1",
                                               {messageAbout(task_.title, saved.error())});
    }
}

void TaskBundleChanges::announceRevision(const QString& title) {
    savedMessage_ =
        AppText::bilingual(u"新版本“%1”已生成，原版本仍然保留。",
                           u"The new version “%1” was created. The original version is still available.", {title});
    Q_EMIT changed();
}

void TaskBundleChanges::discardChanges() {
    if (!bundle_ || !obstacles().discarding.isEmpty()) return;
    checks_.endAll();
    state_.filesBeingChecked = 0;
    returning_.clear();
    Q_EMIT discarded();
    if (draft_) draft_.emplace(bundle_);
    taskInstruction_.text = taskInstruction_.original;
    workflow_.text = workflow_.original;
    mediaErrorMessage_.clear();
    noteChange();
    Q_EMIT draftChanged();
    Q_EMIT textsChanged();
}

void TaskBundleChanges::putAside(Then then) {
    Q_EMIT takesEnding();
    work_.start(leave(std::move(then)));
}

Async<> TaskBundleChanges::leave(Then then) {
    while (isAdding()) co_await nextSignal(*this, &TaskBundleChanges::changed);
    isPutAside_ = true;
    Q_EMIT changed();
    then();
    isPutAside_ = false;
    Q_EMIT changed();
}

void TaskBundleChanges::takeUpEarlierChanges() {
    if (!earlier_ || !draft_) return;
    const UnsavedWork work = *earlier_;
    earlier_.reset();
    earlierChanges_.clear();
    for (const QString& id : work.removedScreenshots) {
        ignoringErrors([&] { draft_->markScreenshotDeleted(id); });
    }
    if (work.taskInstruction) taskInstruction_.text = *work.taskInstruction;
    if (work.workflow) workflow_.text = *work.workflow;
    returning_ = work.files;
    if (!returning_.empty()) {
        checks_.start(takeUp(returning_));
        state_.filesBeingChecked = int(returning_.size());
    }
    noteChange();
    Q_EMIT draftChanged();
    Q_EMIT textsChanged();
}

Async<> TaskBundleChanges::takeUp(std::vector<UnsavedFile> files) {
    const auto look = [files, folder = unsaved_.folder(task_.id)](const std::stop_token& stop) {
        return ImportedFiles::found(files, folder, stop);
    };
    const ImportedFiles found = co_await inBackground(look);
    state_.filesBeingChecked -= int(files.size());
    returning_.clear();
    mediaErrorMessage_ = found.complaint();
    add(found.usable);
}

void TaskBundleChanges::discardEarlierChanges() {
    earlier_.reset();
    earlierChanges_.clear();
    unsaved_.forget(task_.id);
    Q_EMIT changed();
}

#include "UI/Library/TaskLibraryRows.h"

#include "Core/Models/Jobs/BackgroundJobSidebarPolicy.h"
#include "Core/Text/AppText.h"
#include "Core/Text/ValueTexts.h"
#include "UI/Detail/TaskPageObstacles.h"

#include <algorithm>

void TaskLibraryRows::setApp(AppModel* app) {
    app_ = app;
    connect(&app->tasks(), &TaskLibraryStore::recordsChanged, this, &TaskLibraryRows::refresh);
    connect(&app->tasks(), &TaskLibraryStore::layoutChanged, this, &TaskLibraryRows::refresh);
    connect(app->jobs(), &BackgroundJobs::changed, this, &TaskLibraryRows::refresh);
    connect(app->aiDataSharingConsent(), &AIDataSharingConsentController::questionChanged, this,
            &TaskLibraryRows::refresh);
    connect(app->selection(), &WorkbenchSelection::changed, this, &TaskLibraryRows::showSelection);
    connect(app->revisions(), &RevisionFlow::newNamesChanged, this, &TaskLibraryRows::refresh);
    connect(app->activity(), &Activity::changed, this, &TaskLibraryRows::obstacleChanged);
    refresh();
}

QString TaskLibraryRows::obstacle() const {
    const Activity& activity = *app_->activity();
    return TaskPageObstacles::of({.hasUnsavedChanges = activity.isEditing(),
                                  .isSaving = activity.state().isSavingEdits,
                                  .isSavingRevision = activity.state().isSavingRevision,
                                  .canChangeLibrary = activity.canMutateTaskLibraryStructure()})
        .renaming;
}

QString TaskLibraryRows::renamingObstacle() const {
    const QString& readOnlyReason = app_->activity()->state().readOnlyReason;
    return readOnlyReason.isEmpty() ? obstacle() : readOnlyReason;
}

void TaskLibraryRows::followSelection() {
    const WorkbenchSelection& selection = *app_->selection();
    selected_ = selection.shownTaskIDs();
    if (!chosen_.isNull()) {
        current_ = chosen_;
    } else if (const auto selected = selection.selectedTaskID(); selected && app_->tasks().find(*selected)) {
        anchor_ = current_ = *selected;
    }
    if (const auto& preview = selection.packagingPreview(); preview && selection.shouldShowPackagingPreview()) {
        current_ = preview->id;
    }
}

void TaskLibraryRows::showSelection() {
    const WorkbenchSelection& selection = *app_->selection();
    const QUuid currentBefore = current_;
    const QSet<QUuid> selectedBefore = selected_;
    followSelection();
    const auto mark = [](Row& row, auto content, bool isSelected) {
        const bool isChanged = std::exchange(content.isSelected, isSelected) != isSelected;
        if (isChanged) row.content = QVariant::fromValue(content);
        return isChanged;
    };
    update([&](Row& row) {
        if (row.content.metaType() == QMetaType::fromType<BackgroundJobRow>()) {
            return mark(row, row.content.value<BackgroundJobRow>(), selection.isShowingPackagingPreview(row.id));
        }
        const bool isSelected = selected_.contains(row.id);
        return isSelected != selectedBefore.contains(row.id) && mark(row, row.content.value<TaskRow>(), isSelected);
    });
    endChange(currentBefore);
}

void TaskLibraryRows::refresh() {
    const WorkbenchSelection& selection = *app_->selection();
    const QUuid currentBefore = current_;
    followSelection();

    const std::vector<BackgroundWorkJob>& jobs = app_->jobs()->all();
    const std::set<QUuid> taskIDs = app_->tasks().taskIDs();
    std::vector<Row> rows;
    for (const BackgroundWorkJob& job : BackgroundJobSidebarPolicy::standaloneJobs(jobs, taskIDs)) {
        BackgroundJobRow row = rowOf(job, false);
        row.isSelected = selection.isShowingPackagingPreview(job.id);
        if (const auto end = app_->unfinishedRecordings()->keptUntil(job.id); end && row.isFailed) {
            row.keptUntil =
                AppText::bilingual(u"录制保留到 %1", u"Its recording is kept until %1", {AppText::dayAndTime(*end)});
        }
        rows.push_back({job.id, QVariant::fromValue(row)});
    }
    firstTask_ = int(rows.size());

    const std::vector<QUuid>& pinned = app_->tasks().layout().pinnedTaskIDs;
    const std::set<QUuid> unread = app_->jobs()->unreadResults();
    const auto latestJobs = BackgroundJobSidebarPolicy::latestJobs(jobs, taskIDs);
    for (const VantleTaskRecord& task : app_->tasks().records()) {
        TaskRow row = TaskRow::of(task);
        if (const QString* name = app_->revisions()->newName(task.id)) row.showNewName(*name);
        row.isPinned = std::ranges::count(pinned, task.id) > 0;
        row.isSelected = selected_.contains(task.id);
        row.hasUnreadResult = unread.contains(task.id);
        const auto job = latestJobs.find(task.id);
        row.hasJob = job != latestJobs.end() && job->second->phase != BackgroundWorkJob::Phase::completed;
        if (row.hasJob) row.job = rowOf(*job->second, app_->jobs()->hasResultInLibrary(*job->second));
        rows.push_back({task.id, QVariant::fromValue(row)});
    }
    const int place = placeOfCurrent(rows);
    const QUuid newTask = taskInPlaceOfRecording(taskIDs);
    show(rows);
    if (currentIndex() < 0 && !newTask.isNull()) {
        current_ = newTask;
    } else if (place >= 0 && currentIndex() < 0 && taskCount() > 0) {
        current_ = this->rows()[std::size_t(std::clamp(place, firstTask_, rowCount() - 1))].id;
    }
    endChange(currentBefore);
}

BackgroundJobRow TaskLibraryRows::rowOf(const BackgroundWorkJob& job, bool hasResultInLibrary) const {
    BackgroundJobRow row = BackgroundJobRow::of(job, hasResultInLibrary);
    const QString waiting = app_->aiDataSharingConsent()->waitingMessage();
    if (job.phase == BackgroundWorkJob::Phase::organizing && !waiting.isEmpty()) row.phase = waiting;
    return row;
}

int TaskLibraryRows::placeOfCurrent(const std::vector<Row>& next) const {
    std::set<QUuid> ids;
    for (const Row& row : next) ids.insert(row.id);
    const int place = currentIndex();
    // Several above it may go as well.
    return place - int(std::count_if(rows().begin(), rows().begin() + std::max(place, 0),
                                     [&](const Row& row) { return !ids.contains(row.id); }));
}

QUuid TaskLibraryRows::taskInPlaceOfRecording(const std::set<QUuid>& taskIDs) const {
    for (const BackgroundWorkJob& job : app_->jobs()->all()) {
        if (job.resultID && taskIDs.contains(*job.resultID) && indexOf(job.id) >= 0) return *job.resultID;
    }
    return {};
}

void TaskLibraryRows::endChange(const QUuid& currentBefore) {
    Q_EMIT changed();
    if (current_ != currentBefore) Q_EMIT currentChanged();
}

void TaskLibraryRows::select(int index, int modifiers) {
    if (!isTask(index)) return;
    const QUuid id = rows()[std::size_t(index)].id;
    QSet<QUuid> ids = selected_;
    const bool isRange = modifiers & Qt::ShiftModifier && indexOf(anchor_) >= 0;
    if (isRange) {
        const auto [first, last] = std::minmax(indexOf(anchor_), index);
        ids.clear();
        for (int i = first; i <= last; ++i) ids.insert(rows()[std::size_t(i)].id);
    } else if (!(modifiers & Qt::ControlModifier)) {
        ids = {id};
    } else if (!ids.remove(id)) {
        ids.insert(id);
    }
    chosen_ = id;
    const bool isChosen = app_->selection()->choose(ids);
    chosen_ = {};
    if (!isChosen) return;
    const QUuid currentBefore = std::exchange(current_, id);
    if (!isRange) anchor_ = id;
    endChange(currentBefore);
}

void TaskLibraryRows::step(int distance, int modifiers) {
    const int last = rowCount() - 1;
    if (last < firstTask_) return;
    const int current = currentIndex();
    const bool isAtNone = current < 0 || (isTask(current) && selected_.empty());
    const int next = isAtNone && std::abs(distance) == 1 ? current : current + distance;
    select(std::clamp(next, firstTask_, last), modifiers);
}

void TaskLibraryRows::selectAll() {
    const std::set<QUuid> all = app_->tasks().taskIDs();
    app_->selection()->choose(QSet<QUuid>(all.begin(), all.end()));
}

QStringList TaskLibraryRows::titles() const {
    QStringList titles;
    for (const Row& row : rows()) titles += row.content.value<TaskRow>().title;
    return titles;
}

TaskLibraryRows::Group TaskLibraryRows::groupOf(int index) const {
    const int firstUnpinned = firstTask_ + int(app_->tasks().layout().pinnedTaskIDs.size());
    return index < firstUnpinned ? Group{true, firstTask_, firstUnpinned} : Group{false, firstUnpinned, rowCount()};
}

void TaskLibraryRows::deleteSelected() { app_->library()->requestSelectedDeletion(); }

bool TaskLibraryRows::canMove(int index) const {
    return isTask(index) && app_->activity()->canMutateTaskLibraryStructure();
}

int TaskLibraryRows::dropIndex(int draggedIndex, int index) const {
    const Group group = groupOf(draggedIndex);
    return std::clamp(index, group.begin, group.end);
}

void TaskLibraryRows::drop(int draggedIndex, int index) {
    if (!canMove(draggedIndex)) return;
    const Group group = groupOf(draggedIndex);
    std::set<qsizetype> moved{draggedIndex - group.begin};
    if (selected_.contains(rows()[std::size_t(draggedIndex)].id)) {
        for (int i = group.begin; i < group.end; ++i) {
            if (selected_.contains(rows()[std::size_t(i)].id)) moved.insert(i - group.begin);
        }
    }
    app_->library()->moveTasks(group.isPinned, moved, dropIndex(draggedIndex, index) - group.begin);
}

#include "App/Library/LibraryFlow.h"

#include "App/FileManager.h"
#include "Core/Async/NextSignal.h"
#include "Core/Files/FileError.h"
#include "Core/Text/AppText.h"
#include "Core/Text/ValueTexts.h"

#include <algorithm>

namespace {

/// The versions of a task often have one title.
QString nameOf(const VantleTaskRecord& task) {
    return task.title + QStringLiteral(" · ") +
           AppText::versionAndTime(task.revisionNumber.value_or(1), task.createdAt);
}

}  // namespace

LibraryFlow::LibraryFlow(Clock& clock, Activity& activity, Notices& notices, WorkbenchSelection& selection,
                         TaskLibraryStore& library, TaskLibraryRecovery& recovery)
    : clock_(clock),
      activity_(activity),
      notices_(notices),
      selection_(selection),
      library_(library),
      recovery_(recovery) {}

void LibraryFlow::toggleTaskPinned(const QUuid& id) {
    if (!activity_.canMutateTaskLibraryStructure()) return;
    try {
        const std::vector<QUuid>& pinned = library_.layout().pinnedTaskIDs;
        const bool isPinned = std::ranges::find(pinned, id) == pinned.end();
        library_.setPinned(id, isPinned);
        Q_EMIT this->pinned(isPinned);
    } catch (const std::exception&) {
        notices_.present(std::current_exception(), AppText::bilingual(u"无法调整置顶", u"Could Not Change Pin"));
    }
}

void LibraryFlow::moveTasks(bool isPinned, const std::set<qsizetype>& fromOffsets, qsizetype toOffset) {
    if (!activity_.canMutateTaskLibraryStructure()) return;
    try {
        library_.moveTasks(isPinned, fromOffsets, toOffset);
    } catch (const std::exception&) {
        notices_.present(std::current_exception(), AppText::bilingual(u"无法调整顺序", u"Could Not Reorder Bundles"));
    }
}

void LibraryFlow::revealTask(const QUuid& id) const {
    if (const auto path = library_.zipPath(id)) FileManager::reveal(*path, notices_);
}

void LibraryFlow::requestTaskDeletion(const QUuid& contextTaskID) {
    if (!activity_.canMutateTaskLibraryStructure() || !library_.find(contextTaskID)) return;
    if (!selection_.shownTaskIDs().contains(contextTaskID) && !selection_.chooseOnly(contextTaskID)) return;
    std::set<QUuid> ids = library_.taskIDs();
    std::erase_if(ids, [this](const QUuid& id) { return !selection_.selectedTaskIDs().contains(id); });
    setTaskIDsPendingDeletion(std::move(ids));
}

void LibraryFlow::requestSelectedDeletion() {
    const QSet<QUuid> selected = selection_.shownTaskIDs();
    if (selected.empty() || !selection_.canLeaveCurrentDetail([this] { requestSelectedDeletion(); })) return;
    if (activity_.canMutateTaskLibraryStructure()) {
        requestTaskDeletion(*selected.begin());
    } else if (activity_.isChangingLibrary()) {
        if (!request_.isBusy()) request_.start(requestAfterChange());
    } else if (!activity_.isTerminating()) {
        notices_.post(
            AppText::bilingual(u"现在还不能删除", u"Nothing Can Be Deleted Now"),
            AppText::bilingual(u"岚序正在整理一项工作，完成后就可以删除工作包。",
                               u"Pemble is still organizing a piece of work. You can delete work bundles when "
                               u"that is done."));
    }
}

Async<> LibraryFlow::requestAfterChange() {
    while (activity_.isChangingLibrary()) co_await nextSignal(activity_, &Activity::changed);
    requestSelectedDeletion();
}

void LibraryFlow::cancelTaskDeletion() { setTaskIDsPendingDeletion({}); }

QStringList LibraryFlow::pendingDeletionTitles() const {
    QStringList titles;
    for (const VantleTaskRecord& task : library_.records()) {
        if (taskIDsPendingDeletion_.contains(task.id)) titles.append(nameOf(task));
    }
    return titles;
}

void LibraryFlow::deleteSelectedTasks() {
    const std::set<QUuid> ids = taskIDsPendingDeletion_;
    setTaskIDsPendingDeletion({});
    startDeletion(ids, false);
}

void LibraryFlow::startDeletion(const std::set<QUuid>& ids, bool isPermanent) {
    if (ids.empty() || !activity_.canMutateTaskLibraryStructure()) return;
    Q_EMIT deleting(ids);
    activity_.set(&Activity::State::trash, TrashPhase::changing);
    work_.start(remove(ids, isPermanent));
}

Async<> LibraryFlow::remove(std::set<QUuid> ids, bool isPermanent) {
    const Outcome outcome =
        isPermanent ? co_await deletePermanently(std::move(ids)) : co_await moveToTrash(std::move(ids));
    endDeletion(outcome, isPermanent);
}

Async<LibraryFlow::Outcome> LibraryFlow::deletePermanently(std::set<QUuid> ids) {
    Outcome outcome;
    for (const QUuid& id : ids) {
        co_await library_.recoveryTransactionEnd();  // the trash may just be bringing an interrupted move to its end
        outcome[id] = (co_await recovery_.deletePermanently(id).result()).error();
    }
    co_return outcome;
}

Async<LibraryFlow::Outcome> LibraryFlow::moveToTrash(std::set<QUuid> ids) {
    Outcome outcome;
    std::size_t count = 0;
    // Where the trash has to copy them, those that have gone leave room for others.
    while (!ids.empty() && ids.size() != std::exchange(count, ids.size())) {
        co_await library_.recoveryTransactionEnd();
        auto moved = co_await recovery_.moveToRecovery(ids, clock_.now()).result();
        for (const QUuid& id : ids) outcome[id] = moved.error();
        if (moved.error()) break;
        for (const auto& [id, entry] : moved.take()) outcome[id] = entry.error();
        std::erase_if(ids, [&](const QUuid& id) { return !outcome[id] || !lacksRoom(outcome[id]); });
    }
    co_return outcome;
}

void LibraryFlow::endDeletion(const Outcome& outcome, bool isPermanent) {
    std::set<QUuid> removed;
    std::set<QUuid> withoutRoom;
    QStringList failures;
    for (const auto& [id, error] : outcome) {
        if (!error) {
            removed.insert(id);
            continue;
        }
        const VantleTaskRecord* const task = library_.find(id);
        const QString name = task ? nameOf(*task) : QString();
        const QString reason = messageAbout(name, error);
        failures.append(reason.contains(name) ? reason : AppText::bilingual(u"%1：%2", u"%1: %2", {name, reason}));
        if (!isPermanent && lacksRoom(error)) withoutRoom.insert(id);
    }
    activity_.set(&Activity::State::trash, TrashPhase::idle);
    selection_.forget(removed);
    Q_EMIT deleted(static_cast<int>(removed.size()), isPermanent);
    if (isPermanent) Q_EMIT deletedForGood(removed);
    const QString title = AppText::bilingual(u"部分工作包未删除", u"Some Work Bundles Were Not Removed");
    if (!withoutRoom.empty()) {
        notices_.offer(title,
                       AppText::bilingual(u"%1\n\n废纸篓没有空间了。可以改为永久删除，删除后无法恢复。",
                                          u"%1\n\nThe trash has no room left. You can delete them permanently instead. "
                                          u"They cannot be restored then.",
                                          {failures.join(u'\n')}),
                       AppText::bilingual(u"永久删除", u"Delete Permanently"),
                       [this, withoutRoom] { startDeletion(withoutRoom, true); });
    } else if (!failures.isEmpty()) {
        notices_.post(title, failures.join(u'\n'));
    }
}

void LibraryFlow::setTaskIDsPendingDeletion(std::set<QUuid> ids) {
    if (taskIDsPendingDeletion_ == ids) return;
    taskIDsPendingDeletion_ = std::move(ids);
    Q_EMIT pendingDeletionCountChanged();
}

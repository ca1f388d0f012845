#include "App/Library/TrashFlow.h"

#include "Bundle/Trash/RecoveryStoreError.h"
#include "Core/Async/Background.h"
#include "Core/Text/AppText.h"

#include <algorithm>

TrashFlow::TrashFlow(RetentionClock& clock, Activity& activity, TaskLibraryRecovery& recovery,
                     std::shared_ptr<RecoveryStore> store, BackgroundJobs& jobs, NamingFlow& naming,
                     QString captureRootDirectory)
    : clock_(clock),
      activity_(activity),
      recovery_(recovery),
      store_(std::move(store)),
      jobs_(jobs),
      naming_(naming),
      captureRootDirectory_(std::move(captureRootDirectory)) {
    connect(&notices_, &Notices::changed, this, [this] { setRecoveryRestoredTaskID({}); });
}

Async<> TrashFlow::refreshRecoveryEntries() {
    co_await refresh_.finished();  // the last one may have come too early for what has just changed
    if (activity_.state().trash != TrashPhase::idle || naming_.isBusy()) co_return;
    activity_.set(&Activity::State::trash, TrashPhase::loading);
    co_await refresh_.run(refresh());
}

Async<> TrashFlow::refresh() {
    const auto rest = qScopeGuard([this] {
        // A change may be waiting already.
        if (activity_.state().trash == TrashPhase::loading) activity_.set(&Activity::State::trash, TrashPhase::idle);
    });
    const auto result = co_await list().result();
    if (const auto error = result.error()) {
        notices_.present(error, AppText::bilingual(u"无法刷新废纸篓", u"Could Not Refresh Trash"));
    }
}

Async<> TrashFlow::list() {
    const bool isQuiet = !activity_.isRecording() && !activity_.isPreparing() && !activity_.isPackaging();
    std::exception_ptr failure;
    if (isQuiet) failure = (co_await recovery_.reconcileRecoveryTransactions().result()).error();

    const std::optional<std::set<QUuid>> tasks = co_await recovery_.allTasks();
    try {
        jobs_.reload(tasks);
        if (tasks) jobs_.removeDone(*tasks);
    } catch (const std::exception&) {
        if (!failure) failure = std::current_exception();
    }
    recoveryEntries_ = co_await inBackground(
        [store = store_, past = clock_.surelyPast()](std::stop_token) { return store->entries(past); });
    restoredEntry_ = {};
    listedAt_ = clock_.now();
    Q_EMIT recoveryEntriesChanged();
    if (failure) std::rethrow_exception(failure);
}

void TrashFlow::startRecoveryMaintenance() { work_.start(maintain()); }

Async<> TrashFlow::maintain() {
    while (true) {
        co_await refreshRecoveryEntries();
        co_await clock_.sleep(std::chrono::minutes(1));
    }
}

void TrashFlow::restoreRecoveryEntry(const QUuid& id) {
    if (id == restoredEntry_) return;
    const QString title = AppText::bilingual(u"无法恢复记录", u"Could Not Restore Record");
    if (!activity_.canRestoreRecoveryEntry()) {
        notices_.post(AppText::bilingual(u"暂时无法恢复", u"Cannot Restore Yet"),
                      RecoveryStoreError(RecoveryStoreError::Kind::busy).message());
        return;
    }
    const auto entry = std::ranges::find(recoveryEntries_, id, &RecoveryEntrySummary::id);
    if (entry != recoveryEntries_.end()) change(restore(*entry), title);
}

void TrashFlow::permanentlyDeleteRecoveryEntries(const std::set<QUuid>& ids) {
    if (activity_.isMutatingRecoveryEntries() || naming_.isBusy() || ids.empty()) return;
    change(removeForGood(ids), AppText::bilingual(u"部分记录未删除", u"Some Records Were Not Deleted"));
}

void TrashFlow::change(Async<> work, const QString& failureTitle) {
    activity_.set(&Activity::State::trash, TrashPhase::changing);
    work_.start(carryOut(std::move(work), failureTitle));
}

Async<> TrashFlow::carryOut(Async<> work, QString failureTitle) {
    co_await refresh_.finished();
    notices_.dismiss();
    const auto result = co_await std::move(work).result();
    activity_.set(&Activity::State::trash, TrashPhase::idle);
    if (const auto error = result.error()) notices_.present(error, failureTitle);
    co_await refreshRecoveryEntries();
}

Async<> TrashFlow::restore(RecoveryEntrySummary entry) {
    if (entry.kind == RecoveryEntryKind::deletedWorkBundle) {
        const VantleTaskRecord task = co_await recovery_.restoreFromRecovery(entry.id, clock_.surelyPast());
        notices_.post(
            AppText::bilingual(u"已恢复工作包", u"Work Bundle Restored"),
            AppText::bilingual(u"原有内容与版本已恢复。", u"The original content and version have been restored."));
        setRecoveryRestoredTaskID(task.id);
        restoredEntry_ = entry.id;
    } else {
        const auto restoreCapture = [=, store = store_, past = clock_.surelyPast(), root = captureRootDirectory_](
                                        std::stop_token) { return store->restoreCapture(entry.id, root, past); };
        naming_.nameRestoredCapture(co_await inBackground(restoreCapture), entry.id);
    }
}

Async<> TrashFlow::removeForGood(std::set<QUuid> ids) {
    // The time of some may have run out while the user was asked.
    std::erase_if(ids, [this](const QUuid& id) {
        return std::ranges::find(recoveryEntries_, id, &RecoveryEntrySummary::id) == recoveryEntries_.end();
    });
    const auto remove = [store = store_, ids](std::stop_token) {
        std::set<QUuid> tasks = store->knownWorkBundleIDs();
        store->permanentlyDelete(ids);
        for (const QUuid& left : store->knownWorkBundleIDs()) tasks.erase(left);
        return tasks;
    };
    Q_EMIT deletedForGood(co_await inBackground(remove));
}

void TrashFlow::setRecoveryRestoredTaskID(std::optional<QUuid> id) {
    if (recoveryRestoredTaskID_ == id) return;
    recoveryRestoredTaskID_ = id;
    Q_EMIT recoveryRestoredTaskIDChanged();
}

void TrashFlow::materializeRecoveryPreview(const QUuid& id) {
    if (activity_.isMutatingRecoveryEntries()) return;
    previewWork_.endAll();
    setPreview(id, nullptr);
    previewWork_.start(loadPreview(id));
}

void TrashFlow::closeRecoveryPreview() {
    previewWork_.endAll();
    setPreview({}, nullptr);
}

Async<> TrashFlow::loadPreview(QUuid id) {
    const auto copy = [store = store_, id, past = clock_.surelyPast()](std::stop_token stop) {
        return store->materializePreview(id, past, stop);
    };
    auto result = co_await inBackground(copy).result();
    if (const auto error = result.error()) {
        notices_.present(error, AppText::bilingual(u"无法查看素材", u"Could Not Preview Materials"));
    }
    setPreview({}, result.error() ? nullptr : result.take());
}

void TrashFlow::setPreview(const QUuid& loadingID, std::shared_ptr<const RecoveryPreviewSession> session) {
    loadingPreviewID_ = loadingID;
    recoveryPreviewSession_ = std::move(session);
    Q_EMIT recoveryPreviewChanged();
}

#include "App/Library/UnsavedChanges.h"

#include "App/Library/DamagedUnsavedWork.h"
#include "Bundle/Trash/RecoveryStore.h"
#include "Core/Async/Background.h"
#include "Core/Files/FileError.h"
#include "Core/Files/FileStatus.h"
#include "Core/Files/Folders.h"
#include "Core/Files/InputFile.h"
#include "Core/Files/Move.h"
#include "Core/Files/OutputFile.h"
#include "Core/Files/Paths.h"
#include "Core/Uuid.h"

#include <algorithm>
#include <mutex>

using namespace Qt::StringLiterals;

void UnsavedFile::describe(JsonMembers& json) {
    json.member("path", path);
    json.member("kind", kind);
    json.member("addedAt", addedAt);
    json.member("isUnfinished", isUnfinished, false);
    json.member("mayBeFromLoudspeakers", mayBeFromLoudspeakers, false);
    json.member("transcript", transcript);
}

void UnsavedWork::describe(JsonMembers& json) {
    json.member("changedAt", changedAt);
    json.member("taskInstruction", taskInstruction);
    json.member("workflow", workflow);
    json.member("removedScreenshots", removedScreenshots);
    json.member("files", files);
    json.member("correctedWords", correctedWords, {});
    json.member("savedIn", savedIn);
}

/// Its functions block. Background work may use it longer than the object that has started it.
struct UnsavedChanges::Disk {
    explicit Disk(QString path) : root(std::move(path)) {}

    static constexpr qint64 maximumBytes = 64 * 1024 * 1024;

    QString folder(const QUuid& taskID) const { return root + u'/' + uuidText(taskID); }
    static QString record(const QString& folder) { return folder + u"/changes.json"_s; }

    void carryOut(const QUuid& taskID, const Order& order) {
        const std::scoped_lock turn(mutex);
        carryOutAlone(taskID, order);
    }
    void carryOutAlone(const QUuid& taskID, const Order& order) {
        quint64& last = done[taskID];
        if (order.number < last) return;
        last = order.number;
        const QString path = folder(taskID);
        if (order.work) {
            Files::ensurePrivateFolder(path);
            Files::write(record(path), writeJson(toJson(*order.work)));
        } else {
            Files::remove(record(path));
        }
        for (const QString& leftover : order.leftovers) Files::removeFolder(path + u'/' + leftover, root);
    }

    void noteVersion(const QUuid& taskID, const QUuid& versionID, quint64 lastChange, Order order) {
        const std::scoped_lock turn(mutex);
        if (done[taskID] > lastChange) return;
        if (!order.work) order.work = readRecord(folder(taskID));
        order.work->savedIn = versionID;
        carryOutAlone(taskID, order);
    }

    /// Orders with a smaller number come too late for the old folder.
    void hand(const QUuid& taskID, const QUuid& newTaskID, quint64 number) {
        const std::scoped_lock turn(mutex);
        if (Files::exists(folder(taskID))) Files::move(folder(taskID), folder(newTaskID));
        done[taskID] = number;
    }

    /// The order that is given takes its time, and the process may end before. Waits for nobody.
    void forgetAtOnce(const QUuid& taskID) {
        const std::unique_lock turn(mutex, std::try_to_lock);
        if (turn) ignoringErrors([&] { Files::remove(record(folder(taskID))); });
    }

    std::optional<UnsavedWork> readAlone(const QUuid& taskID, const Tasks& tasks) {
        const std::scoped_lock turn(mutex);
        return read(taskID, tasks);
    }

    /// Removes what the changes don't need.
    std::optional<UnsavedWork> read(const QUuid& taskID, const Tasks& tasks) const {
        const QString path = folder(taskID);
        UnsavedWork work;
        try {
            work = readRecord(path);
            std::erase_if(work.files, [](const UnsavedFile& file) { return !Paths::isEntryPath(file.path); });
        } catch (const FileError& error) {
            // On a disk in trouble, what can't be examined is not what isn't there.
            if (error.kind() != FileError::Kind::missing) throw;
        }
        if (work.savedIn && tasks.contains(*work.savedIn)) work = {};
        if (work.isDamaged) return work;
        if (work.isEmpty()) {
            ignoringErrors([&] { Files::removeFolder(path, root); });
            return std::nullopt;
        }
        for (const FolderEntry& entry : Files::entries(path)) {
            const auto isIn = [&](const UnsavedFile& file) { return file.path.startsWith(entry.path + u'/'); };
            if (entry.kind != FileKind::folder || std::ranges::any_of(work.files, isIn)) continue;
            ignoringErrors([&] { Files::removeFolder(path + u'/' + entry.path, root); });
        }
        return work;
    }

    /// Removes the folder of a task that has been missing for too long. A file in it tells since when.
    void keepForAWhile(const QString& folder, bool isMissing, Date now, Date past) const {
        const QString marker = folder + u"/task is missing"_s;
        if (!isMissing) return Files::remove(marker);
        if (!Files::exists(folder)) return;
        if (const std::optional<Date> since = Files::modificationDate(marker)) {
            if (*since + RecoveryStore::retention <= past) Files::removeFolder(folder, root);
            return;
        }
        Files::write(marker, {});
        Files::setModificationDate(marker, now);
    }

    static UnsavedWork readRecord(const QString& folder) {
        const QByteArray text = InputFile(record(folder)).readAll(maximumBytes);
        try {
            return fromJson<UnsavedWork>(text);
        } catch (const JsonError&) {
            UnsavedWork rest = damagedUnsavedWork(text, folder);
            if (rest.isEmpty()) throw;
            return rest;
        }
    }

    const QString root;
    std::mutex mutex;
    std::map<QUuid, quint64> done;
};

UnsavedChanges::UnsavedChanges(Clock& clock, QString folder, std::function<Tasks()> tasks)
    : clock_(clock), tasks_(std::move(tasks)), disk_(std::make_shared<Disk>(std::move(folder))) {}

UnsavedChanges::~UnsavedChanges() {
    work_.endAll();
    for (const auto* orders : {&inHand_, &waiting_}) {
        for (const auto& [taskID, order] : *orders) {
            ignoringErrors([&] { disk_->carryOut(taskID, order); });
        }
    }
}

QString UnsavedChanges::folder(const QUuid& taskID) const { return disk_->folder(taskID); }

Async<std::optional<UnsavedWork>> UnsavedChanges::find(QUuid taskID) {
    if (const Order* order = lastOrder(taskID)) {
        co_return order->work && !order->work->isEmpty() ? order->work : std::nullopt;
    }
    co_return co_await inBackground(
        [disk = disk_, taskID, tasks = tasks_()](const std::stop_token&) { return disk->readAlone(taskID, tasks); });
}

void UnsavedChanges::keep(const QUuid& taskID, const UnsavedWork& work) { give(taskID, {.work = work}); }

void UnsavedChanges::forget(const QUuid& taskID) {
    Order order;
    ignoringErrors([&] {
        for (const FolderEntry& entry : Files::entries(folder(taskID))) {
            if (entry.kind == FileKind::folder) order.leftovers.push_back(entry.path);
        }
    });
    disk_->forgetAtOnce(taskID);
    give(taskID, std::move(order));
}

Async<> UnsavedChanges::noteVersion(QUuid taskID, QUuid versionID, quint64 last) {
    Order order;
    if (const Order* const waiting = lastOrder(taskID)) {
        if (waiting->number > last || !waiting->work) co_return;
        order.work = waiting->work;
    }
    order.number = ++lastNumber_;
    co_await inBackground(
        [=, disk = disk_](const std::stop_token&) { disk->noteVersion(taskID, versionID, last, order); });
}

Async<> UnsavedChanges::hand(QUuid taskID, QUuid newTaskID) {
    std::optional<Order> order;
    if (const auto found = inHand_.find(taskID); found != inHand_.end()) order = found->second;
    if (const auto found = waiting_.find(taskID); found != waiting_.end()) {
        order = std::move(found->second);
        waiting_.erase(found);
    }
    const auto work = [disk = disk_, taskID, newTaskID, number = ++lastNumber_](const std::stop_token&) {
        disk->hand(taskID, newTaskID, number);
    };
    const auto done = co_await inBackground(work).result();
    if (order) give(done.error() ? taskID : newTaskID, *order);
    if (done.error()) std::rethrow_exception(done.error());
}

const UnsavedChanges::Order* UnsavedChanges::lastOrder(const QUuid& taskID) const {
    for (const auto* orders : {&waiting_, &inHand_}) {
        if (const auto found = orders->find(taskID); found != orders->end()) return &found->second;
    }
    return nullptr;
}

void UnsavedChanges::give(const QUuid& taskID, Order order) {
    order.number = ++lastNumber_;
    Order& last = waiting_[taskID];
    order.leftovers.insert(order.leftovers.end(), last.leftovers.begin(), last.leftovers.end());
    last = std::move(order);
    if (!work_.isBusy()) work_.start(carryOut());
}

Async<> UnsavedChanges::carryOut() {
    while (!waiting_.empty()) {
        co_await clock_.sleep(delay);
        inHand_ = std::exchange(waiting_, {});
        bool hasFailed = false;
        for (const auto& [taskID, order] : std::map(inHand_)) {
            const auto work = [disk = disk_, taskID, order](const std::stop_token&) { disk->carryOut(taskID, order); };
            const auto done = co_await inBackground(work).result();
            inHand_.erase(taskID);
            if (done.error()) {
                hasFailed = true;
                waiting_.try_emplace(taskID, order);
            }
            if (!done.error() && waiting_.contains(taskID)) continue;
            Q_EMIT written(taskID, done.error());
        }
        if (hasFailed) co_await clock_.sleep(delayAfterFailure);
    }
}

Async<> UnsavedChanges::forgetAllBut(Tasks tasks, std::function<Tasks()> others, RetentionClock& clock) {
    const auto sweep = [=, disk = disk_, now = clock.now(), past = clock.surelyPast()](const std::stop_token&) {
        const std::scoped_lock turn(disk->mutex);
        if (!Files::exists(disk->root)) return;
        std::optional<Tasks> rest;
        for (const FolderEntry& entry : Files::entries(disk->root)) {
            const QUuid id(entry.path);
            if (!tasks.contains(id) && !rest) rest = others();
            const bool isMissing = !tasks.contains(id) && !rest->contains(id);
            ignoringErrors([&] { disk->read(id, tasks); });
            ignoringErrors([&] { disk->keepForAWhile(disk->root + u'/' + entry.path, isMissing, now, past); });
        }
    };
    co_await inBackground(sweep);
}

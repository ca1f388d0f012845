#pragma once

#include "App/RetentionClock.h"
#include "Bundle/Editing/VantleBundleSupplement.h"
#include "Core/Async/AsyncScope.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Time/Clock.h"

#include <QObject>

#include <set>

/// A picture or recording that the user has added to a task.
struct UnsavedFile {
    QString path;  ///< below the task's folder
    VantleBundleSupplementKind kind{};
    Date addedAt;
    bool isUnfinished = false;           ///< a spoken note that is still being recorded, or could not be sealed
    bool mayBeFromLoudspeakers = false;  ///< other programs played sound while the user recorded it
    std::optional<SpokenText> transcript;
    std::optional<qint64> durationMs;  ///< of sound; never stored, but found out again

    void describe(JsonMembers& json);
    bool operator==(const UnsavedFile&) const = default;
};

/// What the user has changed on the page of a task and not saved yet.
struct UnsavedWork {
    Date changedAt;
    std::optional<QString> taskInstruction;  ///< nothing when it is the one of the bundle
    std::optional<QString> workflow;         ///< the same
    std::vector<QString> removedScreenshots;
    std::vector<UnsavedFile> files;
    std::map<QString, QString> correctedWords;  ///< as in VantleBundleDraft
    std::optional<QUuid> savedIn;               ///< the next version of the task; they are saved once that exists
    bool isDamaged = false;                     ///< not all could be read; never stored

    bool isEmpty() const {
        return !taskInstruction && !workflow && removedScreenshots.empty() && files.empty() && correctedWords.empty();
    }
    void describe(JsonMembers& json);
};

/// Keeps on the disk what users change on the pages of their tasks, a moment after each change, so that a crash takes
/// nothing of it. It belongs to one version of a task: each has an identity of its own, and takes its changes along
/// into the trash and back.
///
/// For the interface thread. What still waits to be written is written when this object goes.
class UnsavedChanges : public QObject {
    Q_OBJECT

  public:
    using Tasks = std::set<QUuid>;
    /// `tasks` are those of the library.
    UnsavedChanges(Clock& clock, QString folder, std::function<Tasks()> tasks = [] { return Tasks(); });
    ~UnsavedChanges() override;

    /// The files that are added to a task lie here, each in a folder of its own.
    QString folder(const QUuid& taskID) const;

    /// What was kept; nothing without changes. Of a damaged record, what can still be read. Removes files that nobody
    /// needs any more. Throws a FileError or JsonError when nothing can be read.
    Async<std::optional<UnsavedWork>> find(QUuid taskID);
    void keep(const QUuid& taskID, const UnsavedWork& work);
    /// The changes are saved or discarded. Files that are added from now on stay.
    void forget(const QUuid& taskID);
    /// The last change of all tasks so far
    quint64 lastChange() const { return lastNumber_; }
    /// The changes up to `last` are in this version, which comes into the library next: should the process end right
    /// after that, they are not offered again. Does nothing when there are later ones. Throws when it can't be noted.
    Async<> noteVersion(QUuid taskID, QUuid versionID, quint64 last);
    /// Gives them to another version of the task, which takes them as if they had been made there.
    Async<> hand(QUuid taskID, QUuid newTaskID);
    /// Once at the start: removes leftovers, and what has belonged to none of these tasks for as long as the trash
    /// keeps things: a missing task may come back. The others, such as those in the trash, are asked for in the
    /// background, and only when it matters; when that fails, everything stays.
    Async<> forgetAllBut(Tasks tasks, std::function<Tasks()> others, RetentionClock& clock);

    static constexpr std::chrono::milliseconds delay{500};
    static constexpr std::chrono::seconds delayAfterFailure{5};

  Q_SIGNALS:
    /// Without a failure, all changes of the task are on the disk. After one it tries again by itself.
    void written(const QUuid& taskID, const std::exception_ptr& failure);

  private:
    struct Disk;
    /// What the folder of a task shall become.
    struct Order {
        quint64 number = 0;  ///< later ones count
        std::optional<UnsavedWork> work;
        std::vector<QString> leftovers;  ///< files to be removed
    };

    /// The last one that is not carried out yet; null when there is none.
    const Order* lastOrder(const QUuid& taskID) const;
    void give(const QUuid& taskID, Order order);
    Async<> carryOut();

    Clock& clock_;
    const std::function<Tasks()> tasks_;
    const std::shared_ptr<Disk> disk_;
    quint64 lastNumber_ = 0;
    std::map<QUuid, Order> waiting_;
    std::map<QUuid, Order> inHand_;
    AsyncScope work_;
};

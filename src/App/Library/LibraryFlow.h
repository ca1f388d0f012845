#pragma once

#include "App/Activity.h"
#include "App/Library/WorkbenchSelection.h"
#include "App/Notices.h"
#include "Bundle/Library/TaskLibraryRecovery.h"
#include "Core/Async/AsyncScope.h"

/// What the user does with the tasks of the library. For the interface thread.
class LibraryFlow : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("AppModel has it.")
    /// How many tasks the user is asked about before they go into the trash; 0 when there is no such question.
    Q_PROPERTY(int pendingDeletionCount READ pendingDeletionCount NOTIFY pendingDeletionCountChanged)
    Q_PROPERTY(QStringList pendingDeletionTitles READ pendingDeletionTitles NOTIFY pendingDeletionCountChanged)

  public:
    LibraryFlow(Clock& clock, Activity& activity, Notices& notices, WorkbenchSelection& selection,
                TaskLibraryStore& library, TaskLibraryRecovery& recovery);

    Q_INVOKABLE void toggleTaskPinned(const QUuid& id);
    void moveTasks(bool isPinned, const std::set<qsizetype>& fromOffsets, qsizetype toOffset);
    /// Shows the ZIP in the file manager.
    Q_INVOKABLE void revealTask(const QUuid& id) const;

    /// Asks about a task or, when it is selected, about all selected ones.
    Q_INVOKABLE void requestTaskDeletion(const QUuid& contextTaskID);
    /// Asks about what the user sees selected. When that must wait, it comes as soon as it can, or the user learns why
    /// not.
    void requestSelectedDeletion();
    Q_INVOKABLE void cancelTaskDeletion();
    /// Moves the tasks in question into the trash.
    Q_INVOKABLE void deleteSelectedTasks();
    int pendingDeletionCount() const { return int(taskIDsPendingDeletion_.size()); }
    /// In the order of the library, each with its version.
    QStringList pendingDeletionTitles() const;

  Q_SIGNALS:
    void pendingDeletionCountChanged();
    void pinned(bool isPinned);                 ///< a task is pinned now, or no longer
    void deleting(const std::set<QUuid>& ids);  ///< their files are about to go
    void deleted(int count, bool isPermanent);  ///< so many have gone, into the trash or for good
    void deletedForGood(const std::set<QUuid>& ids);

  private:
    Async<> requestAfterChange();
    void setTaskIDsPendingDeletion(std::set<QUuid> ids);
    void startDeletion(const std::set<QUuid>& ids, bool isPermanent);
    Async<> remove(std::set<QUuid> ids, bool isPermanent);
    /// By the task: why it is still there, or null when it has gone
    using Outcome = std::map<QUuid, std::exception_ptr>;
    Async<Outcome> deletePermanently(std::set<QUuid> ids);
    Async<Outcome> moveToTrash(std::set<QUuid> ids);
    /// Offers to delete those for good that the trash has no room for.
    void endDeletion(const Outcome& outcome, bool isPermanent);

    Clock& clock_;
    Activity& activity_;
    Notices& notices_;
    WorkbenchSelection& selection_;
    TaskLibraryStore& library_;
    TaskLibraryRecovery& recovery_;
    std::set<QUuid> taskIDsPendingDeletion_;
    AsyncScope request_;
    AsyncScope work_;
};

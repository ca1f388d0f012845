#pragma once

#include "App/AppModel.h"
#include "UI/Library/TaskRow.h"
#include "UI/RowList.h"

/// The rows of the task library, and what the user does with them by mouse and keyboard.
///
/// Background jobs without a task come first. They can't be selected. Then follow the pinned tasks and the others, each
/// group in the user's order.
class TaskLibraryRows : public RowList {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(AppModel* app MEMBER app_ WRITE setApp REQUIRED)
    /// The task from which the arrow keys go on, or the recording that is shown while it becomes one; -1 when there is
    /// none. When it goes, the one that takes its place comes, without being selected.
    Q_PROPERTY(int currentIndex READ currentIndex NOTIFY changed)
    Q_PROPERTY(int taskCount READ taskCount NOTIFY changed)
    Q_PROPERTY(int selectedCount READ selectedCount NOTIFY changed)
    /// Why no task can be renamed or pinned now; empty when they can.
    Q_PROPERTY(QString obstacle READ obstacle NOTIFY obstacleChanged)
    /// Why the task that is shown can't be renamed.
    Q_PROPERTY(QString renamingObstacle READ renamingObstacle NOTIFY obstacleChanged)

  public:
    void setApp(AppModel* app);

    /// As in every list of files: Control adds or removes the task, Shift takes all between it and the last one.
    Q_INVOKABLE void select(int index, int modifiers);
    /// The same for the task so many rows below the current one, or as close to that as there are tasks. One step
    /// selects the current one itself when none is selected: after a deletion that is the neighbour.
    Q_INVOKABLE void step(int distance, int modifiers);
    Q_INVOKABLE void selectAll();
    /// Asks first.
    Q_INVOKABLE void deleteSelected();
    int currentIndex() const { return indexOf(current_); }
    int taskCount() const { return rowCount() - firstTask_; }
    int selectedCount() const { return int(selected_.size()); }
    QString obstacle() const;
    QString renamingObstacle() const;
    /// Of all rows; those of background jobs have none.
    Q_INVOKABLE QStringList titles() const;
    Q_INVOKABLE bool isTask(int index) const { return index >= firstTask_ && index < rowCount(); }

    Q_INVOKABLE bool canMove(int index) const;
    /// The row above which a task lands that is dropped above `index`: a task stays in its group.
    Q_INVOKABLE int dropIndex(int draggedIndex, int index) const;
    /// Moves the task there, and with it the other selected ones of its group when it is selected.
    Q_INVOKABLE void drop(int draggedIndex, int index);

  Q_SIGNALS:
    void changed();
    void obstacleChanged();
    /// Another task or recording is the current one.
    void currentChanged();

  private:
    struct Group {
        bool isPinned = false;
        int begin = 0;
        int end = 0;
    };

    void refresh();
    void followSelection();
    BackgroundJobRow rowOf(const BackgroundWorkJob& job, bool hasResultInLibrary) const;
    /// Makes no row anew: people hold down the keys that lead through thousands of tasks.
    void showSelection();
    /// Among the `next` rows, also when it is not there itself; -1 when there is none.
    int placeOfCurrent(const std::vector<Row>& next) const;
    /// That a recording has become whose row is still there; null when there is none.
    QUuid taskInPlaceOfRecording(const std::set<QUuid>& taskIDs) const;
    void endChange(const QUuid& currentBefore);
    Group groupOf(int index) const;

    AppModel* app_ = nullptr;
    int firstTask_ = 0;
    QSet<QUuid> selected_;  ///< as the rows show it
    QUuid anchor_;          ///< where a range begins
    QUuid current_;
    QUuid chosen_;  ///< while the user selects it or takes it out: the keyboard stays there
};

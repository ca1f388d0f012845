#pragma once

#include "App/AppModel.h"
#include "UI/Detail/PackagingStatus.h"
#include "UI/Detail/TaskBundleDetailViewModel.h"

/// What the right side of the task library shows. It looks at the disk only when the library or the selection changes.
class DetailPane : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(AppModel* app MEMBER app_ WRITE setApp REQUIRED)
    Q_PROPERTY(Kind kind READ kind NOTIFY changed)
    /// What stands in place of a task or recording
    Q_PROPERTY(QString symbol READ symbol NOTIFY changed)
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(QString description READ description NOTIFY changed)
    Q_PROPERTY(TaskBundleDetailViewModel* task READ task NOTIFY changed)
    /// The user is in the middle of a word that an input method composes: its field must stay
    Q_PROPERTY(bool isComposing MEMBER isComposing_ WRITE setComposing)
    Q_PROPERTY(PackagingStatus packaging MEMBER packaging_ NOTIFY changed)

  public:
    enum class Kind {
        Packaging,  ///< a recording that is becoming a task
        SeveralTasks,
        Task,
        MissingBundle,  ///< the task is there, but not its file
        EmptyLibrary,
        NothingSelected,
    };
    Q_ENUM(Kind)

    /// What becomes of the changes on a page that is left.
    enum class EditsEnd { Save, Discard, KeepForLater };
    Q_ENUM(EditsEnd)

    static Kind choose(const WorkbenchSelection& selection, const TaskLibraryStore& tasks);

    void setApp(AppModel* app);
    void setComposing(bool isComposing);
    Kind kind() const { return kind_; }
    TaskBundleDetailViewModel* task() const { return task_.get(); }
    QString symbol() const;
    QString title() const;
    QString description() const;

    /// The answer to what the notices ask. What had to wait goes on.
    Q_INVOKABLE void finishEdits(EditsEnd end);
    /// The user sees the task: the result of its background job is no longer new.
    Q_INVOKABLE void markTaskDisplayed() const;

  Q_SIGNALS:
    /// Something else comes. The view of the last task or recording ends before the next one is in the properties.
    /// With `goesOn` it is another version of the same task, and the user goes on where they are.
    void left(bool goesOn);
    void changed();

  private:
    void refresh();
    void refreshPackaging();
    /// The page may still use it when it closes, but by then it does nothing more.
    struct Leave {
        void operator()(TaskBundleDetailViewModel* task) const {
            task->endWork();
            task->deleteLater();
        }
    };
    using Page = std::unique_ptr<TaskBundleDetailViewModel, Leave>;
    Page open(const VantleTaskRecord& task);
    /// Makes the next version of the shown task. What is selected meanwhile comes when it is there.
    Async<> save(VantleBundleDraft draft, QUuid id, TaskBundleChanges::Then then);
    /// Reads this version of the shown task. Until then the user goes on writing on the page that is there.
    void prepare(const QUuid& nextID);
    /// Reads the file of the shown task again, with what the user has written.
    void reopen();
    void showNext();
    void noteEdits();
    /// What the application does, as far as it matters to the page.
    void tellPage();

    AppModel* app_ = nullptr;
    Kind kind_{};
    QUuid shownID_;  ///< the task or the recording
    Page task_;
    Page next_;  ///< takes the place of `task_` when it is read
    bool isComposing_ = false;
    QUuid revisedID_;  ///< the task that is being saved
    PackagingStatus packaging_;
    AsyncScope work_;
};

#pragma once

#include "App/Activity.h"
#include "App/Library/NewTaskNames.h"
#include "App/Library/UnsavedChanges.h"
#include "App/Library/WorkbenchSelection.h"
#include "App/Notices.h"
#include "Bundle/Editing/VantleBundleDraft.h"
#include "Bundle/Library/TaskLibraryStore.h"
#include "Core/Async/AsyncScope.h"

/// Saves changed work bundles as new tasks, and keeps the old ones. A new name is such a change, too. For the interface
/// thread.
class RevisionFlow : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("AppModel has it.")
    /// Whether the user is asked for a new name of the selected task, and what is typed there.
    Q_PROPERTY(bool isShowingRenameSheet READ isShowingRenameSheet NOTIFY renameSheetChanged)
    Q_PROPERTY(QString renameDraft READ renameDraft WRITE setRenameDraft NOTIFY renameSheetChanged)
    Q_PROPERTY(bool hasRenameDraft READ hasRenameDraft NOTIFY renameSheetChanged)

  public:
    /// All work is done in `temporaryFolder`; changes that are not saved yet are kept in `unsavedFolder`, and names in
    /// the settings.
    RevisionFlow(Clock& clock, Settings& settings, QString temporaryFolder, QString unsavedFolder, Activity& activity,
                 Notices& notices, WorkbenchSelection& selection, TaskLibraryStore& library);

    /// Returns the new task, which is selected if the old one still was; what was kept of the changes goes. Fails with
    /// a VantleTaskRevisionSaveError while another one is being saved, and with what writing a revision throws.
    Async<VantleTaskRecord> saveTaskRevision(VantleBundleDraft draft, QUuid sourceTaskID,
                                             std::optional<VantleTaskTitleOrigin> titleOrigin = {});

    UnsavedChanges& unsavedChanges() { return unsavedChanges_; }

    /// Makes a version with this name as soon as the library allows, if need be after the next start. Versions that are
    /// made until then come first: the name is for the last one. A blank or unchanged name changes nothing.
    Q_INVOKABLE void renameTask(const QUuid& id, const QString& title);
    /// The name that the task does not have yet; null when there is none.
    const QString* newName(const QUuid& id) const { return newNames_.find(id); }
    /// Makes these versions, one after the other. For the start: some may have waited since the last one.
    void saveNewNames();

    Q_INVOKABLE void beginRenameSelectedTask();
    Q_INVOKABLE void commitRename();
    Q_INVOKABLE void cancelRename();
    bool isShowingRenameSheet() const { return isShowingRenameSheet_; }
    const QString& renameDraft() const { return renameDraft_; }
    bool hasRenameDraft() const;
    void setRenameDraft(const QString& text);

  Q_SIGNALS:
    void renameSheetChanged();
    void newNamesChanged();
    /// The user is about to see the second task in place of the first, of which it is the next version.
    void succeeding(const QUuid& shownID, const QUuid& nextID);
    void shownTaskRevised();             ///< the user looks at the new task in place of the old one
    void revised(const QString& title);  ///< there is a new task of this name beside the old one

  private:
    Async<> saveNewNamesLater();
    Async<> rename(QUuid id, QString title);
    void forgetNewName(const QUuid& id, const QString& title);
    /// `savedChange` is the last one that the draft has from UnsavedChanges, if it has any.
    Async<VantleTaskRecord> add(VantleBundleDraft draft, std::optional<VantleTaskTitleOrigin> titleOrigin,
                                std::optional<quint64> savedChange = {});
    void show(const VantleTaskRecord& task, const QUuid& sourceID);
    void showRenameSheet(bool isShown);

    Clock& clock_;
    const QString temporaryFolder_;
    Activity& activity_;
    Notices& notices_;
    WorkbenchSelection& selection_;
    TaskLibraryStore& library_;
    UnsavedChanges unsavedChanges_;
    NewTaskNames newNames_;
    bool isShowingRenameSheet_ = false;
    QUuid renamedTaskID_;  ///< a recording that has become a task may be selected meanwhile
    QString renameDraft_;
    AsyncScope waiting_;
    AsyncScope work_;
};

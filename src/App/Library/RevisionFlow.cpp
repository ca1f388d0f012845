#include "App/Library/RevisionFlow.h"

#include "App/Library/VantleTaskRevisionSaveError.h"
#include "Bundle/Archive/MessageAboutBundle.h"
#include "Bundle/Editing/VantleBundleRevisionWriter.h"
#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Bundle/Library/TaskLibraryError.h"
#include "Core/Async/Background.h"
#include "Core/Async/NextSignal.h"
#include "Core/Files/ScratchFolder.h"
#include "Core/Text/AppText.h"
#include "Core/Text/WhiteSpace.h"
#include "Core/Uuid.h"

namespace {

QString cannotRename() { return AppText::bilingual(u"无法重命名", u"Could Not Rename"); }

}  // namespace

RevisionFlow::RevisionFlow(Clock& clock, Settings& settings, QString temporaryFolder, QString unsavedFolder,
                           Activity& activity, Notices& notices, WorkbenchSelection& selection,
                           TaskLibraryStore& library)
    : clock_(clock),
      temporaryFolder_(std::move(temporaryFolder)),
      activity_(activity),
      notices_(notices),
      selection_(selection),
      library_(library),
      unsavedChanges_(clock, std::move(unsavedFolder), [&library] { return library.taskIDs(); }),
      newNames_(settings) {
    connect(&library, &TaskLibraryStore::revised, this, [this](const QUuid& sourceID, const QUuid& revisionID) {
        newNames_.hand(sourceID, revisionID);
        Q_EMIT newNamesChanged();
    });
}

Async<VantleTaskRecord> RevisionFlow::saveTaskRevision(VantleBundleDraft draft, QUuid sourceTaskID,
                                                       std::optional<VantleTaskTitleOrigin> titleOrigin) {
    if (activity_.state().isSavingRevision || activity_.isPackaging()) {
        throw VantleTaskRevisionSaveError::libraryMutationBusy();
    }
    const QUuid& bundleID = draft.source().manifest.bundleID;
    if (bundleID != sourceTaskID) throw VantleTaskRevisionSaveError::sourceIdentityMismatch(sourceTaskID, bundleID);
    if (!library_.find(sourceTaskID)) throw TaskLibraryError::taskNotFound(sourceTaskID);
    activity_.set(&Activity::State::isSavingRevision, true);
    const auto end = qScopeGuard([this] { activity_.set(&Activity::State::isSavingRevision, false); });
    const VantleTaskRecord task = co_await add(std::move(draft), titleOrigin, unsavedChanges_.lastChange());
    show(task, sourceTaskID);
    unsavedChanges_.forget(sourceTaskID);
    co_return task;
}

void RevisionFlow::renameTask(const QUuid& id, const QString& title) {
    const VantleTaskRecord* task = library_.find(id);
    const QString name = Text::trimmed(title);
    if (!task || name.isEmpty() || (name == Text::trimmed(task->title) && !newName(id))) return;
    try {
        newNames_.add(id, name);
    } catch (const std::exception&) {
        notices_.present(std::current_exception(), cannotRename());
        return;
    }
    Q_EMIT newNamesChanged();
    saveNewNames();
}

void RevisionFlow::saveNewNames() {
    if (newNames_.all().empty() || library_.loadFailure()) return;  // their tasks may come back
    if (!activity_.canMutateTaskLibraryStructure()) {
        if (!waiting_.isBusy()) waiting_.start(saveNewNamesLater());
        return;
    }
    const auto [id, name] = newNames_.all().front();
    const VantleTaskRecord* task = library_.find(id);
    if (task && name != Text::trimmed(task->title)) {
        activity_.set(&Activity::State::isSavingRevision, true);
        work_.start(rename(id, name));
    } else {
        forgetNewName(id, name);
        saveNewNames();
    }
}

Async<> RevisionFlow::saveNewNamesLater() {
    while (!activity_.canMutateTaskLibraryStructure()) co_await nextSignal(activity_, &Activity::changed);
    saveNewNames();
}

Async<> RevisionFlow::rename(QUuid id, QString title) {
    const auto end = qScopeGuard([this] { activity_.set(&Activity::State::isSavingRevision, false); });
    try {
        const std::optional<QString> zipPath = library_.zipPath(id);
        if (!zipPath) throw TaskLibraryError::bundleMissing(VantleTaskRecord::archiveName(id));
        const auto bundle = co_await inBackground([path = *zipPath, folder = temporaryFolder_](std::stop_token stop) {
            return std::make_shared<VantleBundleInspection>(VantleBundleInspector(folder).inspect(path, stop));
        });
        const auto obstacle = bundle->capabilities[VantleBundleCapability::createRevision].unavailableReason;
        if (obstacle) throw Error(userFacingCapabilityReason(*obstacle));
        VantleBundleDraft draft(bundle);
        draft.setTitle(title);
        const VantleTaskRecord task = co_await add(std::move(draft), VantleTaskTitleOrigin::userProvided);
        forgetNewName(task.id, title);
        // When they can't go along, the old version still offers them.
        co_await unsavedChanges_.hand(id, task.id).result();
        show(task, id);
    } catch (const CancelledError&) {
        throw;
    } catch (const std::exception&) {
        forgetNewName(id, title);
        notices_.post(cannotRename(), messageAboutBundle(title, std::current_exception()));
    }
    saveNewNames();
}

void RevisionFlow::forgetNewName(const QUuid& id, const QString& title) {
    const QString* name = newName(id);
    if (!name || *name != title) return;  // the user has given another one meanwhile
    newNames_.forget(id);
    Q_EMIT newNamesChanged();
}

Async<VantleTaskRecord> RevisionFlow::add(VantleBundleDraft draft, std::optional<VantleTaskTitleOrigin> titleOrigin,
                                          std::optional<quint64> savedChange) {
    const QUuid sourceID = draft.source().manifest.bundleID;
    const QString sourceSHA256 =
        co_await inBackground([draft](const std::stop_token&) { return draft.source().archiveSHA256(); });
    if (!library_.hasWritten(sourceID, sourceSHA256)) draft.tellAnew();
    const auto staging = std::make_shared<ScratchFolder>(
        temporaryFolder_ + QStringLiteral("/Brivanta-Revision-Staging-") + uuidText(QUuid::createUuid()));
    const auto revision = co_await inBackground(
        [&clock = clock_, temporary = temporaryFolder_, draft = std::move(draft), staging](std::stop_token stop) {
            return VantleBundleRevisionWriter(clock, temporary).write(draft, staging->path(), stop);
        });
    // When it can't be noted, they may be offered again.
    if (savedChange) co_await unsavedChanges_.noteVersion(sourceID, revision.bundleID, *savedChange).result();
    co_await library_.recoveryTransactionEnd();
    co_return co_await library_.saveDerivedBundle(revision, sourceID, titleOrigin);
}

void RevisionFlow::show(const VantleTaskRecord& task, const QUuid& sourceID) {
    if (selection_.shownTaskID() == sourceID) {
        Q_EMIT succeeding(sourceID, task.id);
        selection_.selectOnly(task.id);
        Q_EMIT shownTaskRevised();
    }
    Q_EMIT revised(task.title);
}

void RevisionFlow::beginRenameSelectedTask() {
    const VantleTaskRecord* task = library_.find(selection_.selectedTaskID().value_or(QUuid()));
    if (!task || !activity_.canMutateTaskLibraryStructure()) return;
    renamedTaskID_ = task->id;
    setRenameDraft(task->title);  // the sheet selects the text that it finds as it opens
    showRenameSheet(true);
}

void RevisionFlow::commitRename() {
    if (!hasRenameDraft()) return;
    showRenameSheet(false);
    renameTask(renamedTaskID_, renameDraft_);
}

void RevisionFlow::cancelRename() { showRenameSheet(false); }

bool RevisionFlow::hasRenameDraft() const { return !Text::isBlank(renameDraft_); }

void RevisionFlow::setRenameDraft(const QString& text) {
    if (text == renameDraft_) return;
    renameDraft_ = text;
    Q_EMIT renameSheetChanged();
}

void RevisionFlow::showRenameSheet(bool isShown) {
    if (isShown == isShowingRenameSheet_) return;
    isShowingRenameSheet_ = isShown;
    Q_EMIT renameSheetChanged();
}

#include "UI/Detail/DetailPane.h"

#include "Core/Text/AppText.h"
#include "Style/ScreenReader.h"

DetailPane::Kind DetailPane::choose(const WorkbenchSelection& selection, const TaskLibraryStore& tasks) {
    if (selection.shouldShowPackagingPreview()) return Kind::Packaging;
    if (selection.selectedTaskIDs().size() > 1) return Kind::SeveralTasks;
    const auto selected = selection.selectedTaskID();
    if (selected && tasks.find(*selected)) return tasks.zipPath(*selected) ? Kind::Task : Kind::MissingBundle;
    return tasks.records().empty() ? Kind::EmptyLibrary : Kind::NothingSelected;
}

void DetailPane::setApp(AppModel* app) {
    app_ = app;
    connect(&app->tasks(), &TaskLibraryStore::recordsChanged, this, &DetailPane::refresh);
    connect(app->selection(), &WorkbenchSelection::changed, this, &DetailPane::refresh);
    connect(app->jobs(), &BackgroundJobs::changed, this, &DetailPane::refreshPackaging);
    connect(app->processing(), &CaptureProcessing::progressChanged, this, &DetailPane::refreshPackaging);
    connect(app->activity(), &Activity::changed, this, &DetailPane::tellPage);
    connect(app->organizing(), &SemanticRevisionFlow::changed, this, &DetailPane::tellPage);
    connect(app->revisions(), &RevisionFlow::revised, this, [this](const QString& title) {
        if (task_) task_->changes()->announceRevision(title);
    });
    refresh();
}

void DetailPane::refresh() {
    const WorkbenchSelection& selection = *app_->selection();
    const Kind kind = choose(selection, app_->tasks());
    const QUuid shownID = kind == Kind::Packaging ? selection.packagingPreview()->id : selection.shownTaskID();
    if (kind != kind_ || shownID != shownID_) {
        Q_EMIT left();
        task_.reset();
        app_->activity()->set(&Activity::State::isEditing, false);
    }
    kind_ = kind;
    shownID_ = shownID;
    if (kind_ == Kind::Task && !task_) open(*app_->tasks().find(shownID_));
    refreshPackaging();
    Q_EMIT changed();
}

void DetailPane::open(const VantleTaskRecord& task) {
    const auto save = [this, id = task.id](VantleBundleDraft draft, TaskBundleChanges::Then then) {
        return work_.run([=, this]() -> Async<> {
            const VantleTaskRecord saved = co_await app_->revisions()->saveTaskRevision(draft, id);
            const bool isUndisturbed = app_->selection()->shownTaskID() == saved.id;
            if (isUndisturbed && then) then();
        });
    };
    task_.reset(
        new TaskBundleDetailViewModel(app_->clock(), app_->revisions()->unsavedChanges(), task,
                                      *app_->tasks().zipPath(task.id), app_->folders().temporary(), save,
                                      std::bind_front(&NoteTranscription::transcribe, &app_->noteTranscription())));
    connect(task_->changes(), &TaskBundleChanges::changed, this,
            [this] { app_->activity()->set(&Activity::State::isEditing, task_ && task_->changes()->isEditing()); });
    tellPage();
}

void DetailPane::tellPage() {
    if (!task_) return;
    const Activity& activity = *app_->activity();
    TaskBundleChanges& page = *task_->changes();
    page.set(&TaskPageState::isOrganizing, app_->organizing()->isOrganizing());
    page.set(&TaskPageState::isRecording, activity.isRecording());
    page.set(&TaskPageState::isPackaging, activity.isPackaging());
    page.set(&TaskPageState::isSavingRevision, activity.state().isSavingRevision);
    page.set(&TaskPageState::canChangeLibrary, activity.canMutateTaskLibraryStructure());
}

void DetailPane::finishEdits(EditsEnd end) {
    const TaskBundleChanges::Then then = app_->notices()->afterEdits();
    app_->notices()->dismiss();
    if (!then) return;
    if (!task_ || !task_->changes()->isEditing()) return then();  // saved meanwhile
    TaskBundleChanges& changes = *task_->changes();
    switch (end) {
        case EditsEnd::Save:
            return changes.save([this, then] {
                const QUuid saved = app_->selection()->shownTaskID();
                then();
                // Its page would have said so.
                if (app_->selection()->shownTaskID() != saved)
                    ScreenReader::say(AppText::bilingual(u"改动已保存。", u"Changes saved."));
            });
        case EditsEnd::KeepForLater:
            return changes.putAside(then);
        case EditsEnd::Discard:
            changes.discardChanges();
            return then();
    }
}

void DetailPane::refreshPackaging() {
    if (kind_ != Kind::Packaging) return;
    const InitialWorkBundlePreview& recording = *app_->selection()->packagingPreview();
    const CaptureProcessing& processing = *app_->processing();
    packaging_ =
        PackagingStatus::of(recording, app_->jobs()->find(recording.id), processing.message(), processing.progress());
    Q_EMIT changed();
}

QString DetailPane::symbol() const {
    const bool isAboutTasks = kind_ == Kind::SeveralTasks || kind_ == Kind::MissingBundle;
    return isAboutTasks ? QStringLiteral("shippingbox.and.arrow.backward") : QStringLiteral("doc.zipper");
}

QString DetailPane::title() const {
    switch (kind_) {
        case Kind::SeveralTasks:
            return AppText::bilingual(u"已选择多个工作包", u"Multiple Work Bundles Selected");
        case Kind::MissingBundle:
            return AppText::bilingual(u"找不到这个工作包", u"Work Bundle Not Found");
        case Kind::EmptyLibrary:
            return AppText::bilingual(u"还没有工作包", u"No Work Bundles Yet");
        case Kind::NothingSelected:
            return AppText::bilingual(u"选择一个工作包", u"Select a Work Bundle");
        default:
            return {};
    }
}

QString DetailPane::description() const {
    switch (kind_) {
        case Kind::SeveralTasks:
            return AppText::bilingual(u"可以一起移到废纸篓，其他操作需要只选择一个工作包。",
                                      u"Move them to the Trash together, or select one work bundle for other actions.");
        case Kind::MissingBundle:
            return AppText::bilingual(u"工作包文件可能被移动了。原记录仍保留在列表中。",
                                      u"The bundle file may have moved. Its library record is still preserved.");
        case Kind::NothingSelected:
            return AppText::bilingual(
                u"查看并修改这个工作包里的截图、录音和文字说明。",
                u"Review and edit the screenshots, audio, and written instructions in this work bundle.");
        default:
            return {};
    }
}

void DetailPane::markTaskDisplayed() const {
    // On a full disk it stays new, which costs nobody anything
    ignoringErrors([&] { app_->jobs()->markBackgroundResultDisplayed(shownID_); });
}

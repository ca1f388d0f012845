#include "UI/Detail/DetailPane.h"

#include "Bundle/Library/TaskLibraryError.h"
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
    connect(app->aiDataSharingConsent(), &AIDataSharingConsentController::questionChanged, this,
            &DetailPane::refreshPackaging);
    connect(app->activity(), &Activity::changed, this, &DetailPane::tellPage);
    connect(app->organizing(), &SemanticRevisionFlow::changed, this, &DetailPane::tellPage);
    // With a new name. What is changed on the page comes with save().
    connect(app->revisions(), &RevisionFlow::succeeding, this, [this](const QUuid& shownID, const QUuid& nextID) {
        if (task_ && shownID == shownID_ && shownID != revisedID_) prepare(nextID);
    });
    connect(app->revisions(), &RevisionFlow::revised, this, [this](const QString& title) {
        const Page& page = next_ ? next_ : task_;
        if (page && shownID_ != revisedID_) page->changes()->announceRevision(title);
    });
    // Queued: the next version of a task may come with changes of its own.
    const auto goOn = [this] {
        if (app_->notices()->isAboutEdits() && !app_->activity()->isEditing()) finishEdits(EditsEnd::Save);
    };
    connect(app->activity(), &Activity::changed, this, goOn, Qt::QueuedConnection);
    refresh();
}

void DetailPane::refresh() {
    const WorkbenchSelection& selection = *app_->selection();
    const Kind kind = choose(selection, app_->tasks());
    const QUuid shownID = kind == Kind::Packaging ? selection.packagingPreview()->id : selection.shownTaskID();
    const bool isBeingSaved = task_ && shownID_ == revisedID_ && task_->changes()->isEditing();
    if (isBeingSaved && kind == Kind::Task) return;  // see save()
    const bool isWrittenOn = task_ && shownID == shownID_ && task_->changes()->isEditing();
    if (isWrittenOn && kind == Kind::MissingBundle) return;  // what the user has written must not go with the file
    if (next_ && kind == Kind::Task) {
        if (shownID == next_->taskID()) return;
        if (shownID == shownID_) return prepare(shownID);
    }
    if (kind != kind_ || shownID != shownID_) {
        Q_EMIT left(false);
        next_.reset();
        task_.reset();
        noteEdits();
    }
    kind_ = kind;
    shownID_ = shownID;
    if (kind_ == Kind::Task && !task_) {
        task_ = open(*app_->tasks().find(shownID_));
        tellPage();
    }
    refreshPackaging();
    Q_EMIT changed();
}

DetailPane::Page DetailPane::open(const VantleTaskRecord& task) {
    const auto save = [this, id = task.id](VantleBundleDraft draft, TaskBundleChanges::Then then) {
        return work_.run(this->save(std::move(draft), id, std::move(then)));
    };
    const auto isWrittenHere = [this, id = task.id](const QString& sha256) {
        return app_->tasks().hasWritten(id, sha256);
    };
    Page page(
        new TaskBundleDetailViewModel(app_->clock(), app_->revisions()->unsavedChanges(), task,
                                      *app_->tasks().zipPath(task.id), isWrittenHere, app_->folders().temporary(), save,
                                      std::bind_front(&NoteTranscription::transcribe, &app_->noteTranscription())));
    // What QML has got from it would keep the work bundle open and its pictures on the disk. By then the view is gone.
    const auto dropValues = [this] {
        if (QQmlEngine* const engine = qmlEngine(this)) engine->collectGarbage();
    };
    connect(page.get(), &QObject::destroyed, this, dropValues, Qt::QueuedConnection);
    connect(page->changes(), &TaskBundleChanges::changed, this, &DetailPane::noteEdits);
    connect(page->changes(), &TaskBundleChanges::reopening, this, &DetailPane::reopen);
    return page;
}

Async<> DetailPane::save(VantleBundleDraft draft, QUuid id, TaskBundleChanges::Then then) {
    revisedID_ = id;
    auto result = co_await app_->revisions()->saveTaskRevision(std::move(draft), id).result();
    revisedID_ = {};
    if (result.error()) refresh();
    const VantleTaskRecord saved = result.take();
    const QUuid selected = app_->selection()->shownTaskID();
    if (task_ && shownID_ == id && (selected == saved.id || selected == id)) {
        prepare(selected);
        if (next_) next_->changes()->announceRevision(saved.title);
    } else {
        refresh();
    }
    const bool goesOnWriting = next_ && task_->changes()->hasUnsavedChanges();
    if (selected == saved.id && !goesOnWriting && then) then();
}

void DetailPane::noteEdits() {
    Activity& activity = *app_->activity();
    activity.set(&Activity::State::isSavingEdits, task_ && task_->changes()->isSavedSoon());
    activity.set(&Activity::State::isEditing, task_ && task_->changes()->isEditing());
    activity.set(&Activity::State::readOnlyReason, task_ ? task_->readOnlyReason() : QString());
}

void DetailPane::prepare(const QUuid& nextID) {
    const VantleTaskRecord* task = app_->tasks().find(nextID);
    if (!task || !app_->tasks().zipPath(nextID)) return refresh();
    next_ = open(*task);
    connect(next_.get(), &TaskBundleDetailViewModel::changed, this, &DetailPane::showNext);
    task_->changes()->set(&TaskPageState::isBeingReplaced, true);
}

void DetailPane::reopen() {
    if (app_->tasks().zipPath(shownID_)) return prepare(shownID_);
    task_->changes()->stay(TaskLibraryError::bundleMissing(task_->title()).message());
}

void DetailPane::setComposing(bool isComposing) {
    isComposing_ = isComposing;
    // Queued: the word is in the text by then.
    QMetaObject::invokeMethod(this, &DetailPane::showNext, Qt::QueuedConnection);
}

void DetailPane::showNext() {
    using LoadState = TaskBundleDetailViewModel::LoadState;
    const LoadState state = next_ ? next_->loadState() : LoadState::Loading;
    if (isComposing_ || (state != LoadState::Loaded && state != LoadState::Failed)) return;
    next_->disconnect(this);
    if (state == LoadState::Failed && next_->taskID() == shownID_) {
        task_->changes()->stay(next_->loadErrorMessage());
        return next_.reset();
    }
    Q_EMIT left(true);
    next_->changes()->goOnFrom(*task_->changes());
    task_ = std::move(next_);
    shownID_ = task_->taskID();
    tellPage();
    noteEdits();
    Q_EMIT changed();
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
    const BackgroundWorkJob* const job = app_->jobs()->find(recording.id);
    const bool isOrganizing = job && job->phase == BackgroundWorkJob::Phase::organizing;
    const QString waiting = isOrganizing ? app_->aiDataSharingConsent()->waitingMessage() : QString();
    packaging_ =
        PackagingStatus::of(recording, job, waiting.isEmpty() ? processing.message() : waiting, processing.progress());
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

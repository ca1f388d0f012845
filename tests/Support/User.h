#pragma once

#include "Support/Belongings.h"
#include "Support/ModelProvider.h"
#include "Support/WavFile.h"
#include "UI/Detail/DetailPane.h"

#include <random>

/// What a user can do, by way of what the windows call. Each function leaves the choice between the user's things, and
/// what goes wrong, to chance.
class User {
  public:
    User(const TemporaryFolder& home, Diary& diary, ModelProvider& provider, std::uint32_t seed)
        : app_(home),
          diary_(diary),
          provider_(provider),
          picture_(home.path("picture.png")),
          sound_(home.write("sound.wav", wavFile(5000))),
          random_(seed),
          seed_(seed) {
        QImage(20, 10, QImage::Format_RGB32).save(picture_);
        provider_.choose(app_.settings(), app_.apiKeys);
        app_.equipment.acts["screen.start"] = [this]() -> Async<> {
            const CaptureSessionResult made = app_.narrated(QUuid(Paths::fileName(app_.equipment.folder)));
            app_.equipment.assets = {{"screen", made.assets}};
            app_.equipment.narration = made.audioPath;
            co_return;
        };
        app_.equipment.firstLook.assetRefs = app_.equipment.lastLook.assetRefs = {QStringLiteral("picture-1")};
        sitDown();
    }

    AppModel& model() { return *app_.model; }
    std::size_t below(std::size_t count) { return random_() % count; }
    const auto& oneOf(const auto& things) { return things[below(std::size(things))]; }

    QString newText() { return QStringLiteral("%1 of %2").arg(++texts_).arg(seed_); }

    static void wait(std::size_t milliseconds) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(milliseconds);
        waitUntil([&] { return std::chrono::steady_clock::now() >= end; });
    }

    /// Throws when anything is missing.
    void takeStock() {
        const QStringList lost = ::takeStock(app_, diary_);
        if (!lost.isEmpty()) throw std::runtime_error("Lost: " + lost.join(QStringLiteral(", ")).toStdString());
    }

    void record() {
        static const std::string calls[] = {"screen.start", "microphone.start", "screen.stop", "microphone.stop",
                                            "clipboard.stop"};
        app_.equipment.failures.clear();
        if (below(4) == 0) app_.equipment.failures[oneOf(calls)] = QStringLiteral("It is gone.");
        model().recording()->startSession();
        waitUntil([this] { return !model().activity()->isPreparing(); });
    }

    void endRecording() {
        const CaptureChannel lost = below(2) ? CaptureChannel::microphone : CaptureChannel::screen;
        if (below(4) == 0) {
            app_.equipment.report.coreFailure({lost, QStringLiteral("It is gone.")});
        } else {
            model().recording()->toggleSession();
        }
        waitUntil([this] { return !model().activity()->isRecording() && !model().activity()->isFinishing(); });
    }

    void decideAboutRecording() {
        NamingFlow& naming = *model().naming();
        naming.setNewTaskNameDraft(newText());
        switch (below(8)) {
            case 0:
                return naming.abandon();
            case 1:
                return naming.rerecord();
            default:
                return naming.confirmNewTaskName();
        }
    }

    /// What was left lying.
    void carryOn() {
        const auto& recordings = model().unfinishedRecordings()->pendingTranscriptions();
        const auto& jobs = model().jobs()->all();
        if (!recordings.empty()) {
            model().naming()->resumePendingTranscription(oneOf(recordings).id);
        } else if (!jobs.empty()) {
            model().worker()->resumeBackgroundJob(QUuid(oneOf(jobs).id));
        }
    }

    void edit() {
        if (!choose()) return;
        const QPointer<TaskBundleDetailViewModel> page = pane_->task();
        waitUntil([&] { return !page || page->loadState() > TaskBundleDetailViewModel::LoadState::Loading; });
        if (!page) return;
        TaskBundleChanges& changes = *page->changes();
        if (!changes.property("earlierChanges").toString().isEmpty()) {
            below(2) ? changes.takeUpEarlierChanges() : changes.discardEarlierChanges();
        }
        if (!changes.obstacles().change.isEmpty()) return;
        const QUuid old = chosen();
        const QString text = newText();
        const std::size_t change = below(4);
        if (change == 0) add(*page, picture_, VantleBundleSupplementKind::screenshot);
        if (change == 1) add(*page, sound_, VantleBundleSupplementKind::audio);
        if (change == 2) removePicture(*page);
        if (change == 3) {
            diary_.note(QStringLiteral("typed"), QUuid::createUuid(), text);
            changes.updateTaskInstruction(text);
        }
        wait(below(10));
        if (!page) return;
        changes.save();
        waitUntil([&] { return !page || !changes.isSaving(); });
        if (page && changes.hasUnsavedChanges()) changes.discardChanges();
        const bool isSaved = chosen() != old && !chosen().isNull();
        if (change == 3 && isSaved) diary_.note(QStringLiteral("instruction"), chosen(), text);
    }

    void rename() {
        if (choose()) model().revisions()->renameTask(chosen(), newText());
    }
    void pin() {
        if (choose()) model().library()->toggleTaskPinned(chosen());
    }

    void organize() {
        if (!choose()) return;
        model().organizing()->organizeTaskWithAI(chosen());
    }

    void deliver() {
        if (!choose()) return;
        model().delivery()->copyDispatchRequest(chosen());
        wait(below(100));
        if (model().delivery()->isConfirmingNoNarrationCopy()) model().delivery()->answerNoNarrationCopy(true);
    }

    void remove() {
        if (!choose()) return;
        model().library()->requestTaskDeletion(chosen());
        model().library()->deleteSelectedTasks();
    }

    void restore() {
        const auto& entries = model().trash()->recoveryEntries();
        if (!entries.empty()) model().trash()->restoreRecoveryEntry(QUuid(oneOf(entries).id));
    }
    void lookIntoTrash() {
        const auto& entries = model().trash()->recoveryEntries();
        if (!entries.empty()) model().trash()->materializeRecoveryPreview(QUuid(oneOf(entries).id));
        wait(below(100));
        if (below(2)) model().trash()->closeRecoveryPreview();
    }
    /// One entry of the trash and perhaps some more.
    void deleteForGood() {
        const auto& entries = model().trash()->recoveryEntries();
        if (entries.empty() || !app_.isAtRest()) return;
        takeStock();
        std::set<QUuid> ids{oneOf(entries).id};
        for (const RecoveryEntrySummary& entry : entries) {
            if (below(5) == 0) ids.insert(entry.id);
        }
        for (const RecoveryEntryHead& entry : RecoveryEntries(app_.folders.recoveryTrash()).all()) {
            if (ids.contains(entry.summary.id))
                diary_.note(QStringLiteral("deleted"), entry.task ? entry.task->id : *entry.sessionID);
        }
        model().trash()->permanentlyDeleteRecoveryEntries(ids);
    }

    void quit() {
        model().notices()->dismiss();
        model().quit();
        // It may have a reason to stay.
        waitUntil([this] { return hasQuit_ || model().notices()->isShown(); });
    }
    void comeBack() {
        pane_.reset();
        app_.restart();
        sitDown();
    }

    TestApplication app_;
    Diary& diary_;
    ModelProvider& provider_;
    bool hasQuit_ = false;

  private:
    void sitDown() {
        hasQuit_ = false;
        QObject::connect(app_.model.get(), &AppModel::readyToQuit, [this] { hasQuit_ = true; });
        pane_.emplace().setApp(app_.model.get());
        AIDataSharingConsentController* const consent = model().aiDataSharingConsent();
        const auto answer = [this, consent] { consent->answer(below(4) != 0); };
        QObject::connect(consent, &AIDataSharingConsentController::questionChanged, consent, answer,
                         Qt::QueuedConnection);
    }
    /// Opens the page of any task.
    bool choose() {
        const auto& tasks = model().tasks().records();
        return !tasks.empty() && model().selection()->chooseOnly(QUuid(oneOf(tasks).id)) && pane_->task();
    }
    QUuid chosen() { return model().selection()->shownTaskID(); }
    /// Returns when the file has been looked at.
    static void add(TaskBundleDetailViewModel& page, const QString& path, VantleBundleSupplementKind kind) {
        const QPointer<TaskBundleDetailViewModel> open = &page;
        page.changes()->importSupplements({path}, kind);
        waitUntil([&] { return !open || open->changes()->checkMessage().isEmpty(); });
    }
    static void removePicture(TaskBundleDetailViewModel& page) {
        for (const VantleBundleMediaItem& item : page.inspection()->mediaItems) {
            const bool canRemove = page.changes()->capability(VantleBundleCapability::removeScreenshot);
            if (item.kind == VantleBundleMediaKind::audio || !canRemove) continue;
            page.changes()->changeDraft([&](VantleBundleDraft& draft) { draft.markScreenshotDeleted(item.id); });
            return;
        }
    }

    const QString picture_;
    const QString sound_;
    std::mt19937 random_;
    const std::uint32_t seed_;
    int texts_ = 0;
    std::optional<DetailPane> pane_;
};

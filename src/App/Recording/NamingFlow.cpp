#include "App/Recording/NamingFlow.h"

#include "Bundle/Jobs/RecordingLosses.h"
#include "Core/Async/Background.h"
#include "Core/Files/FileError.h"
#include "Core/Files/FileStatus.h"
#include "Core/Files/Folders.h"
#include "Core/Models/Session/KnownGaps.h"
#include "Core/Text/AppText.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

/// Empty when the user ended it.
QString whyItEnded(const CaptureSessionResult& recording) {
    switch (recording.stopReason) {
        case CaptureStopReason::user:
            return {};
        case CaptureStopReason::durationLimit:
            return AppText::bilingual(u"录制已达到时长上限，自动结束。",
                                      u"The recording has reached its time limit and ended.");
        case CaptureStopReason::applicationTermination:
            return AppText::bilingual(u"应用或桌面即将退出，录制随之结束。",
                                      u"The recording ended because the application or the desktop was closing.");
        case CaptureStopReason::coreCollectorFailure:
            break;
    }
    // "microphone: It is gone." Other channels may have failed before, but don't end a recording.
    const std::vector<QString>& reasons = recording.failureReasons;
    const auto reason = std::ranges::find_if(
        reasons, [](const QString& text) { return text.startsWith(u"microphone: ") || text.startsWith(u"screen: "); });
    return AppText::bilingual(u"录制提前结束：%1", u"The recording ended early: %1",
                              {reason == reasons.end() ? QString() : reason->section(QStringLiteral(": "), 1)});
}

/// What it lacks although it went on.
QString whatWasNotSaved(const CaptureSessionResult& recording) {
    for (const SessionEvent& event : recording.events) {
        if (valueIn(event.payload, u"reason"_s) != KnownGaps::picturesNotSaved) continue;
        if (const QString* const detail = valueIn(event.payload, u"detail"_s).string()) return *detail;
    }
    return {};
}

/// Who meant to talk learns it while the work can still be shown again.
QString whatWasNotHeard(const CaptureSessionResult& recording) {
    if (std::ranges::count(recording.events, KnownGaps::noSound, &SessionEvent::type) == 0) return {};
    return AppText::bilingual(u"录制期间麦克风没有传来任何声音，可能被静音了。",
                              u"The microphone delivered no sound during the recording. It may be muted.");
}

}  // namespace

NamingFlow::NamingFlow(Activity& activity, Notices& mainNotices, UnfinishedRecordings& unfinishedRecordings,
                       std::shared_ptr<RecoveryStore> recoveryStore, QString captureRootDirectory, Clock& clock)
    : activity_(activity),
      mainNotices_(mainNotices),
      unfinishedRecordings_(unfinishedRecordings),
      recoveryStore_(std::move(recoveryStore)),
      captureRootDirectory_(std::move(captureRootDirectory)),
      clock_(clock) {}

void NamingFlow::handleCompletedCapture(const CaptureSessionResult& capture) {
    if (RecordingLosses::leftNothing(capture)) return dropEmpty(capture);
    awaitName(capture, {}, capture.stopReason == CaptureStopReason::user);
    saving_.start(storeResumePoint());
}

void NamingFlow::dropEmpty(const CaptureSessionResult& capture) {
    ignoringErrors([&] { Files::removeFolder(capture.workingDirectory, captureRootDirectory_); });
    leave();
    mainNotices_.post(AppText::bilingual(u"没有录下任何内容", u"Nothing Was Recorded"), whyItEnded(capture), true);
}

void NamingFlow::resumePendingTranscription(const QUuid& id) {
    if (activity_.isTerminating() || activity_.isRecording() || activity_.isPreparingOrPackaging()) return;
    const auto& pending = unfinishedRecordings_.pendingTranscriptions();
    const auto entry = std::ranges::find(pending, id, &PendingTranscriptionEntry::id);
    if (entry == pending.end()) return;
    awaitName(entry->capture, entry->title);
}

void NamingFlow::nameRestoredCapture(const RestoredRecoveryCapture& restored, const QUuid& recoveryEntryID) {
    recoveryEntryIDs_[restored.capture.descriptor.id] = recoveryEntryID;
    awaitName(restored.capture, restored.nameDraft);
}

Async<> NamingFlow::recognizeRestored() {
    const auto find = [store = recoveryStore_, ids = unfinishedRecordings_.ids()](std::stop_token) {
        return store->holdRestored(ids);
    };
    auto found = co_await inBackground(find).result();
    if (!found.error()) recoveryEntryIDs_ = found.take();  // the trash tells by itself when it can't be read
}

std::optional<QUuid> NamingFlow::recoveryEntryID(const QUuid& recordingID) const {
    const auto entry = recoveryEntryIDs_.find(recordingID);
    return entry == recoveryEntryIDs_.end() ? std::nullopt : std::optional(entry->second);
}

void NamingFlow::awaitName(const CaptureSessionResult& capture, const QString& draft, bool isCalled) {
    pendingCapture_ = capture;
    isCalled_ = isCalled;
    Q_EMIT recordingChanged();
    notices_.dismiss();
    showDraft(draft);
    activity_.set(&Activity::State::recording, RecordingPhase::naming);
}

void NamingFlow::call() {
    isCalled_ = true;
    Q_EMIT recordingChanged();
    Q_EMIT called();
}

Async<> NamingFlow::storeResumePoint() {
    const QString folder = pendingCapture_->workingDirectory;
    const auto result = co_await unfinishedRecordings_.save(*pendingCapture_, newTaskNameDraft_).result();
    const auto error = result.error();
    if (!error) co_return;
    if (!Files::exists(folder)) {
        mainNotices_.post(AppText::bilingual(u"找不到这次录制的文件", u"The Files of This Recording Are Missing"),
                          AppText::bilingual(u"如果它们所在的磁盘已断开，请先重新连接，再为录制命名。",
                                             u"If their disk was disconnected, connect it again before you name the "
                                             u"recording."));
        co_return;
    }
    mainNotices_.post(
        AppText::bilingual(u"录制已保留，恢复信息暂未保存", u"Recording Preserved; Resume Point Not Saved"),
        AppText::bilingual(
            u"%1录制内容还在，解决这个问题后命名即可。在此之前如果应用意外关闭，录制最后的部分可能丢失。",
            u"%1 The recording itself is there: name it when that is solved. If the app closes "
            u"unexpectedly before, the end of the recording may be lost.",
            {messageAboutPart(AppText::bilingual(u"恢复信息", u"The resume point"), error)}));
}

void NamingFlow::confirmNewTaskName() {
    if (hasName()) decide(confirm());
}

void NamingFlow::abandon() { decide(resolvePendingCapture(false)); }

void NamingFlow::rerecord() { decide(resolvePendingCapture(true)); }

void NamingFlow::decide(Async<> decision) {
    if (isBusy_ || !pendingCapture_ || activity_.isTerminating()) return;
    isBusy_ = true;
    keeping_.endAll();
    Q_EMIT isBusyChanged();
    work_.start([this, decision = std::move(decision)]() mutable -> Async<> {
        co_await saving_.finished();
        co_await std::move(decision);
        isBusy_ = false;
        Q_EMIT isBusyChanged();
    });
}

Async<> NamingFlow::confirm() {
    const QString name = Text::trimmed(newTaskNameDraft_);
    const auto result =
        co_await unfinishedRecordings_
            .finalizeCaptureResult(*pendingCapture_, name, recoveryEntryID(pendingCapture_->descriptor.id))
            .result();
    if (const auto error = result.error()) {
        mainNotices_.offer(
            AppText::bilingual(u"作业未能保存，请重试；原录制保留", u"Job Not Saved; Original Recording Preserved"),
            messageAbout(name, error), AppText::bilingual(u"稍后处理", u"Continue Later"),
            [this] { decide(postpone()); });
        co_return;
    }
    leave();
}

Async<> NamingFlow::postpone() {
    const CaptureSessionResult capture = *pendingCapture_;
    const QString draft = newTaskNameDraft_;
    leave();
    co_await unfinishedRecordings_.keepUnsaved(capture, draft);
}

Async<> NamingFlow::resolvePendingCapture(bool isRerecording) {
    const CaptureSessionResult capture = *pendingCapture_;
    const QString name = Text::trimmed(newTaskNameDraft_);
    const QString title = name.isEmpty() ? AppText::bilingual(u"未命名录制", u"Unnamed recording") : name;
    const auto archive = [=, store = recoveryStore_, root = captureRootDirectory_, draft = newTaskNameDraft_,
                          earlier = recoveryEntryID(capture.descriptor.id), now = clock_.now()](std::stop_token) {
        store->archiveCapture(capture, draft, isRerecording, root, title, now);
        if (earlier) ignoringErrors([&] { store->consumeRestoredCapture(*earlier); });
    };
    const auto result = co_await inBackground(archive).result();
    if (const auto error = result.error()) {
        tellNotDiscarded(error, isRerecording);
        co_return;
    }
    co_await endDiscarding(capture.descriptor.id, isRerecording);
}

void NamingFlow::tellNotDiscarded(const std::exception_ptr& error, bool isRerecording) {
    const QString title = isRerecording ? AppText::bilingual(u"无法重新录制", u"Could Not Record Again")
                                        : AppText::bilingual(u"无法放弃这次记录", u"Could Not Discard This Recording");
    if (!lacksRoom(error)) return notices_.present(error, title);
    notices_.offer(title,
                   AppText::bilingual(u"磁盘已满，废纸篓放不下这次录制。可以改为永久删除，删除后无法恢复。",
                                      u"The disk is full, and the trash has no room for this recording. You can delete "
                                      u"it permanently instead. It cannot be restored then."),
                   AppText::bilingual(u"永久删除", u"Delete Permanently"),
                   [this, isRerecording] { decide(deletePermanently(isRerecording)); });
}

Async<> NamingFlow::deletePermanently(bool isRerecording) {
    const QUuid id = pendingCapture_->descriptor.id;
    const auto remove = [=, store = recoveryStore_, root = captureRootDirectory_,
                         earlier = recoveryEntryID(id)](std::stop_token) { store->deleteCapture(id, root, earlier); };
    const auto result = co_await inBackground(remove).result();
    if (const auto error = result.error()) {
        notices_.present(error, AppText::bilingual(u"无法永久删除这次记录", u"Could Not Delete This Recording"));
        co_return;
    }
    co_await endDiscarding(id, isRerecording);
}

Async<> NamingFlow::endDiscarding(QUuid recordingID, bool isRerecording) {
    leave();
    co_await unfinishedRecordings_.finish(recordingID);
    Q_EMIT discarded();
    if (isRerecording) Q_EMIT rerecordRequested();
}

Async<> NamingFlow::keep() {
    keeping_.endAll();
    co_await saving_.finished();
    if (pendingCapture_) co_await unfinishedRecordings_.save(*pendingCapture_, newTaskNameDraft_);
}

Async<> NamingFlow::keepForNextStart() {
    if (pendingCapture_) {
        co_await keep();
        leave();
    }
    co_await unfinishedRecordings_.saveUnsaved();
}

void NamingFlow::leave() {
    pendingCapture_.reset();
    notices_.dismiss();
    showDraft({});
    activity_.set(&Activity::State::recording, RecordingPhase::idle);
}

QString NamingFlow::endReason() const {
    if (!pendingCapture_) return {};
    QStringList reasons{whyItEnded(*pendingCapture_), whatWasNotHeard(*pendingCapture_),
                        whatWasNotSaved(*pendingCapture_), RecordingLosses::message(*pendingCapture_)};
    reasons.removeAll(QString());
    return reasons.join(AppText::bilingual(u"", u" "));
}

void NamingFlow::setNewTaskNameDraft(const QString& draft) {
    if (newTaskNameDraft_ == draft) return;
    showDraft(draft);
    keeping_.endAll();
    if (pendingCapture_ && !isBusy_) keeping_.start(keepDraft());
}

Async<> NamingFlow::keepDraft() {
    co_await clock_.sleep(std::chrono::seconds(1));
    co_await saving_.finished();
    saving_.start([this]() -> Async<> {
        // A failure is no matter: whoever gives the name or quits is told then.
        const auto saved = co_await unfinishedRecordings_.save(*pendingCapture_, newTaskNameDraft_).result();
        if (!saved.error()) Q_EMIT recordingChanged();  // its disk may have come back, and what was missing with it
    });
}

void NamingFlow::showDraft(const QString& draft) {
    if (newTaskNameDraft_ == draft) return;
    newTaskNameDraft_ = draft;
    Q_EMIT newTaskNameDraftChanged();
}

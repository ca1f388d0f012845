#include "App/Recording/UnfinishedRecordings.h"

#include "App/Packaging/PackagingArtifactCleanup.h"
#include "App/Setup/PreferredSpeechLocale.h"
#include "Capture/Transcription/SessionTranscription.h"
#include "Core/Async/Background.h"
#include "Core/Text/AppText.h"
#include "Platform/Media/SealAudioFile.h"

#include <algorithm>

namespace {

/// What can't be heard any more is not waited for.
bool goesOnWithoutNarration(const CaptureSessionResult& capture) {
    return capture.completeness == SessionCompleteness::partial && SessionTranscription::hasLostNarration(capture);
}

}  // namespace

UnfinishedRecordings::UnfinishedRecordings(const Activity& activity, Notices& notices,
                                           std::shared_ptr<PendingTranscriptionStore> store, BackgroundJobs& jobs,
                                           BackgroundWorker& worker, WorkbenchSelection& selection)
    : activity_(activity),
      notices_(notices),
      store_(std::move(store)),
      jobs_(jobs),
      worker_(worker),
      selection_(selection) {}

Async<> UnfinishedRecordings::refreshPendingTranscriptions() {
    auto result = co_await inBackground([store = store_](std::stop_token) { return store->scan(); }).result();
    if (const auto error = result.error()) {
        notices_.present(error, AppText::bilingual(u"待完成录制读取失败", u"Cannot Read Unfinished Recordings"));
        co_return;
    }
    PendingTranscriptionScan scan = result.take();
    std::erase_if(scan.entries, [inHand = jobs_.unfinishedRecordings()](const PendingTranscriptionEntry& entry) {
        return inHand.contains(entry.id);
    });
    std::erase_if(scan.entries, [this](const PendingTranscriptionEntry& entry) { return unsaved_.contains(entry.id); });
    for (const auto& [id, entry] : unsaved_) scan.entries.push_back(entry);
    pendingTranscriptions_ = std::move(scan.entries);
    Q_EMIT changed();
    if (scan.unreadableCount > 0) {
        notices_.post(AppText::bilingual(u"部分待完成录制无法读取", u"Some Unfinished Recordings Cannot Be Read"),
                      AppText::bilingual(u"有 %1 项记录或素材不完整，已原样保留；其他录制仍可继续。",
                                         u"%1 recording(s) have incomplete records or media and were left untouched. "
                                         u"Other recordings can still be continued.",
                                         {scan.unreadableCount}));
    }
}

std::set<QUuid> UnfinishedRecordings::ids() const {
    std::set<QUuid> ids = jobs_.unfinishedRecordings();
    for (const PendingTranscriptionEntry& recording : pendingTranscriptions_) ids.insert(recording.id);
    return ids;
}

Async<> UnfinishedRecordings::save(CaptureSessionResult capture, QString title) {
    const QUuid id = capture.descriptor.id;
    co_await inBackground([store = store_, capture = std::move(capture), title = std::move(title)](std::stop_token) {
        store->save(capture, title);
    });
    unsaved_.erase(id);
}

Async<> UnfinishedRecordings::keepUnsaved(CaptureSessionResult capture, QString title) {
    const QUuid id = capture.descriptor.id;
    unsaved_.insert_or_assign(id, PendingTranscriptionEntry{id, std::move(title), std::move(capture)});
    co_await refreshPendingTranscriptions();
}

Async<> UnfinishedRecordings::saveUnsaved() {
    const auto unsaved = unsaved_;
    for (const auto& [id, entry] : unsaved) co_await save(entry.capture, entry.title);
}

Async<> UnfinishedRecordings::saveRunning(CaptureSessionResult soFar) {
    co_await inBackground([store = store_, soFar = std::move(soFar)](std::stop_token) {
        ignoringErrors([&] { store->saveRunning(soFar); });
    });
}

Async<> UnfinishedRecordings::recoverInterrupted() {
    std::set<QUuid> inHand;
    for (const BackgroundWorkJob& job : jobs_.all()) inHand.insert(job.id);
    co_await inBackground([store = store_, inHand](std::stop_token stop) {
        for (const CaptureSessionResult& capture : store->recoverInterrupted(inHand, preferredSpeechLocale())) {
            if (capture.audioPath) ignoringErrors([&] { sealAudioFile(*capture.audioPath, stop); });
        }
    });
}

Async<> UnfinishedRecordings::removeExpired(Date now) {
    if (!jobs_.areKnown()) co_return;  // one of them may need its recording
    const std::set<QUuid> failed = jobs_.failedRecordings();
    std::set<QUuid> needed = jobs_.unfinishedRecordings();
    std::erase_if(needed, [&](const QUuid& id) { return failed.contains(id); });
    const auto remove = [=, places = store_->places()](std::stop_token) {
        PackagingArtifactCleanup::pruneExpiredRecovery(places.packagingRecovery(), now, needed);
        std::set<QUuid> gone = failed;
        std::erase_if(gone, [&](const QUuid& id) { return places.find(id).stage != RecordingStage::gone; });
        return gone;
    };
    const std::set<QUuid> gone = co_await inBackground(remove);
    // On a full disk they stay until the next time.
    if (!gone.empty()) ignoringErrors([&] { jobs_.removeFailed(gone); });
}

Async<PendingTranscriptionEntry> UnfinishedRecordings::load(QUuid id) const {
    co_return co_await inBackground([id, store = store_](std::stop_token) { return store->entry(id); });
}

Async<> UnfinishedRecordings::finish(QUuid id) {
    unsaved_.erase(id);
    co_await inBackground([store = store_, id](std::stop_token) { ignoringErrors([&] { store->finish(id); }); });
    co_await refreshPendingTranscriptions();
}

Async<> UnfinishedRecordings::finalizeCaptureResult(CaptureSessionResult capture, QString title,
                                                    std::optional<QUuid> recoveryEntryID) {
    co_await queue(capture, title, recoveryEntryID);
    std::erase_if(pendingTranscriptions_, [&](const auto& entry) { return entry.id == capture.descriptor.id; });
    Q_EMIT changed();
    if (!activity_.isEditing()) selection_.showPackagingPreview(InitialWorkBundlePreview::of(capture, title));
    worker_.startBackgroundWorker();
}

void UnfinishedRecordings::showBackgroundJob(const QUuid& id) {
    if (selection_.canLeaveCurrentDetail([this, id] { work_.start(show(id)); })) work_.start(show(id));
}

Async<> UnfinishedRecordings::show(QUuid id) {
    auto entry = co_await load(id).result();
    if (const auto error = entry.error()) {
        notices_.present(error, AppText::bilingual(u"原材料暂时无法预览", u"Cannot Preview Materials"));
        co_return;
    }
    const PendingTranscriptionEntry recording = entry.take();
    selection_.showPackagingPreview(InitialWorkBundlePreview::of(recording.capture, recording.title));
}

Async<> UnfinishedRecordings::queue(CaptureSessionResult capture, QString title, std::optional<QUuid> recoveryEntryID) {
    co_await save(capture, title);
    const BackgroundWorkJob* known = jobs_.find(capture.descriptor.id);
    // One whose task has left the library would never be done again.
    if (known && jobs_.isDetachedFromLibrary(*known)) known = nullptr;
    if (known && isActive(known->phase)) co_return;  // it is being worked on

    BackgroundWorkJob job =
        known ? *known : BackgroundWorkJob{.id = capture.descriptor.id, .createdAt = capture.descriptor.startedAt};
    job.title = title;
    job.titleOrigin = VantleTaskTitleOrigin::userProvided;
    job.phase = BackgroundWorkJob::Phase::queued;
    job.keepPartialTranscription = goesOnWithoutNarration(capture);
    if (recoveryEntryID) job.recoveryEntryID = recoveryEntryID;
    job.errorMessage.reset();
    job.errorCategory.reset();
    jobs_.saveBackgroundJob(job);
}

#include "Capture/Screen/ScreenCaptureCollector.h"

#include "Capture/Markers/FocusAssets.h"
#include "Capture/Screen/ScreenAssets.h"
#include "Capture/Screen/VisibleDifference.h"
#include "Core/Async/AsyncDeadline.h"
#include "Core/ErrorReport.h"
#include "Core/Text/AppText.h"
#include "Core/Text/Canonical.h"
#include "Platform/ScreenUpdate.h"
#include "Platform/SessionLock.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr qint64 timeoutMs = 5000;

const QString notRecording = u"The screen collector has no active capture context."_s;

QString unreadable() { return AppText::bilingual(u"现在无法读取屏幕内容。", u"The screen can’t be read right now."); }

QString messageAboutScreen(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const InternalError&) {
        return unreadable();
    } catch (...) {
        return messageOf(error);
    }
}

QString evidenceOf(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const ScreenCaptureDeadlineError& late) {
        return late.evidence();
    } catch (const std::exception& failure) {
        return QString::fromUtf8(failure.what());
    }
}

bool isUnlocking(Clock& clock) {
    const auto now = clock.monotonic();
    return SessionLock::covers(now) && !SessionLock::takesInput(now);
}

}  // namespace

ScreenCaptureDeadlineError::ScreenCaptureDeadlineError(qint64 milliseconds)
    : Error(AppText::bilingual(u"屏幕画面在 %1 秒内没有传来。", u"The screen could not be captured within %1 seconds.",
                               {milliseconds / 1000})),
      milliseconds_(milliseconds) {}

QString ScreenCaptureDeadlineError::evidence() const {
    return u"ScreenCaptureKit did not complete within %1 ms."_s.arg(milliseconds_);
}

ScreenCaptureCollector::ScreenCaptureCollector(Clock& clock, ScreenCapturePolicy policy, FailureHandler failureHandler,
                                               std::unique_ptr<ScreenCamera> camera)
    : clock_(clock),
      policy_(std::move(policy)),
      failureHandler_(std::move(failureHandler)),
      camera_(std::move(camera)),
      captures_(clock, [this](bool heartbeatEligible) { return captureAllDisplays(heartbeatEligible); }) {}

Async<CollectorReadiness> ScreenCaptureCollector::prepare() {
    auto answer = co_await AsyncDeadline::run(clock_, timeoutMs, camera_->probe());
    if (answer.isSuccess() && answer.take()) co_return {.channel = channel(), .status = CollectorStatus::ready};
    co_return {channel(), CollectorStatus::failed, unreadable()};
}

Async<> ScreenCaptureCollector::start(CaptureSessionContext context) {
    ScreenAssets::createAssetDirectories(context.workingDirectory);
    recording_ = std::make_unique<Recording>(policy_, std::move(context), capturedAssets_);
    co_await captures_.join(false);
    sampling_.start(sample());
}

/// A look may fail because the desktop is busy for some seconds: that must not leave the rest of the recording without
/// pictures.
Async<> ScreenCaptureCollector::sample() {
    for (int failuresInARow = 0;;) {
        co_await clock_.sleepInStep(std::chrono::milliseconds(policy_.sampleIntervalMs));
        const AsyncResult<void> result = co_await captures_.join(true).result();
        failuresInARow = result.error() ? failuresInARow + 1 : 0;
        if (failuresInARow != 3) continue;
        logError(result.error());
        failureHandler_({channel(), messageAboutScreen(result.error())});
    }
}

Async<CapturedScreenBatch> ScreenCaptureCollector::photograph() {
    const bool wereWordsOffered = areWordsOffered_;
    auto outcome = co_await AsyncDeadline::run(clock_, timeoutMs, camera_->captureScreenBatch(semanticSignals_));
    if (outcome.isTimedOut()) throw ScreenCaptureDeadlineError(timeoutMs);
    CapturedScreenBatch batch = outcome.take();
    for (BufferedFrame& frame : batch.frames) frame.showsOfferedWords = wereWordsOffered || areWordsOffered_;
    co_return batch;
}

Async<> ScreenCaptureCollector::captureAllDisplays(bool heartbeatEligible) {
    CapturedScreenBatch batch = co_await photograph();
    // A window that was just chosen from a view of all is still on the way to its place, or the locked screen fades
    // out.
    const auto isOver = [&] { return !batch.isRearranged && !(batch.privacySuppressed && isUnlocking(clock_)); };
    for (int looks = 0; !isOver() && !heartbeatEligible && looks < 5; ++looks) {
        co_await clock_.sleep(200ms);
        batch = co_await photograph();
    }
    isRearranged_ = batch.isRearranged;
    if (isRearranged_) co_return;  // the last frames still show how the windows looked that are left now
    if (batch.privacySuppressed) {
        recording_->frames.withhold(SessionLock::covers(clock_.monotonic()));
        co_return;
    }
    const bool isChanged = recording_->frames.commit(std::move(batch));
    if (heartbeatEligible) {
        co_await recording_->heartbeats.noteSample(recording_->context.clock->offsetMilliseconds(), isChanged);
    } else {
        co_await recording_->frames.packLatest();  // who asked for these pictures will keep them
    }
}

Async<> ScreenCaptureCollector::endSampling() {
    writtenWord_.endAll();
    sampling_.endAll();
    co_await captures_.finished();
}

Async<> ScreenCaptureCollector::stop() {
    co_await endSampling();
    if (recording_) recording_->frames.closeStillnessSpans(u"collector-stop"_s);
}

Async<ScreenObservationResult> ScreenCaptureCollector::finish(QString reason) {
    co_await endSampling();
    if (recording_) co_await ScreenUpdate::finished(clock_);  // the button that ended it fades out
    ScreenObservationResult lastLook = co_await captureObservation(std::move(reason));
    if (recording_) recording_->frames.closeStillnessSpans(u"session-stop"_s);
    co_return lastLook;
}

void ScreenCaptureCollector::noteWindowSwitch(ObservedKey key) {
    if (!recording_) return;
    if (key == ObservedKey::alt) {
        recording_->frames.forgetWindowList();  // one from before
        sampling_.start(lookOnce());
    } else {
        recording_->frames.noteWindowList();
    }
}

void ScreenCaptureCollector::noteChoice() {
    if (recording_) sampling_.start(lookAtChoice());
}

/// The next click may clear what was chosen. While keys follow each other fast, nothing is chosen yet.
Async<> ScreenCaptureCollector::lookAtChoice() {
    const int choice = ++choices_;
    co_await clock_.sleep(120ms);
    if (choice == choices_) co_await lookOnce();
}

void ScreenCaptureCollector::noteWords(bool areOffered) {
    writtenWord_.endAll();
    if (areOffered) {
        areWordsOffered_ = true;
    } else if (areWordsOffered_) {
        writtenWord_.start(lookAtWrittenWord());
    }
}

/// With the next key, it may be gone again, as when a message is sent.
Async<> ScreenCaptureCollector::lookAtWrittenWord() {
    constexpr auto untilWritten = 150ms, untilFadedOut = 250ms;  // the list that it was chosen from
    for (const auto pause : {untilWritten, untilFadedOut}) {
        co_await clock_.sleep(pause);
        areWordsOffered_ = false;
        co_await captures_.finished();
        if (recording_) co_await lookOnce();
    }
}

/// The next regular look tells of a failure.
Async<> ScreenCaptureCollector::lookOnce() { co_await captures_.join(true).result(); }

ScreenCaptureCollector::LastLooks ScreenCaptureCollector::lastLooks(quint32 window) const {
    return recording_ ? recording_->frames.lastLooks(window) : LastLooks();
}

// These two take the looks before the work begins: a moment later there are others.
Async<ScreenObservationResult> ScreenCaptureCollector::captureKeyPress(QString reason) {
    return captureKeyPress(std::move(reason), lastLooks(0));
}
Async<std::vector<QString>> ScreenCaptureCollector::keepLastLook(quint32 window) { return keep(lastLooks(window)); }

ScreenChange ScreenCaptureCollector::changeFromNow() {
    return [this, before = lastLooks(0)](QString reason, std::optional<RaisingClick> click) {
        // The last look may already have seen what the click did.
        const bool isKnown = click && click->windowBefore;
        return captureChange(std::move(reason), click, isKnown ? lastLooks(click->windowBefore) : before);
    };
}

Async<std::vector<QString>> ScreenCaptureCollector::captureChange(QString reason, std::optional<RaisingClick> click,
                                                                  LastLooks before) {
    if (!recording_ || co_await takeFreshFrames()) co_return {};
    for (const ScreenFrames::LastLook& look : before) {
        const auto& displays = recording_->frames.recent();
        const auto now = displays.find(look.frame.displayID());
        if (now == displays.end()) continue;
        const bool isChanged =
            co_await inBackground([click, before = look.frame, after = now->second.latest](std::stop_token) {
                if (click) {
                    return after.windowInFront == click->window &&
                           VisibleDifference::selects(click->place, click->frame, before, after);
                }
                return before.windowInFront == after.windowInFront && VisibleDifference::hasNews(before, after);
            });
        if (isChanged) co_return recordObservation(reason, std::nullopt).assetRefs;
    }
    co_return {};
}

Async<ScreenObservationResult> ScreenCaptureCollector::captureKeyPress(QString reason, LastLooks before) {
    ScreenObservationResult result = co_await captureObservation(std::move(reason));
    if (!recording_) co_return result;
    const std::map<quint32, ScreenFrames::Pictured> after = recording_->frames.pictured();
    LastLooks lost;
    for (ScreenFrames::LastLook& look : before) {
        const auto& displays = recording_->frames.recent();
        const auto now = displays.find(look.frame.displayID());
        if (now == displays.end()) continue;
        const bool hasLoss = co_await inBackground([before = look.frame, after = now->second.latest](std::stop_token) {
            return VisibleDifference::hasLoss(before, after);
        });
        if (hasLoss) lost.push_back(std::move(look));
    }
    const bool wasTyped = lost.empty();  // else the looks before already show it
    const std::vector<QString> pictures = co_await keep(std::move(lost));
    for (const auto& [displayID, picture] : after) co_await recording_->typed.add(picture, wasTyped);
    result.assetRefs.insert(result.assetRefs.end(), pictures.begin(), pictures.end());
    result.assetRefs = Text::withoutRepeats(result.assetRefs);
    co_return result;
}

Async<std::vector<QString>> ScreenCaptureCollector::keep(LastLooks looks) {
    std::vector<QString> assetIDs;
    for (ScreenFrames::LastLook& look : looks) {
        const BufferedFrame frame = look.frame;
        auto kept = co_await recording_->frames.keep(std::move(look)).result();
        if (kept.error()) {
            recording_->heartbeats.noteEvidence(frame.offsetMs, false);
        } else {
            assetIDs.push_back(kept.take());
            co_await recording_->typed.add({frame, assetIDs.back()}, true);
        }
    }
    co_return assetIDs;
}

/// Tells what stood in the way.
Async<std::optional<QString>> ScreenCaptureCollector::takeFreshFrames() {
    const AsyncResult<void> captured = co_await captures_.takeFresh().result();
    if (captured.error()) co_return evidenceOf(captured.error());
    if (isRearranged_) co_return u"The desktop showed its windows elsewhere than at their places."_s;
    co_return std::nullopt;
}

Async<ScreenObservationResult> ScreenCaptureCollector::captureObservation(QString reason) {
    if (!recording_) {
        co_return {.freshness = ScreenObservationFreshness::unavailable, .errorMessage = notRecording};
    }
    std::optional<QString> captureError = co_await takeFreshFrames();
    if (!captureError && recording_->frames.recent().empty()) {
        captureError = u"ScreenCaptureKit returned no display frames."_s;
    }
    co_return recordObservation(reason, captureError);
}

ScreenObservationResult ScreenCaptureCollector::recordObservation(const QString& reason,
                                                                  const std::optional<QString>& captureError) {
    const KeptFrames kept = recording_->frames.keepLatest();
    QStringList errors = kept.errors();
    if (captureError) errors.prepend(*captureError);
    JSONValue::Array observations;
    for (const KeptFrame& frame : kept.frames) observations.emplace_back(frame.payload());

    ScreenObservationResult result{.assetRefs = kept.assetRefs(), .freshness = ScreenObservationFreshness::fresh};
    if (!errors.isEmpty()) result.errorMessage = errors.join(u' ');
    if (captureError) result.freshness = ScreenObservationFreshness::staleFallback;
    if (result.assetRefs.empty()) result.freshness = ScreenObservationFreshness::unavailable;

    const SessionEvent event = recording_->context.recorder->record({
        .type = u"screen.event-keyframe"_s,
        .source = channel(),
        .assetRefs = result.assetRefs,
        .payload = {{u"reason"_s, reason},
                    {u"schema"_s, u"screen.observation"_s},
                    {u"retention"_s, u"mandatory"_s},
                    {u"freshness"_s, rawValue(result.freshness)},
                    {u"freshCaptureSucceeded"_s, result.freshness == ScreenObservationFreshness::fresh},
                    {u"captureError"_s, result.errorMessage},
                    {u"policyIdentifier"_s, policy_.identifier},
                    {u"policyVersion"_s, policy_.version},
                    {u"observations"_s, std::move(observations)}},
    });
    result.eventID = event.id;
    recording_->heartbeats.noteEvidence(event.offsetMs, errors.isEmpty());
    return result;
}

Async<FocusCaptureAssets> ScreenCaptureCollector::captureFocusAssets(FocusGesture gesture, int markerNumber,
                                                                     qint32 expectedProcessIdentifier,
                                                                     QUuid sourceEventID) {
    FocusCaptureAssets result{.freshness = ScreenObservationFreshness::unavailable, .errorMessage = notRecording};
    if (!recording_) co_return result;

    requireInFront(expectedProcessIdentifier);
    result.errorMessage = co_await takeFreshFrames();
    requireInFront(expectedProcessIdentifier);

    auto& [context, frames, heartbeats, typed] = *recording_;
    const bool isFresh = !result.errorMessage;
    const auto display = frames.recent().find(gesture.displayID);
    if (display == frames.recent().end()) {
        heartbeats.noteEvidence(context.clock->offsetMilliseconds(), false);
        if (isFresh) result.errorMessage = u"No screen frame was available for the gesture display."_s;
        co_return result;
    }

    const BufferedFrame frame = display->second.latest;
    const int index = ++focusIndex_;
    const CanonicalFrameReference keyframe = keepForMarker(frame, isFresh);
    const FocusAssets pictures{
        context.workingDirectory, index, markerNumber, std::move(gesture), frame, keyframe.id, sourceEventID};
    const std::vector<CapturedAsset> assets =
        co_await inBackground([pictures](std::stop_token) { return pictures.write(); });
    capturedAssets_.insert(capturedAssets_.end(), assets.begin(), assets.end());

    result.originalRelativePath = keyframe.relativePath;
    result.annotatedRelativePath = assets.front().relativePath;
    if (assets.size() > 1) result.cropRelativePath = assets.back().relativePath;
    result.assetRefs = {keyframe.id};
    for (const CapturedAsset& asset : assets) result.assetRefs.push_back(asset.id);
    result.screenCapturedAtMs = frame.offsetMs;
    result.freshness = isFresh ? ScreenObservationFreshness::fresh : ScreenObservationFreshness::staleFallback;
    co_return result;
}

CanonicalFrameReference ScreenCaptureCollector::keepForMarker(const BufferedFrame& frame, bool isFresh) {
    auto kept = AsyncResult<MaterializedFrame>::of([&] { return recording_->frames.keep(frame); });
    recording_->heartbeats.noteEvidence(frame.offsetMs, isFresh && !kept.error());
    return kept.take().reference;
}

void ScreenCaptureCollector::requireInFront(qint32 processIdentifier) const {
    if (camera_->frontmostProcessIdentifier() != processIdentifier) throw FocusCaptureError();
}

#include "App/Recording/RecordingFlow.h"

#include "App/Setup/PreferredSpeechLocale.h"
#include "Capture/Session/SessionFolder.h"
#include "Core/Async/NextSignal.h"
#include "Core/Files/FileError.h"
#include "Core/Text/AppText.h"

RecordingFlow::RecordingFlow(Clock& clock, Activity& activity, Notices& notices, EditsFirst& edits,
                             PermissionSetup& permissions, CaptureSessionService& captureService,
                             RecordingCountdownClient recordingCountdown, MicrophoneWaking keepMicrophoneAwake,
                             RunningCaptureSaving saveRunning, std::function<bool()> shouldRemindOfUpdate,
                             LibraryTrial tryOutLibrary)
    : clock_(clock),
      activity_(activity),
      notices_(notices),
      edits_(edits),
      permissions_(permissions),
      captureService_(captureService),
      recordingCountdown_(std::move(recordingCountdown)),
      keepMicrophoneAwake_(std::move(keepMicrophoneAwake)),
      saveRunning_(std::move(saveRunning)),
      shouldRemindOfUpdate_(std::move(shouldRemindOfUpdate)),
      tryOutLibrary_(std::move(tryOutLibrary)) {
    connect(&captureService, &CaptureSessionService::elapsedMillisecondsChanged, this,
            &RecordingFlow::elapsedMillisecondsChanged);
}

void RecordingFlow::toggleSession() {
    if (activity_.isRecording()) {
        work_.start(stopSession(CaptureStopReason::user));
    } else {
        startSession();
    }
}

bool RecordingFlow::canStart() const {
    return !activity_.isTerminating() && !activity_.isRecording() && !activity_.isPreparingOrPackaging() &&
           !activity_.state().isCapturingSupplementScreenshot;
}

void RecordingFlow::startSession() {
    if (!canStart()) return;
    if (edits_.holdBack(AppText::bilingual(u"保存或放弃改动后，再演示新任务。",
                                           u"Save or discard your edits before recording a new task."),
                        [this] { startSession(); })) {
        return;
    }
    if (shouldRemindOfUpdate_()) {
        showUpdateReminder(true);
    } else {
        startSessionAfterUpdateReminder();
    }
}

void RecordingFlow::showUpdateReminder(bool isShown) {
    if (isShowingStrongUpdateReminder_ == isShown) return;
    isShowingStrongUpdateReminder_ = isShown;
    Q_EMIT isShowingStrongUpdateReminderChanged();
}

void RecordingFlow::startSessionAfterUpdateReminder() {
    showUpdateReminder(false);
    if (!canStart()) return;
    setPhase(RecordingPhase::preparing);
    start_.start(prepareSession());
}

/// The recording itself needs its room at once.
bool RecordingFlow::canKeepRecording() {
    try {
        SessionFolder::tryOut(captureService_.captureRootDirectory());
    } catch (const std::exception&) {
        tellNotStarted(messageAboutRecording(std::current_exception()));
        return false;
    }
    return true;
}

/// Nobody shall learn only after a demonstration that no task can come of it. A full disk may have room again by then.
bool RecordingFlow::canKeepTasks() {
    try {
        tryOutLibrary_();
    } catch (const std::exception&) {
        if (lacksRoom(std::current_exception())) return true;
        tellNotStarted(messageAboutPart(AppText::bilingual(u"工作包", u"A work bundle"), std::current_exception()));
        return false;
    }
    return true;
}

void RecordingFlow::tellNotStarted(const QString& reason) {
    notices_.post(AppText::bilingual(u"无法开始栖递", u"Could Not Start Vantle"), reason);
}

Async<> RecordingFlow::prepareSession() {
    const auto giveUp = qScopeGuard([this] {
        if (activity_.isPreparing()) setPhase(RecordingPhase::idle);
    });
    co_await permissions_.refreshPermissions();
    if (!permissions_.hasCorePermissions()) {
        permissions_.setShowingOnboarding(true);
        co_return;
    }
    if (!canKeepRecording() || !canKeepTasks()) co_return;
    setPhase(RecordingPhase::countingDown);
    AsyncScope untilItRecords;
    untilItRecords.start(keepMicrophoneAwake_());
    if (!co_await recordingCountdown_()) co_return;
    setPhase(RecordingPhase::preparing);
    try {
        co_await captureService_.start(preferredSpeechLocale());
    } catch (const std::exception&) {
        const QString missing = permissions_.missing();  // since the countdown began
        // The names of its files say nothing to the user.
        tellNotStarted(!missing.isEmpty() ? missing : messageAboutRecording(std::current_exception()));
        co_return;
    }
    wasAskedToStop_ = false;
    setPhase(RecordingPhase::recording);
    work_.start(followSession());
    savingTimes_.start(saveRegularly());
}

/// What was not stored yet is lost when the program is killed. The longer the recording, the more there is to store: a
/// fiftieth of the time may go into it.
Async<> RecordingFlow::saveRegularly() {
    while (true) {
        const auto begin = clock_.monotonic();
        if (auto soFar = captureService_.interruptedSession()) saves_.start(saveRunning_(*std::move(soFar)));
        co_await saves_.finished();
        co_await clock_.sleep(
            std::max<std::chrono::nanoseconds>(std::chrono::seconds(5), 50 * (clock_.monotonic() - begin)));
    }
}

Async<> RecordingFlow::followSession() {
    while (true) {
        const auto phase = captureService_.state().phase;
        if (phase == CaptureSessionState::finalizing) setPhase(RecordingPhase::finishing);
        if (phase == CaptureSessionState::idle || phase == CaptureSessionState::failed) break;
        co_await nextSignal(captureService_, &CaptureSessionService::stateChanged);
    }
    savingTimes_.endAll();
    co_await saves_.finished();  // whoever gets the recording may move its folder
    handOn();
}

void RecordingFlow::handOn() {
    if (const auto& recording = captureService_.lastCompletedSession()) {
        Q_EMIT completed(*recording);
        return;
    }
    setPhase(RecordingPhase::idle);
    const QString reason = captureService_.lastErrorMessage().value_or(
        AppText::bilingual(u"采集没有返回可用结果。", u"Capture returned no usable result."));
    notices_.post(wasAskedToStop_ ? AppText::bilingual(u"没有生成工作包", u"No Work Bundle Was Created")
                                  : AppText::bilingual(u"采集已停止", u"Capture Stopped"),
                  reason, true);
}

Async<> RecordingFlow::stopSession(CaptureStopReason reason) {
    start_.endAll();
    wasAskedToStop_ = true;
    co_await captureService_.stop(reason);
    while (activity_.isRecording() || activity_.isFinishing()) co_await nextSignal(activity_, &Activity::changed);
}

#include "App/Termination.h"

#include "App/UpdateNotices.h"
#include "Core/Async/NextSignal.h"
#include "Core/Files/FileError.h"
#include "Core/Text/AppText.h"

Termination::Termination(Activity& activity, Notices& notices, EditsFirst& edits, UpdateService& updateService,
                         RecordingFlow& recording, NamingFlow& naming, CaptureProcessing& processing,
                         SemanticOrganizer& organizer)
    : activity_(activity),
      notices_(notices),
      edits_(edits),
      updateService_(updateService),
      recording_(recording),
      naming_(naming),
      processing_(processing),
      organizer_(organizer) {
    connect(&updateService_, &UpdateService::installationFailed, this, [this](const std::exception_ptr& error) {
        quitsAfterUpdate_ = false;  // the user shall read this
        tellThatUpdateFailed(notices_, error);
    });
    connect(&updateService_, &UpdateService::installed, this,
            [this] { std::exchange(quitsAfterUpdate_, false) ? quit() : restart(); });
}

void Termination::quit() {
    if (activity_.isTerminating()) return;
    if (activity_.state().isInstallingUpdate) {
        quitsAfterUpdate_ = true;
        tellThatUpdateIsBeingInstalled(notices_);
        return;
    }
    if (edits_.holdBack(
            AppText::bilingual(u"保存或放弃改动后再退出，当前内容仍保留。",
                               u"Save or discard your edits before quitting. Your current work is preserved."),
            [this] { quit(); })) {
        return;
    }
    work_.start(prepareToQuit());
}

void Termination::quitWithDesktop() {
    if (!activity_.isTerminating() && !updateService_.isUpdateInstallationPending()) work_.start(prepareToQuit());
}

void Termination::restart() {
    if (updateBlockingReason(activity_).isEmpty()) {
        restartsAfterQuitting_ = true;
        quit();
    } else {
        tellThatUpdateIsInstalled(notices_);
    }
}

Async<> Termination::keepRecording() {
    co_await recording_.stopSession(CaptureStopReason::applicationTermination);
    while (naming_.isBusy()) co_await nextSignal(naming_, &NamingFlow::isBusyChanged);
    co_await naming_.keep();
}

Async<> Termination::prepareToQuit() {
    if (co_await prepareForTermination()) {
        Q_EMIT restartsAfterQuitting_ ? readyToRestart() : readyToQuit();
        co_return;
    }
    restartsAfterQuitting_ = false;
    Q_EMIT cancelled();
}

Async<bool> Termination::prepareForTermination() {
    activity_.set(&Activity::State::isTerminating, true);
    processing_.pauseTranscription();
    organizer_.pause();
    co_await recording_.stopSession(CaptureStopReason::applicationTermination);
    while (naming_.isBusy()) co_await nextSignal(naming_, &NamingFlow::isBusyChanged);
    // The trash may be giving back a recording, which then waits for its name.
    while (activity_.state().trash == TrashPhase::changing) co_await nextSignal(activity_, &Activity::changed);

    const auto kept = co_await naming_.keepForNextStart().result();
    if (kept.error() && !isLossAccepted_) {
        activity_.set(&Activity::State::isTerminating, false);
        notices_.offer(AppText::bilingual(u"暂时无法安全退出", u"Cannot Quit Safely Yet"),
                       AppText::bilingual(u"%1\n\n现在退出，这次录制最后的部分和名称可能丢失。",
                                          u"%1\n\nIf you quit now, the end of this recording and its name may be lost.",
                                          {messageAboutRecording(kept.error())}),
                       AppText::bilingual(u"仍要退出", u"Quit Anyway"), [this] {
                           isLossAccepted_ = true;
                           quit();
                       });
        co_return false;
    }
    if (kept.error()) naming_.leaveUnsaved();
    isLossAccepted_ = false;
    while (activity_.needsTerminationPreparation()) co_await nextSignal(activity_, &Activity::changed);
    co_return true;
}

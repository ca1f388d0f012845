#include "App/Termination.h"

#include "Core/Async/NextSignal.h"
#include "Core/Text/AppText.h"

Termination::Termination(Activity& activity, Notices& notices, RecordingFlow& recording, NamingFlow& naming,
                         CaptureProcessing& processing, SemanticOrganizer& organizer)
    : activity_(activity),
      notices_(notices),
      recording_(recording),
      naming_(naming),
      processing_(processing),
      organizer_(organizer) {}

Async<bool> Termination::prepareForTermination() {
    activity_.set(&Activity::State::isTerminating, true);
    processing_.pauseTranscription();
    organizer_.pause();
    co_await recording_.stopSession(CaptureStopReason::applicationTermination);
    while (naming_.isBusy()) co_await nextSignal(naming_, &NamingFlow::isBusyChanged);
    // The trash may be giving back a recording, which then waits for its name.
    while (activity_.state().trash == TrashPhase::changing) co_await nextSignal(activity_, &Activity::changed);

    const auto kept = co_await naming_.keepForNextStart().result();
    if (const auto error = kept.error()) {
        activity_.set(&Activity::State::isTerminating, false);
        notices_.present(error, AppText::bilingual(u"暂时无法安全退出", u"Cannot Quit Safely Yet"));
        co_return false;
    }
    while (activity_.needsTerminationPreparation()) co_await nextSignal(activity_, &Activity::changed);
    co_return true;
}

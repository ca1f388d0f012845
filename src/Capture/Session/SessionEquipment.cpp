#include "Capture/Session/SessionEquipment.h"

#include "Capture/Session/SessionFailures.h"

Async<> SessionEquipment::stopCollecting(SessionFailures& failures) const {
    co_await failures.noteIssue(interaction->channel(), interaction->stop());
    co_await failures.noteIssue(clipboard->channel(), clipboard->stop());
    co_await failures.noteIssue(audio->channel(), audio->stop());
    co_await failures.noteIssue(CaptureChannel::transcription, transcription->stop());
    co_await failures.noteIssue(CaptureChannel::application, sentinel->stop());
    co_await failures.noteIssue(context->channel(), context->stop());
}

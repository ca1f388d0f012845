#include "Capture/Session/RecordingTime.h"

#include "Core/Models/Capture/LongestRecording.h"

using namespace std::chrono_literals;

RecordingTime::RecordingTime(Clock& clock, CaptureSessionContext context)
    : clock_(clock), context_(std::move(context)) {}

Async<> RecordingTime::run() {
    constexpr auto untilReminder = 10min;
    co_await countTo(untilReminder);
    context_.recorder->record(
        {.type = QStringLiteral("session.duration-reminder"), .source = CaptureChannel::application});
    co_await countTo(longestRecording);
    Q_EMIT limitReached();
}

Async<> RecordingTime::countTo(std::chrono::milliseconds end) {
    for (;;) {
        const std::chrono::milliseconds now(context_.clock->offsetMilliseconds());
        Q_EMIT elapsed(now.count());
        if (now >= end) co_return;
        co_await clock_.sleepInStep(100ms);
    }
}

#include "Capture/Session/SessionEquipment.h"

Async<> SessionEquipment::stopCollecting() const {
    co_await interaction->stop();
    co_await clipboard->stop();
    co_await audio->stop();
    co_await transcription->stop();
    co_await sentinel->stop();
    co_await context->stop();
}

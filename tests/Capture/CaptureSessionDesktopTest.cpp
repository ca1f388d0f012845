#include "Capture/CaptureSessionService.h"
#include "Capture/Session/SystemEquipment.h"
#include "Support/Speaker.h"

#include <gmock/gmock.h>

TEST(CaptureSession, RecordsTheNarration) {
    const Speaker speaker;
    const TemporaryFolder folder;
    SystemClock clock;
    CapturePermissionService permissions(clock);
    CaptureSessionService service(clock, folder.path(u"Captures"), permissions, [&](const SessionHandlers& handlers) {
        return makeSystemEquipment(clock, handlers);
    });
    runAsync(service.start(QStringLiteral("en_US")));
    const qint64 beginningMs = service.elapsedMilliseconds();
    speaker.speak();
    runAsync(service.stop(CaptureStopReason::user));

    const CaptureSessionResult result = service.lastCompletedSession().value();
    const FoundSound found = findSound(speaker.speech(), playedSound(result.audioPath.value()));
    EXPECT_GT(found.likeness, 0.95);
    const auto begun = std::ranges::find(result.events, QStringLiteral("audio.recording.started"), &SessionEvent::type);
    EXPECT_GE(begun->offsetMs + found.start.count(), beginningMs);
    EXPECT_EQ(result.assets.back().kind, u"audio.original");
}

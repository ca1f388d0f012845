#include "Capture/CaptureSessionService.h"
#include "Capture/Session/SystemEquipment.h"
#include "Support/Speaker.h"

#include <gmock/gmock.h>

class CaptureSessionDesktopTest : public testing::Test {
  protected:
    const TemporaryFolder folder;
    SystemClock clock;
    CapturePermissionService permissions{clock};
    CaptureSessionService service{
        clock, folder.path(u"Captures"), permissions,
        [this](const SessionHandlers& handlers) { return makeSystemEquipment(clock, handlers); }};
};

TEST_F(CaptureSessionDesktopTest, RecordsTheNarration) {
    const Speaker speaker;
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

/// The last test: from here on this desktop has no microphone.
TEST_F(CaptureSessionDesktopTest, EndsWhenTheMicrophoneIsLost) {
    runAsync(service.start(QStringLiteral("en_US")));
    QProcess::execute(QStringLiteral("pactl"),
                      {QStringLiteral("unload-module"), QStringLiteral("module-remap-source")});
    waitUntil([&] { return service.lastCompletedSession().has_value(); });
    EXPECT_EQ(service.lastCompletedSession()->stopReason, CaptureStopReason::coreCollectorFailure);
    EXPECT_TRUE(service.lastCompletedSession()->audioPath);
}

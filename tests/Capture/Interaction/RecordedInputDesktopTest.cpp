#include "Capture/CaptureSessionService.h"
#include "Capture/Session/SystemEquipment.h"
#include "Support/Printing.h"
#include "Support/Programs.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"

#include <QGuiApplication>

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::UnorderedElementsAre;

TEST(RecordedInput, IsInTheResultOfARecording) {
    const RunningApplications applications;
    const Terminal editor(applications, u"editor"_s, {u"-geometry"_s, u"60x10+40+50"_s});
    const TemporaryFolder folder;
    SystemClock clock;
    CapturePermissionService permissions(clock);
    CaptureSessionService service(clock, folder.path(u"Captures"), permissions, [&](const SessionHandlers& handlers) {
        return makeSystemEquipment(clock, handlers);
    });
    runAsync(service.start(u"en_US"_s));
    run(u"xdotool"_s, u"mousemove 140 120 click 1 key ctrl+s keydown ctrl click 3 keyup ctrl click 5"_s.split(u' '));
    runAsync(service.stop(CaptureStopReason::user));

    std::vector<QString> found;
    for (const SessionEvent& event : service.lastCompletedSession().value().events) {
        const bool isInput = event.source == CaptureChannel::interaction || event.source == CaptureChannel::focus;
        if (!isInput) continue;
        found.push_back(event.type);
        const bool hasPictures = event.type != u"input.scroll";
        EXPECT_EQ(event.assetRefs.empty(), !hasPictures) << event.type.toStdString();
    }
    EXPECT_THAT(found, UnorderedElementsAre(u"input.click"_s, u"semantic.action"_s, u"semantic.action"_s,
                                            u"focus.point"_s, u"input.scroll"_s));
}

/// Markers can only be drawn with this kind of application.
int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    const QGuiApplication application(argc, argv);
    return RUN_ALL_TESTS();
}

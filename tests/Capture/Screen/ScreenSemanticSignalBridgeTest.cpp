#include "Capture/Screen/ScreenSemanticSignalBridge.h"
#include "Support/FakeEquipment.h"
#include "Support/Printing.h"
#include "Support/RunAsync.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

const ContextSnapshot editor{
    .applicationName = QStringLiteral("Editor"),
    .bundleIdentifier = QStringLiteral("org.example.editor"),
    .windowTitle = QStringLiteral("标题"),
    .windowFrame = ScreenRect{.x = 10, .y = 20.5, .width = 1440, .height = 900, .displayID = 2},
    .documentPath = QStringLiteral("/a/b.txt"),
};

TEST(ScreenSemanticSignalBridgeTest, TellsWhatIsInFrontBeforeThePictureIsTaken) {
    FakeEquipment test;
    const SessionEquipment equipment = test.maker()({});
    ScreenSemanticSignalBridge bridge(*equipment.screen);
    bridge.follow(*equipment.context);
    test.snapshots = {editor};
    test.acts["screen.captureObservation window.changed"] = [&]() -> Async<> {
        EXPECT_THAT(test.semanticSignals, SizeIs(1));
        co_return;
    };
    EXPECT_THAT(runAsync(bridge.captureKeyframes(QStringLiteral("window.changed"))), ElementsAre(u"frame-1"));

    const ScreenSemanticSignals& window = test.semanticSignals.at(2);
    EXPECT_EQ(window.scopeFingerprint, u"6e67581d4dfb10d3d79d99533a988c47de6e5984a475aa18b2390cd18fdb7114");
    EXPECT_EQ(window.accessibilityFingerprint, u"278fe9fe95f81105673cb1fa450bdf09b117469652b17ff39cd5cde8bf0706e1");
    EXPECT_EQ(window.ocrFingerprint, std::nullopt);

    test.snapshots.clear();  // a program that may not be observed came to the front
    bridge.refreshFromLatestContext();
    EXPECT_THAT(test.semanticSignals, IsEmpty());
}

TEST(ScreenSemanticSignalsTest, NeedAVisibleWindowOfAKnownApplication) {
    const std::function<void(ContextSnapshot&)> faults[] = {
        [](ContextSnapshot& snapshot) { snapshot.windowFrame.reset(); },
        [](ContextSnapshot& snapshot) { snapshot.windowFrame->displayID = 0; },
        [](ContextSnapshot& snapshot) { snapshot.windowFrame->height = 0; },
        [](ContextSnapshot& snapshot) {
            snapshot.applicationName.reset();
            snapshot.bundleIdentifier.reset();
        },
    };
    for (const auto& fault : faults) {
        ContextSnapshot snapshot = editor;
        fault(snapshot);
        EXPECT_EQ(ScreenSemanticSignals::productionWindowSignals(snapshot), std::nullopt);
    }
}

}  // namespace

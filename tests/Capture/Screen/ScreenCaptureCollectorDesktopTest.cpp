#include "Capture/Screen/DesktopCamera.h"
#include "Capture/Screen/ScreenCaptureCollector.h"
#include "Platform/Displays.h"
#include "Support/CaptureContext.h"
#include "Support/Programs.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

bool shows(const QString& path, QRgb color) {
    const QImage image(path);
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x) {
            if (image.pixel(x, y) == color) return true;
        }
    }
    return false;
}

class ScreenCaptureCollectorTest : public testing::Test {
  protected:
    ScreenObservationResult look() { return runAsync(collector.captureObservation(u"test"_s)); }

    const RunningApplications applications;
    const std::function<std::optional<RunningApplication>()> frontmost = [this] { return applications.frontmost(); };
    const TemporaryFolder folder;
    SystemClock clock;
    ScreenCaptureCollector collector{
        clock, ScreenCapturePolicy(),
        [](const CaptureFailure& failure) { ADD_FAILURE() << failure.message.toStdString(); },
        std::make_unique<DesktopCamera>(clock, ScreenCapturePolicy(), ScreenGrabber::ofDesktop(),
                                        DesktopCamera::Surroundings{
                                            .front = [this] { return DesktopCamera::Front::of(applications); },
                                            .mayDisplaceWindows = []() -> Async<bool> { co_return false; },
                                        })};
};

TEST_F(ScreenCaptureCollectorTest, RemembersWhatWasTypedInAWindowThatHasClosed) {
    std::optional<Terminal> form(std::in_place, applications, u"form"_s, QStringList{u"-fg"_s, u"red"_s});
    waitUntil([&] { return form->isFrontmost(); });
    runAsync(collector.start(beginningNow(folder.path(), clock)));
    run(u"xdotool"_s, {u"type"_s, u"4711"_s});
    const auto showsText = [&](const std::vector<QString>& assetIDs) {
        const std::vector<CapturedAsset> assets = collector.capturedAssets();
        const auto asset = std::ranges::find(assets, assetIDs.at(0), &CapturedAsset::id);
        return shows(asset->sourcePath, 0xFFFF0000);
    };
    waitUntil([&] { return showsText(look().assetRefs); });
    const quint32 window = form->window().id;
    form.reset();
    waitUntil([&] { return !showsText(look().assetRefs); });
    EXPECT_TRUE(showsText(runAsync(collector.keepLastLook(window))));
}

TEST_F(ScreenCaptureCollectorTest, SeesEveryTypedLetterButNoPasswordManager) {
    const Terminal editor(applications, u"editor"_s, {u"-bg"_s, u"blue"_s, u"-geometry"_s, u"60x10+40+50"_s});
    waitUntil([&] { return frontmost() && frontmost()->processIdentifier == editor.pid(); });
    EXPECT_EQ(runAsync(collector.prepare()).status, CollectorStatus::ready);
    const quint32 display = Displays().all().front().id;
    collector.setSemanticSignals({{display, {.scopeFingerprint = u"a"_s, .accessibilityFingerprint = u"a"_s}}});
    runAsync(collector.start(beginningNow(folder.path(), clock)));
    const auto before = look().assetRefs;
    EXPECT_THAT(before, SizeIs(1));
    run(u"xdotool"_s, {u"key"_s, u"period"_s});
    waitUntil([&] { return look().assetRefs != before; });

    const QString manager = folder.path(u"keepassxc");
    ASSERT_TRUE(QFile::copy(u"/usr/bin/xterm"_s, manager));
    const Terminal secret(applications, u"secret"_s, {u"-bg"_s, u"red"_s, u"-geometry"_s, u"60x10+700+50"_s}, manager);
    waitUntil([&] { return frontmost() && frontmost()->processIdentifier == secret.pid(); });
    EXPECT_THAT(look().assetRefs, IsEmpty());
    run(u"xdotool"_s, {u"windowactivate"_s, u"--sync"_s, QString::number(editor.window().id)});
    waitUntil([&] { return look().assetRefs.size() == 1; });  // its window is still there, but not in front

    runAsync(collector.finish(u"session.stop.user"_s));
    for (const CapturedAsset& asset : collector.capturedAssets()) {
        EXPECT_TRUE(shows(asset.sourcePath, 0xFF0000FF));
        EXPECT_FALSE(shows(asset.sourcePath, 0xFFFF0000));
    }
}

}  // namespace

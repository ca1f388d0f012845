#include "Capture/Screen/DesktopCamera.h"
#include "Platform/SelfCaptureExclusion.h"
#include "Platform/SessionLock.h"
#include "Support/FakeClock.h"
#include "Support/RunAsync.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

const RunningApplication editor{.processIdentifier = 1, .executable = u"/usr/bin/gnome-text-editor"_s};
const RunningApplication passwords{.processIdentifier = 2, .executable = u"/usr/bin/keepassxc"_s};

/// Some windows, the front one first, and mostly no display.
struct FakeDesktop final : ScreenGrabber {
    std::optional<ScreenPictures> grab(int, const Exclusion& isExcluded) override {
        if (onGrab) onGrab();
        ScreenPictures pictures{.displays = displays, .mayShowAnyWindow = mayShowAnyWindow};
        std::ranges::copy_if(windows, std::back_inserter(pictures.excluded),
                             [&](const ExcludedWindow& window) { return isExcluded(window.owner); });
        return pictures;
    }
    std::function<void()> onGrab;
    std::vector<ScreenPicture> displays;
    bool mayShowAnyWindow = false;
    std::vector<ExcludedWindow> windows;
};

/// A desktop that is recorded while the clock stands still.
class PicturesWithPasswordManager : public testing::Test {
  protected:
    bool isWithheld() { return runAsync(camera.captureScreenBatch({})).privacySuppressed; }
    void expectAMomentWithout(const char* after) {
        EXPECT_TRUE(isWithheld()) << after;
        clock.advance(749ms);
        EXPECT_TRUE(isWithheld()) << after;
        clock.advance(1ms);
        EXPECT_FALSE(isWithheld()) << after;
    }

    const ExcludedWindow letter{.id = 1, .owner = editor, .isOnScreen = true};
    const ExcludedWindow vault{.id = 2, .owner = passwords, .isOnScreen = true};
    const ExcludedWindow entry{.id = 3, .owner = passwords, .isOnScreen = true};
    const ExcludedWindow minimised{.id = 2, .owner = passwords};
    const ExcludedWindow own{
        .id = 4, .owner = {.bundleIdentifier = SelfCaptureExclusion::ownBundleIdentifier()}, .isOnScreen = true};

    FakeClock clock;
    const std::shared_ptr<FakeDesktop> desktop = std::make_shared<FakeDesktop>();
    bool mayDisplaceWindows = false;
    DesktopCamera camera{
        clock,
        ScreenCapturePolicy(),
        desktop,
        {.front = [this] { return std::optional(DesktopCamera::Front{desktop->windows.front().owner}); },
         .mayDisplaceWindows = [this]() -> Async<bool> { co_return mayDisplaceWindows; }}};
};

TEST_F(PicturesWithPasswordManager, AreWithheldUntilItHasFadedOut) {
    desktop->windows = {letter};
    EXPECT_FALSE(isWithheld());

    desktop->windows = {vault, letter};
    EXPECT_TRUE(isWithheld());
    clock.advance(10s);
    EXPECT_TRUE(isWithheld());
    desktop->windows = {letter, entry, vault};
    expectAMomentWithout("it left the front");

    desktop->windows = {letter, vault};
    expectAMomentWithout("one of its windows closed behind another one");
    desktop->windows = {letter, minimised};
    expectAMomentWithout("it was minimised");

    camera.noteActivation(passwords);
    camera.noteActivation(editor);
    expectAMomentWithout("it was in front between two pictures");
}

TEST_F(PicturesWithPasswordManager, AreWithheldWhileItMayBeSeenElsewhere) {
    struct Case {
        const char* name;
        std::vector<ExcludedWindow> windows;
        bool isWithheld;
    };
    const Case cases[] = {
        {"none", {letter}, false},
        {"only our own", {letter, own}, false},
        {"behind the letter", {letter, vault}, true},
        {"minimised", {letter, minimised}, true},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.name);
        desktop->windows = one.windows;
        isWithheld();
        clock.advance(1s);
        EXPECT_FALSE(isWithheld());
        for (bool* const isOpen : {&desktop->mayShowAnyWindow, &mayDisplaceWindows}) {
            *isOpen = true;
            EXPECT_EQ(isWithheld(), one.isWithheld);
            clock.advance(10s);
            EXPECT_EQ(isWithheld(), one.isWithheld);
            *isOpen = false;
            if (one.isWithheld) expectAMomentWithout("the view was closed");
        }
    }
}

TEST_F(PicturesWithPasswordManager, ShowNoWindowElsewhereThanAtItsPlace) {
    desktop->windows = {letter, own};
    desktop->displays = {{.display = {.id = 7}, .image = QImage(4, 3, QImage::Format_RGB32)}};
    const auto expect = [&](bool isRearranged) {
        const CapturedScreenBatch batch = runAsync(camera.captureScreenBatch({}));
        EXPECT_EQ(batch.isRearranged, isRearranged);
        EXPECT_EQ(batch.frames.empty(), isRearranged);
        EXPECT_FALSE(batch.privacySuppressed);
    };
    clock.advance(1h);
    expect(false);
    desktop->mayShowAnyWindow = true;
    expect(true);
    desktop->mayShowAnyWindow = false;
    clock.advance(499ms);
    expect(true);
    clock.advance(1ms);
    expect(false);
}

TEST_F(PicturesWithPasswordManager, AreWithheldWhileTheSessionIsLocked) {
    clock.advance(24h);  // the other tests have their times before
    desktop->windows = {letter};
    desktop->onGrab = [&] { SessionLock::note(true, clock.monotonic()); };
    EXPECT_TRUE(isWithheld()) << "it was locked while the picture was taken";
    desktop->onGrab = nullptr;
    clock.advance(10s);
    EXPECT_TRUE(isWithheld());
    SessionLock::note(false, clock.monotonic());
    clock.advance(SessionLock::fading - 1ms);
    EXPECT_TRUE(isWithheld());
    clock.advance(1ms);
    EXPECT_FALSE(isWithheld());
}

TEST(DesktopCamera, ComparesEachPictureByWhatItShowsAndWhatIsKnownOfItNow) {
    FakeClock clock;
    const auto desktop = std::make_shared<FakeDesktop>();
    DesktopCamera camera(clock, ScreenCapturePolicy(), desktop,
                         {.front = [] { return std::optional(DesktopCamera::Front{editor}); }});
    QImage image(40, 30, QImage::Format_RGB32);
    image.fill(Qt::white);
    const auto expectSignature = [&](const QString& window) {
        const ScreenSemanticSignals signals{.scopeFingerprint = window};
        desktop->displays = {{.display = {.id = 7, .bounds = image.rect()}, .image = image.copy()}};
        const auto batch = runAsync(camera.captureScreenBatch({{7, signals}}));
        ASSERT_EQ(batch.frames.size(), 1u);
        EXPECT_EQ(batch.frames[0].signature, ScreenPerceptualSignature::of(image, 7, signals, ScreenCapturePolicy()));
    };
    expectSignature(u"letter"_s);
    expectSignature(u"letter, saved"_s);
    image.setPixelColor(20, 20, Qt::black);
    expectSignature(u"letter, saved"_s);
}

}  // namespace

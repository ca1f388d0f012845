#include "Capture/Screen/DesktopCamera.h"
#include "Support/FakeClock.h"
#include "Support/RunAsync.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

const RunningApplication editor{.processIdentifier = 1, .executable = u"/usr/bin/gnome-text-editor"_s};
const RunningApplication passwords{.processIdentifier = 2, .executable = u"/usr/bin/keepassxc"_s};

/// The windows of some programs, the front one first, and mostly no display.
struct FakeDesktop final : ScreenGrabber {
    std::optional<ScreenPictures> grab(int, const Exclusion& isExcluded) override {
        for (const RunningApplication& application : applications) isExcluded(application);
        return ScreenPictures{.displays = displays, .showsMiniatures = showsMiniatures};
    }
    std::vector<ScreenPicture> displays;
    bool showsMiniatures = false;
    std::vector<RunningApplication> applications{editor};
};

TEST(DesktopCamera, WaitsUntilAPasswordManagerHasFadedOut) {
    FakeClock clock;
    const auto desktop = std::make_shared<FakeDesktop>();
    const auto frontmost = [desktop] { return std::optional(desktop->applications.front()); };
    DesktopCamera camera(clock, ScreenCapturePolicy(), frontmost, desktop);
    const auto isWithheld = [&] { return runAsync(camera.captureScreenBatch({})).privacySuppressed; };
    const auto expectHalfASecondWithout = [&](const char* after) {
        EXPECT_TRUE(isWithheld()) << after;
        clock.advance(499ms);
        EXPECT_TRUE(isWithheld()) << after;
        clock.advance(1ms);
        EXPECT_FALSE(isWithheld()) << after;
    };
    EXPECT_FALSE(isWithheld());

    desktop->applications = {passwords, editor};
    EXPECT_TRUE(isWithheld());
    clock.advance(10s);
    EXPECT_TRUE(isWithheld());
    desktop->applications = {editor, passwords};
    expectHalfASecondWithout("it left the front");

    desktop->applications = {editor};
    expectHalfASecondWithout("it closed behind another window");

    desktop->showsMiniatures = true;
    EXPECT_FALSE(isWithheld()) << "there is none to be shown in miniature";
    desktop->applications = {editor, passwords};
    EXPECT_TRUE(isWithheld());
    clock.advance(10s);
    EXPECT_TRUE(isWithheld());
    desktop->showsMiniatures = false;
    expectHalfASecondWithout("it was shown in miniature");

    camera.noteActivation(passwords);
    camera.noteActivation(editor);
    expectHalfASecondWithout("it was in front between two pictures");
}

TEST(DesktopCamera, ComparesEachPictureByWhatItShowsAndWhatIsKnownOfItNow) {
    FakeClock clock;
    const auto desktop = std::make_shared<FakeDesktop>();
    DesktopCamera camera(clock, ScreenCapturePolicy(), [] { return std::optional(editor); }, desktop);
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

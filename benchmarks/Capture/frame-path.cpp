// frame-path ours|theirs|seen: what happens to frames of the screen, many times over.
#include "Capture/Privacy/CapturePrivacyPolicy.h"
#include "Capture/Screen/Png.h"
#include "Capture/Screen/ScreenSimilarityClassifier.h"
#include "Platform/ScreenGrabber.h"

#include <cstdio>
#include <ctime>

namespace {

constexpr int frames = 60;

ScreenPerceptualSignature signatureOf(const QImage& image) {
    const QString same = QStringLiteral("known");
    return ScreenPerceptualSignature::of(image, 1, {same, same, same, same}, ScreenCapturePolicy());
}

QImage grab(ScreenGrabber& screen, int greatestWidth) {
    const auto isExcluded = [](const RunningApplication& application) {
        return CapturePrivacyPolicy::isExcluded(application);
    };
    const auto pictures = screen.grab(greatestWidth, isExcluded);
    return pictures ? pictures->displays.at(0).image : QImage();
}

double processorMilliseconds() { return 1000.0 * static_cast<double>(std::clock()) / CLOCKS_PER_SEC; }

}  // namespace

int main(int, char** arguments) {
    const QByteArray work = arguments[1];
    const int width = work == "seen" ? 1280 : 1920;  // recordings take smaller pictures, QImage::save does not
    const auto screen = ScreenGrabber::ofDesktop();
    const QImage first = grab(*screen, width);
    const ScreenPerceptualSignature known = signatureOf(first);
    const double start = processorMilliseconds();
    for (int i = 0; i < frames; ++i) {
        if (work == "theirs") {
            first.save(QStringLiteral("theirs%1.png").arg(i));
            continue;
        }
        const QImage frame = grab(*screen, width);
        const auto decision = ScreenSimilarityClassifier::compare(known, signatureOf(frame), ScreenCapturePolicy());
        if (!decision.mayReuseCanonicalAsset()) return 1;  // nothing moves here
        if (work == "ours") Png::write(frame, QStringLiteral("ours%1.png").arg(i));
    }
    if (work == "seen") {
        std::printf("A frame that is passed over takes %.1f ms of processor time.\n",
                    (processorMilliseconds() - start) / frames);
    }
}

#include "Capture/Screen/ScreenFingerprint.h"
#include "Support/Printing.h"

#include <gtest/gtest.h>

using namespace ScreenFingerprint;

namespace {

QImage plain(QSize size, QRgb color) {
    QImage image(size, QImage::Format_RGB32);
    image.fill(color);
    return image;
}

/// Lighter to the right when `slope` is positive.
QImage gradient(int slope) {
    QImage image = plain({256, 100}, 0);
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x) {
            const int grey = slope > 0 ? x : 255 - x;
            image.setPixel(x, y, qRgb(grey, grey, grey));
        }
    }
    return image;
}

}  // namespace

TEST(ScreenFingerprint, ExactOneIsOfSizeAndPixels) {
    QImage image = plain({2, 1}, qRgb(1, 2, 3));
    // printf '2x1:rgba8:\1\2\3\377\1\2\3\377' | sha256sum
    EXPECT_EQ(exactPixelFingerprint(image),
              QStringLiteral("e7c268346cbe1de0bc4e4b745c415629fe897ca85b1842ee0f348753d41dfbae"));
    const auto same = plain({1, 2}, qRgb(1, 2, 3));
    EXPECT_NE(exactPixelFingerprint(same), exactPixelFingerprint(image));
    EXPECT_FALSE(exactPixelFingerprint(QImage()));
}

TEST(ScreenFingerprint, HashTellsWhereItGetsDarker) {
    EXPECT_EQ(differenceHash(gradient(-1)), ~quint64(0));
    EXPECT_EQ(differenceHash(gradient(1)), 0u);
    for (const QSize size : {QSize(1280, 720), QSize(1280, 719), QSize(333, 100), QSize(5, 5), QSize(1, 1)}) {
        for (const QRgb color : {0xFFFFFFFF, 0xFF000000, 0xFF123456, 0xFF808080, 0xFFFEDCBA}) {
            EXPECT_EQ(differenceHash(plain(size, color)), 0u) << size.width() << ' ' << color;
        }
    }
    // Only the upper left corner is light, so in the two upper rows the first spot is lighter than the next.
    QImage corner = plain({900, 800}, 0);
    for (int y = 0; y < 200; ++y) {
        for (int x = 0; x < 100; ++x) corner.setPixel(x, y, qRgb(255, 255, 255));
    }
    EXPECT_EQ(differenceHash(corner), 0x0101u);
}

TEST(ScreenFingerprint, SamplesAreGreyRowsFromTheTop) {
    QImage image = plain({400, 200}, 0);
    for (int x = 0; x < 100; ++x) {
        for (int y = 0; y < 100; ++y) image.setPixel(x, y, qRgb(255, 255, 255));
    }
    EXPECT_EQ(lumaSamples(image, 4, 2), (std::vector<quint8>{255, 0, 0, 0, 0, 0, 0, 0}));
    const auto grey = lumaSamples(plain({64, 64}, qRgb(200, 200, 200)), 3, 3);
    EXPECT_EQ(grey, std::vector<quint8>(9, 200));
    EXPECT_FALSE(lumaSamples(image, 0, 54));
    EXPECT_FALSE(lumaSamples(QImage(), 96, 54));
}

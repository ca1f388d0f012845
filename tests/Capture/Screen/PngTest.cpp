#include "Capture/Screen/Png.h"
#include "Core/Error.h"

#include <functional>
#include <gtest/gtest.h>
#include <random>

TEST(Png, IsReadBackPixelForPixel) {
    std::mt19937 random;
    // Noise does not pack at all; the other pictures do, in different ways.
    const std::function<QRgb(int, int)> pictures[] = {
        [](int, int) { return 0xFFFFFFFF; },
        [](int x, int y) { return qRgb(x, y, x * y / 100); },
        [&](int, int) { return 0xFF000000 | static_cast<QRgb>(random()); },
    };
    for (const QSize size : {QSize(1, 1), QSize(3, 2), QSize(1281, 721)}) {
        for (const auto& picture : pictures) {
            QImage image(size, QImage::Format_RGB32);
            for (int y = 0; y < image.height(); ++y) {
                for (int x = 0; x < image.width(); ++x) image.setPixel(x, y, picture(x, y));
            }
            const auto read = QImage::fromData(Png::encode(image), "PNG").convertToFormat(QImage::Format_RGB32);
            EXPECT_EQ(read, image) << size.width();
        }
    }
    EXPECT_THROW(Png::encode(QImage()), Error);
}

#include "Capture/Markers/FocusImage.h"

#include <QGuiApplication>

#include <gtest/gtest.h>

namespace {

/// A display of 640x400 points to the right of another one, and a picture of it with twice the pixels.
const QRectF display(1000, 0, 640, 400);

/// Each pixel tells where it was: red from left to right, green from top to bottom, in steps of 8.
QImage picture(int width = 1280, int height = 800) {
    QImage image(width, height, QImage::Format_RGB32);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) image.setPixel(x, y, qRgb(x / 8, y / 8, 0));
    }
    return image;
}
QPoint originOf(const QImage& crop) { return {qRed(crop.pixel(0, 0)) * 8, qGreen(crop.pixel(0, 0)) * 8}; }

FocusGesture gesture(FocusGestureKind kind, std::vector<QPointF> points) {
    FocusGesture result;
    result.kind = kind;
    result.points = std::move(points);
    return result;
}

/// The part of the picture that was drawn on.
QRect drawnPart(const QImage& before, const QImage& after) {
    QRect part;
    for (int y = 0; y < before.height(); ++y) {
        for (int x = 0; x < before.width(); ++x) {
            if (before.pixel(x, y) != after.pixel(x, y)) part |= QRect(x, y, 1, 1);
        }
    }
    return part;
}

constexpr auto point = FocusGestureKind::point, region = FocusGestureKind::region;

}  // namespace

TEST(FocusImage, CropsAroundTheMark) {
    const struct {
        FocusGesture gesture;
        QRect crop;
    } cases[] = {
        {gesture(point, {{1320, 200}}), {488, 248, 300, 300}},  // at the greatest wanted size around (640, 400)
        {gesture(point, {{999.5, 0}}), {0, 0, 149, 150}},       // the pointer was at the edge
        {gesture(region, {{1200, 100}, {1400, 120}, {1300, 300}}), {320, 120, 560, 560}},
        {gesture(region, {{1200, 100}, {20, 20}}), {248, 48, 300, 300}},  // one end is on the other display
    };
    for (const auto& [gesture, expected] : cases) {
        const QImage crop = FocusImage::croppedImage(picture(), gesture, display).value();
        EXPECT_EQ(crop.size(), expected.size()) << expected.x();
        EXPECT_EQ(originOf(crop), expected.topLeft() / 8 * 8);
    }
    EXPECT_EQ(FocusImage::croppedImage(picture(200, 150), gesture(point, {{1320, 200}}), display)->size(),
              QSize(160, 150));
    EXPECT_FALSE(FocusImage::croppedImage(picture(), gesture(point, {{20, 20}}), display));
}

TEST(FocusImage, DrawsTheNumberedMark) {
    const QImage before = picture();
    const auto drawn = [&](const FocusGesture& gesture) {
        return drawnPart(before, FocusImage::annotatedImage(before, gesture, 7, display));
    };
    // A circle with a radius of 1280 / 45 and lines of 4 pixels, and the number in a disc of 40 beside it.
    EXPECT_EQ(drawn(gesture(point, {{1320, 200}})), QRect(609, 345, 86, 86));
    EXPECT_EQ(drawn(gesture(point, {{20, 300}})), QRect(0, 545, 55, 86)) << "moved to the edge";
    EXPECT_EQ(drawn(gesture(point, {{1640, 0}})), QRect(1225, 0, 55, 55)) << "the badge where there is room";
    EXPECT_EQ(drawn(gesture(region, {{1100, 100}, {1400, 100}, {1400, 300}})), QRect(198, 165, 637, 437));
    EXPECT_EQ(drawn(gesture(region, {})), QRect());

    const QImage marked = FocusImage::annotatedImage(before, gesture(point, {{1320, 200}}), 7, display);
    const QImage other = FocusImage::annotatedImage(before, gesture(point, {{1320, 200}}), 8, display);
    EXPECT_TRUE(QRect(654, 345, 40, 40).contains(drawnPart(marked, other))) << "the number stands in its badge";
    const QRect inside(622, 382, 36, 36);
    EXPECT_EQ(marked.copy(inside), before.copy(inside)) << "what is marked can be seen";
    EXPECT_FALSE(drawnPart(marked, other).isEmpty());
}

TEST(FocusImage, HidesNoTextWithTheNumberWhereThereIsAPlainPlace) {
    const auto partWithout = [](std::initializer_list<QRect> texts) {
        QImage before = picture();
        for (const QRect& text : texts) {
            for (int x = text.left(); x <= text.right(); x += 4) {
                for (int y = text.top(); y <= text.bottom(); ++y) before.setPixel(x, y, qRgb(255, 255, 255));
            }
        }
        return drawnPart(before, FocusImage::annotatedImage(before, gesture(point, {{1320, 200}}), 7, display));
    };
    const QRect above(540, 340, 200, 30);
    const QRect below(540, 430, 200, 30);
    EXPECT_EQ(partWithout({above}), QRect(609, 369, 86, 86)) << "below, to the right";
    EXPECT_EQ(partWithout({above, below.adjusted(100, 0, 0, 0)}), QRect(585, 369, 86, 86)) << "below, to the left";
}

/// Texts can only be drawn with this kind of application.
int main(int argc, char** argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    testing::InitGoogleTest(&argc, argv);
    const QGuiApplication application(argc, argv);
    return RUN_ALL_TESTS();
}

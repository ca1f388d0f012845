#include "UI/Companion/MotionPlayback/Silhouette.h"

#include <gtest/gtest.h>

TEST(Silhouette, HasNoPixelInItWhereNothingIsDrawn) {
    QImage picture(9, 6, QImage::Format_ARGB32_Premultiplied);
    picture.fill(Qt::blue);
    picture.setPixelColor(3, 0, Qt::transparent);
    picture.setPixelColor(8, 5, Qt::transparent);

    const auto hasHoles = [&](QSize size, QPoint first, QPoint second) {
        const QRegion expected = QRegion({{}, size}) - QRect(first, QSize(1, 1)) - QRect(second, QSize(1, 1));
        return (Silhouette::outline(picture, size) ^ expected).isEmpty();
    };
    EXPECT_TRUE(hasHoles({9, 6}, {3, 0}, {8, 5}));
    EXPECT_TRUE(hasHoles({6, 4}, {2, 0}, {5, 3})) << "at a scale of 1.5";
    picture = picture.copy(1, 0, 8, 6);
    EXPECT_TRUE(hasHoles({4, 3}, {1, 0}, {3, 2})) << "at a scale of 2";
}

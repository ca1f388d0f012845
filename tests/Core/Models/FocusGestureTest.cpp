#include "Core/Models/Capture/FocusGesture.h"

#include <cmath>
#include <gmock/gmock.h>
#include <numbers>

namespace {

using Points = std::vector<QPointF>;

Points arc(const QPointF& center, double radius, double fromDegrees, double toDegrees) {
    Points points;
    for (int step = 0; step <= 30; ++step) {
        const double angle = (fromDegrees + (toDegrees - fromDegrees) * step / 30) * std::numbers::pi / 180;
        points.push_back(center + QPointF(1.5 * std::cos(angle), std::sin(angle)) * radius);
    }
    return points;
}

}  // namespace

TEST(FocusGesture, MeansWhatItSurroundsPointsAtOrCrosses) {
    // In a table whose cells are 60 wide and 20 high: the column and the row that are meant
    struct Case {
        const char* name;
        Points points;
        int column;
        int row;
    };
    const Case cases[] = {
        {"a circle", arc({210, 90}, 20, -90, 270), 3, 4},
        {"a circle with a gap", arc({210, 90}, 20, 0, 290), 3, 4},
        {"twice around", arc({210, 90}, 20, 30, 700), 3, 4},
        {"a box", {{170, 70}, {250, 70}, {250, 110}, {170, 110}, {170, 74}}, 3, 4},
        {"an arrow", {{20, 10}, {100, 45}, {210, 90}, {190, 88}, {210, 90}, {201, 74}}, 3, 4},
        {"an arrow upwards", {{210, 300}, {212, 200}, {210, 90}, {200, 105}, {211, 91}, {222, 104}}, 3, 4},
        {"a line that begins above its row", {{130, 75}, {150, 84}, {210, 90}, {280, 91}}, 3, 4},
        {"a line with a hook at its end", {{130, 90}, {210, 90}, {290, 91}, {286, 94}}, 3, 4},
        {"a fast line", {{120, 90}, {300, 90}}, 3, 4},
        {"a bracket", arc({240, 90}, 25, 80, 280), 3, 4},
    };
    for (const Case& test : cases) {
        const QPointF target = FocusGesture{.kind = FocusGestureKind::region, .points = test.points}.target();
        EXPECT_EQ(std::floor(target.x() / 60), test.column) << test.name << ' ' << target.x();
        EXPECT_EQ(std::floor(target.y() / 20), test.row) << test.name << ' ' << target.y();
    }
    const auto surrounded = [](const Points& points) {
        return FocusGesture{.kind = FocusGestureKind::region, .points = points}.surrounded();
    };
    EXPECT_TRUE(surrounded(cases[1].points).contains(QPointF(210, 90)));
    EXPECT_EQ(surrounded(cases[3].points), QRectF(170, 70, 80, 40));
    EXPECT_EQ(surrounded(cases[4].points), QRectF());
    EXPECT_EQ((FocusGesture{.points = {{7, 8}, {9, 9}}}.target()), QPointF(7, 8));
    EXPECT_EQ(FocusGesture{.kind = FocusGestureKind::region}.target(), QPointF());
}

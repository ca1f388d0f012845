#include "UI/Welcome/WelcomeTourWindowPolicy.h"

#include <gtest/gtest.h>

namespace Policy = WelcomeTourWindowPolicy;

namespace {

constexpr QSizeF fullSize(1180, 650);

void expectAlmost(const QRectF& frame, const QRectF& expected) {
    EXPECT_NEAR(frame.x(), expected.x(), 0.01);
    EXPECT_NEAR(frame.y(), expected.y(), 0.01);
    EXPECT_NEAR(frame.width(), expected.width(), 0.01);
    EXPECT_NEAR(frame.height(), expected.height(), 0.01);
}

}  // namespace

TEST(WelcomeTourWindowPolicy, OpensInTheMiddleAndFits) {
    const std::pair<QRectF, QRectF> cases[] = {
        {{0, 0, 1920, 1080}, {370, 215, 1180, 650}},
        {{0, 25, 1440, 875}, {130, 137.5, 1180, 650}},
        {{0, 0, 1024, 640}, {24, 51.186, 976, 537.627}},
        {{10, 10, 20, 20}, {19.5, 19.5, 1, 1}},
    };
    for (const auto& [screen, expected] : cases) {
        expectAlmost(Policy::centeredFrame(screen, fullSize, Policy::margin), expected);
    }
}

TEST(WelcomeTourWindowPolicy, ComesBackToTheScreenThatItCoversMost) {
    const QRectF left(0, 0, 1920, 1080);
    const QRectF right(1920, 0, 1920, 1080);
    struct Case {
        QRectF frame;
        std::vector<QRectF> screens;
        QRectF expected;
    };
    const Case cases[] = {
        {{400, 200, 1180, 650}, {left}, {400, 200, 1180, 650}},
        {{900, 200, 1180, 650}, {left}, {716, 200, 1180, 650}},
        {{0, 0, 1180, 650}, {{0, 0, 1024, 640}}, {24, 24, 976, 537.627}},
        {{1500, 100, 1180, 650}, {left, right}, {1944, 100, 1180, 650}},
        {{-3000, 100, 1180, 650}, {right, left}, {24, 100, 1180, 650}},
        {{50, 50, 100, 100}, {{10, 10, 30, 30}}, {24.5, 24.5, 1, 1}},
        {{-50, 0, 100, 100}, {{0, 0, 0, 500}}, {-50, 0, 100, 100}},
        {{-50, 0, 100, 100}, {}, {-50, 0, 100, 100}},
    };
    for (const auto& [frame, screens, expected] : cases) {
        expectAlmost(Policy::constrainedFrame(frame, screens, Policy::margin), expected);
    }
}

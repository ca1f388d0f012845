#include "UI/Companion/OrvelRecordingStopPanel.h"

#include <gtest/gtest.h>

TEST(OrvelRecordingStopPanel, LiesBesideTheBadge) {
    const QRect area(0, 0, 1920, 1040);
    const auto place = [&](QRect badge) { return OrvelRecordingStopPanel::frame(badge, area).topLeft(); };
    EXPECT_EQ(place({1760, 400, 160, 74}), QPoint(1760, 480));
    EXPECT_EQ(place({1760, 966, 160, 74}), QPoint(1760, 908)) << "above it where there is no room below";
    EXPECT_EQ(place({1800, 400, 160, 74}), QPoint(1760, 480));
}

#include "Platform/Settings.h"
#include "Support/TemporaryFolder.h"
#include "UI/Companion/CompanionPlacement.h"
#include "UI/Companion/OrvelRecordingStopPanel.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;

namespace {

const QRect left(0, 0, 1920, 1040), right(1920, 200, 1280, 800);

TEST(CompanionPlacement, KeepsThePanelOnTheScreenThatHasMostOfIt) {
    const struct {
        QRect panel;
        QRect area;
        QPoint place;
    } cases[] = {
        {{100, 100, 336, 504}, left, {100, 100}},    {{1700, 100, 336, 504}, left, {1584, 100}},
        {{1800, 100, 336, 504}, right, {1920, 200}}, {{5000, 5000, 336, 504}, right, {2864, 496}},
        {{-900, 900, 336, 504}, left, {0, 536}},     {{10, 10, 336, 2000}, left, {10, -960}},
    };
    for (const auto& [panel, area, place] : cases) {
        const auto best = CompanionPlacement::bestArea({left, right}, panel);
        EXPECT_EQ(best, area);
        EXPECT_EQ(CompanionPlacement::clamped(panel, *best).topLeft(), place);
    }
    EXPECT_FALSE(CompanionPlacement::bestArea({}, cases[0].panel));
}

TEST(CompanionPlacement, ForgetsAPlaceWithoutSense) {
    const TemporaryFolder folder;
    Settings settings(folder.path(u"settings.json"_s));
    const QPoint usual = CompanionPlacement::lowerLeft(settings);
    for (const char* damaged : {"", "[1,2]", R"({"x":1})", R"({"x":"1","y":2})", R"({"x":1e300,"y":2})"}) {
        settings.set(u"OrvelCompanion.halfBodyOrigin.v2"_s, QByteArray(damaged));
        EXPECT_EQ(CompanionPlacement::lowerLeft(settings), usual) << damaged;
    }
    CompanionPlacement::saveLowerLeft(settings, {812, 640});
    EXPECT_EQ(CompanionPlacement::lowerLeft(settings), QPoint(812, 640));
}

TEST(OrvelRecordingStopPanel, LiesBesideTheBadge) {
    const auto place = [](QRect badge) { return OrvelRecordingStopPanel::frame(badge, left).topLeft(); };
    EXPECT_EQ(place({1760, 400, 160, 74}), QPoint(1760, 480));
    EXPECT_EQ(place({1760, 966, 160, 74}), QPoint(1760, 908)) << "above it where there is no room below";
    EXPECT_EQ(place({1800, 400, 160, 74}), QPoint(1760, 480));
}

}  // namespace

#include "UI/Companion/MotionPlayback/OrvelIdleDockState.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using State = OrvelIdleDockState;
using Side = State::Side;

TEST(OrvelIdleDockState, ComesBackToWhereItWasDocked) {
    const QStringList screens{u"first"_s, u"second"_s};
    const std::vector<std::tuple<QString, double, QString, double>> cases{
        {u"second"_s, 0.4, u"second"_s, 0.4},    {u"gone"_s, 0.4, u"first"_s, 0.4},
        {u"first"_s, 1.7, u"first"_s, 1},        {u"first"_s, -0.2, u"first"_s, 0},
        {u"first"_s, HUGE_VAL, u"first"_s, 0.5}, {u"first"_s, std::nan(""), u"first"_s, 0.5},
    };
    for (const auto& [screen, height, newScreen, newHeight] : cases) {
        State state{.placement = State::Placement{screen, Side::right, height}, .deadline = 5};
        state.restore(state.placement, screens);
        EXPECT_EQ(state.placement, (State::Placement{newScreen, Side::right, newHeight})) << height;
        EXPECT_EQ(state.presentation, State::Presentation::collapsed);
        EXPECT_FALSE(state.deadline);
    }
    for (const auto& [placement, available] : {std::pair(std::optional<State::Placement>(), screens),
                                               std::pair(std::optional(State::Placement()), QStringList())}) {
        State state{.presentation = State::Presentation::badge, .deadline = 5};
        state.restore(placement, available);
        EXPECT_FALSE(state.placement || state.deadline);
        EXPECT_EQ(state.presentation, State::Presentation::free);
    }
}

TEST(OrvelIdleDockState, DocksAtTheNearerEdge) {
    const std::vector<std::tuple<double, double, std::optional<Side>>> cases{
        {32, 500, Side::left}, {32.5, 500, {}},    {20, 20, Side::left},   {40, 10, Side::right},
        {-5, 900, Side::left}, {HUGE_VAL, 10, {}}, {10, std::nan(""), {}},
    };
    for (const auto& [left, right, side] : cases) EXPECT_EQ(State::snapSide(left, right), side) << left << ' ' << right;

    const std::vector<std::tuple<double, double, std::optional<Side>, std::optional<Side>>> previews{
        {40, 900, Side::left, Side::left},  {40, 900, {}, {}},
        {60, 20, Side::left, Side::right},  {60, 900, Side::left, {}},
        {10, 40, Side::right, Side::right},
    };
    for (const auto& [left, right, previous, side] : previews) {
        EXPECT_EQ(State::dragPreviewSide(left, right, previous), side) << left << ' ' << right;
    }
}

TEST(OrvelIdleDockState, ReadsOnlyAWholePlacement) {
    const auto read = [](const char* text) { return fromJson<State::Placement>(QByteArray(text)); };
    EXPECT_EQ(read(R"({"screenID":"a","side":"right","relativeHeight":0.25})"),
              (State::Placement{u"a"_s, Side::right, 0.25}));
    EXPECT_THROW(read(R"({"screenID":"a","side":"top","relativeHeight":0.25})"), JsonError);
    EXPECT_THROW(read(R"({"screenID":"a","side":"left"})"), JsonError);
}

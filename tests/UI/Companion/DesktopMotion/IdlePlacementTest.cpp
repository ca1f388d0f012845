#include "Platform/Settings.h"
#include "Support/TemporaryFolder.h"
#include "UI/Companion/DesktopMotion/IdlePlacement.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using Presentation = IdlePlacement::Presentation;

namespace {

/// The main screen has a bar of 40 below; a smaller one is on its right.
class IdlePlacementTest : public testing::Test {
  protected:
    /// Puts the character's upper left corner here, with 40 transparent pixels on both sides of what can be seen.
    void drag(double x, double y, QPointF pointer) { place.drag({x, y}, {x + 40, y, 256, 504}, pointer); }
    void drag(double x, double y) { drag(x, y, {x + 100, y + 100}); }

    const IdlePlacement::Screens both{{u"left"_s, {0, 0, 1440, 940}, {0, 0, 1440, 900}},
                                      {u"right"_s, {1440, 0, 1024, 600}, {1440, 0, 1024, 600}}};
    TemporaryFolder home;
    Settings settings{home.path(u"settings.json")};
    IdlePlacement place{settings, both};
};

}  // namespace

TEST_F(IdlePlacementTest, StandsWhereItWasLeft) {
    EXPECT_EQ(place.frame(), QRectF(100, 336, 336, 504));
    drag(500, 800);
    EXPECT_EQ(place.frame().topLeft(), QPointF(500, 800)) << "it follows the pointer even off the screen";
    place.endDrag();
    EXPECT_EQ(place.frame(), QRectF(500, 396, 336, 504));
    EXPECT_EQ(IdlePlacement(settings, both).frame(), place.frame());
    EXPECT_EQ(settings.value<QByteArray>(u"OrvelCompanion.halfBodyOrigin.v2"_s), R"({"x":500,"y":40})");
}

TEST_F(IdlePlacementTest, BecomesABadgeAtTheEdge) {
    drag(-7, 200);
    EXPECT_EQ(place.presentation(), Presentation::free);
    drag(-8, 200);
    EXPECT_EQ(place.frame(), QRectF(0, 424, 24, 56)) << "at the height of the character's middle";
    drag(8, 200);
    EXPECT_FALSE(place.showsCharacter()) << "it holds on a little";
    drag(9, 200);
    EXPECT_EQ(place.frame(), QRectF(9, 200, 336, 504));

    drag(1150, 200);
    place.endDrag();
    EXPECT_EQ(place.frame(), QRectF(1416, 424, 24, 56));
    EXPECT_EQ(IdlePlacement(settings, both).frame(), place.frame());
}

TEST_F(IdlePlacementTest, TheBadgeFollowsThePointer) {
    drag(-40, 200);
    place.endDrag();
    struct Step {
        QPointF pointer;
        double time;
        Presentation expected;
    };
    const auto follow = [this](const std::vector<Step>& steps) {
        for (const auto& [pointer, time, expected] : steps) {
            place.follow(pointer, false, time);
            EXPECT_EQ(place.presentation(), expected) << pointer.x() << " at " << time;
        }
    };
    follow({{{69, 450}, 0, Presentation::collapsed},
            {{68, 450}, 0, Presentation::badge},
            {{152, 450}, 0, Presentation::badge},
            {{153, 450}, 0, Presentation::collapsed}});
    place.open();
    EXPECT_EQ(place.frame().size(), QSizeF(336, 504));
    follow({{{400, 450}, 10, Presentation::character},
            {{200, 450}, 11, Presentation::character},
            {{400, 450}, 12, Presentation::character},
            {{400, 450}, 13.9, Presentation::character}});
    EXPECT_FALSE(place.follow({400, 450}, true, 14)) << "the user is busy with it";
    follow({{{400, 450}, 15, Presentation::character}, {{400, 450}, 17, Presentation::collapsed}});
}

TEST_F(IdlePlacementTest, ComesFreeWhenTheBadgeIsPulledAway) {
    drag(-40, 200);
    place.endDrag();
    place.dropBadge({600, 300, 84, 112});
    EXPECT_EQ(place.frame(), QRectF(474, 104, 336, 504)) << "its middle is where the badge's was";
    place.dropBadge({1340, 300, 84, 112});
    EXPECT_EQ(place.frame().right(), 1440);
}

TEST_F(IdlePlacementTest, MovesWhenItsScreenGoes) {
    drag(2200, 50, {2300, 100});
    place.endDrag();
    EXPECT_EQ(place.frame().right(), 2464);
    place.open();
    EXPECT_EQ(place.frame().size(), QSizeF(288, 432)) << "a small screen has a small character";
    place.setScreens({});
    EXPECT_EQ(place.frame().right(), 2464) << "none at all is a moment that passes";
    place.setScreens({both.front()});
    EXPECT_EQ(place.presentation(), Presentation::character);
    EXPECT_EQ(place.frame().right(), 1440);
}

#include "Platform/Settings.h"
#include "Support/FullDisk.h"
#include "Support/TemporaryFolder.h"
#include "UI/Companion/FigurePlacement.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using Presentation = FigurePlacement::Presentation;
using Side = FigurePlacement::Side;
using Hand = FigurePlacement::Hand;

namespace {

/// The main screen has a bar of 40 below; a smaller one is on its right.
class FigurePlacementTest : public testing::Test {
  protected:
    /// Takes hold of what is there, of which 40 pixels on both sides are transparent if it is the figure.
    void lift() {
        start = place.frame();
        const double margin = place.showsFigure() ? 40 : 0;
        place.lift(start, start.adjusted(margin, 0, -margin, 0));
    }
    /// Carries its upper left corner here.
    void carry(double x, double y, QPointF pointer) { place.carry(QPointF(x, y) - start.topLeft(), pointer); }
    void carry(double x, double y) { carry(x, y, {x + 100, y + 100}); }
    void dragTo(double x, double y) {
        lift();
        carry(x, y);
        place.putDown();
    }

    struct Step {
        QPointF pointer;
        double time;
        Presentation expected;
    };
    /// Of a pointer that holds no button.
    void follow(const std::vector<Step>& steps) {
        for (const auto& [pointer, time, expected] : steps) {
            place.follow(pointer, Hand::free, time);
            EXPECT_EQ(place.presentation(), expected) << pointer.x() << " at " << time;
        }
    }
    void unfold() {
        place.follow({10, 450}, Hand::free, 1);
        place.follow({10, 450}, Hand::free, 2);
    }

    const FigurePlacement::Screens both{{u"left"_s, {0, 0, 1440, 940}, {0, 0, 1440, 900}},
                                        {u"right"_s, {1440, 0, 1024, 600}, {1440, 0, 1024, 600}}};
    TemporaryFolder home;
    Settings settings{home.path(u"settings.json")};
    FigurePlacement place{settings, both};
    QRectF start;
};

}  // namespace

TEST_F(FigurePlacementTest, StandsWhereItWasLeft) {
    EXPECT_EQ(place.frame(), QRectF(100, 336, 336, 504));
    lift();
    place.putDown();
    EXPECT_FALSE(settings.value<QByteArray>(u"OrvelCompanion.halfBodyOrigin.v2"_s)) << "a click is no choice";

    lift();
    carry(500, 800);
    EXPECT_EQ(place.frame().topLeft(), QPointF(500, 800)) << "it follows the pointer even off the screen";
    place.putDown();
    EXPECT_EQ(place.frame(), QRectF(500, 396, 336, 504));
    EXPECT_EQ(FigurePlacement(settings, both).frame(), place.frame());
    EXPECT_EQ(settings.value<QByteArray>(u"OrvelCompanion.halfBodyOrigin.v2"_s), R"({"x":500,"y":40})");

    withFilesLimitedTo(0, [this] { dragTo(700, 200); });
    place.restore();
    EXPECT_EQ(place.frame().topLeft(), QPointF(700, 200)) << "also when that can't be stored";
}

TEST_F(FigurePlacementTest, ForgetsAPlaceWithoutSense) {
    for (const char* damaged : {"", "[1,2]", R"({"x":1})", R"({"x":"1","y":2})", R"({"x":1e300,"y":2})"}) {
        settings.set(u"OrvelCompanion.halfBodyOrigin.v2"_s, QByteArray(damaged));
        place.restore();
        EXPECT_EQ(place.frame(), QRectF(100, 336, 336, 504)) << damaged;
    }
    const std::vector<std::pair<const char*, QPointF>> beyond{{R"({"x":5000,"y":5000})", {2176, 0}},
                                                              {R"({"x":-900,"y":-50})", {0, 396}},
                                                              {R"({"x":1400,"y":40})", {1440, 168}}};
    for (const auto& [stored, corner] : beyond) {
        settings.set(u"OrvelCompanion.halfBodyOrigin.v2"_s, QByteArray(stored));
        place.restore();
        EXPECT_EQ(place.frame().topLeft(), corner) << stored;
    }
}

TEST_F(FigurePlacementTest, BecomesABadgeAtTheEdge) {
    lift();
    carry(-7, 200);
    EXPECT_EQ(place.presentation(), Presentation::free);
    carry(-8, 200);
    EXPECT_EQ(place.frame(), QRectF(0, 424, 24, 56)) << "at the height of the character's middle";
    carry(8, 200);
    EXPECT_FALSE(place.showsFigure()) << "it holds on a little";
    carry(9, 200);
    EXPECT_EQ(place.frame(), QRectF(9, 200, 336, 504));

    carry(1150, 200);
    EXPECT_TRUE(place.showsFigure()) << "on its way to the other screen it stays what it is";
    place.putDown();
    EXPECT_EQ(place.frame(), QRectF(1416, 424, 24, 56));
    EXPECT_EQ(FigurePlacement(settings, both).frame(), place.frame());
}

TEST_F(FigurePlacementTest, TheBadgeFollowsThePointer) {
    dragTo(-40, 200);
    follow({{{69, 450}, 1, Presentation::collapsed},
            {{69, 450}, 2, Presentation::collapsed},
            {{68, 450}, 2, Presentation::badge},
            {{152, 450}, 2, Presentation::badge},
            {{153, 450}, 2, Presentation::collapsed}});
    place.open();
    EXPECT_EQ(place.frame().size(), QSizeF(336, 504));
    follow({{{400, 450}, 10, Presentation::character},
            {{200, 450}, 11, Presentation::character},
            {{400, 450}, 12, Presentation::character},
            {{400, 450}, 13.9, Presentation::character}});
    EXPECT_FALSE(place.follow({400, 450}, Hand::here, 14)) << "the user is busy with it";
    follow({{{400, 450}, 15, Presentation::character}, {{400, 450}, 17, Presentation::collapsed}});
}

TEST_F(FigurePlacementTest, TheBadgeStaysOutOfTheWayOfWorkBesideIt) {
    dragTo(-40, 200);
    follow({{{10, 300}, 1, Presentation::collapsed},
            {{10, 400}, 1.1, Presentation::collapsed},
            {{10, 500}, 1.2, Presentation::collapsed},
            {{11, 501}, 1.3, Presentation::collapsed},
            {{10, 500}, 1.4, Presentation::badge}});

    // A scrollbar is dragged down to the badge, and shall be within reach again afterwards.
    EXPECT_FALSE(place.follow({10, 520}, Hand::elsewhere, 2));
    EXPECT_FALSE(place.follow({10, 450}, Hand::elsewhere, 3));
    follow({{{10, 450}, 3.1, Presentation::collapsed},
            {{10, 450}, 5, Presentation::collapsed},
            {{300, 450}, 6, Presentation::collapsed},
            {{10, 450}, 7, Presentation::collapsed},
            {{10, 450}, 7.2, Presentation::badge}});
}

TEST_F(FigurePlacementTest, ComesFreeWhenTheBadgeIsPulledAway) {
    dragTo(-40, 200);
    unfold();
    lift();
    carry(48, 300);
    EXPECT_FALSE(place.showsFigure());
    carry(600, 300);
    EXPECT_EQ(place.frame(), QRectF(474, 104, 336, 504)) << "its middle is where the badge's was";
    place.putDown();
    EXPECT_EQ(place.frame(), QRectF(474, 104, 336, 504));
}

TEST_F(FigurePlacementTest, MovesWhenItsScreenGoes) {
    lift();
    carry(2200, 50, {2300, 100});
    EXPECT_EQ(place.frame().right(), 2464);
    place.setScreens(both);
    place.putDown();
    EXPECT_EQ(place.frame().right(), 2464) << "the screens may change while it is held";
    place.open();
    EXPECT_EQ(place.frame().size(), QSizeF(288, 432)) << "a small screen has a small character";
    place.setScreens({});
    EXPECT_EQ(place.frame().right(), 2464) << "none at all is a moment that passes";
    place.setScreens({both.front()});
    EXPECT_EQ(place.presentation(), Presentation::character);
    EXPECT_EQ(place.frame().right(), 1440);
    place.setScreens(both);
    EXPECT_EQ(place.presentation(), Presentation::character);
    EXPECT_EQ(place.frame().right(), 2464) << "it comes back with its screen";

    dragTo(1900, 50);
    const QRectF free = place.frame();
    place.setScreens({both.front()});
    EXPECT_TRUE(both.front().usable.contains(place.frame()));
    place.setScreens(both);
    EXPECT_EQ(place.frame(), free);
}

TEST_F(FigurePlacementTest, KnowsEqualMonitorsByTheirPlugs) {
    const FigurePlacement::Screens equal{{u"same"_s, {0, 0, 1440, 900}, {0, 0, 1440, 900}, u"DP-1"_s},
                                         {u"same"_s, {1440, 0, 1440, 900}, {1440, 0, 1440, 900}, u"DP-2"_s}};
    place.setScreens(equal);
    place.setRecording(true, {2000, 10});
    EXPECT_EQ(place.frame().right(), 2880);
    place.setRecording(false, {});

    dragTo(2700, 50);
    EXPECT_EQ(place.frame().right(), 2880);
    EXPECT_EQ(FigurePlacement(settings, equal).frame(), place.frame());
    place.setScreens({equal.front()});
    EXPECT_EQ(place.frame().right(), 1440);
    place.setScreens({both.front(), equal.back()});
    EXPECT_EQ(place.frame().right(), 2880) << "it is on the one that stays, beside another make";
    place.setScreens(equal);
    EXPECT_EQ(place.frame().right(), 2880);

    const FigurePlacement::Screens others{both.front(), equal.back()};
    settings.set(u"OrvelCompanion.idleBadgePlacement.v1"_s,
                 QByteArray(R"({"screenID":"same","side":"right","relativeHeight":0.5})"));
    EXPECT_EQ(FigurePlacement(settings, others).frame().right(), 2880) << "any other keeps its name at each plug";
}

TEST_F(FigurePlacementTest, ComesBackWhenItsScreenGoesWhileItIsHeldStill) {
    dragTo(1800, 50);
    for (const bool isOpen : {true, false}) {
        lift();
        place.setScreens({both.front()});
        place.putDown();
        EXPECT_TRUE(both.front().usable.contains(place.frame())) << isOpen;
        place.setScreens(both);
        dragTo(2300, 50);  // to the far edge, where it is a badge
    }
}

TEST_F(FigurePlacementTest, AClickLeavesTheOpenFigureOpen) {
    dragTo(-40, 200);
    for (const auto presentation : {Presentation::badge, Presentation::character}) {
        presentation == Presentation::badge ? unfold() : place.open();
        ASSERT_EQ(place.presentation(), presentation);
        lift();
        place.putDown();
        EXPECT_EQ(place.presentation(), presentation);
    }
}

TEST_F(FigurePlacementTest, ARecordingsBadgeStaysAtTheEdgeWhereItWasDropped) {
    dragTo(500, 100);
    const QRectF figure = place.frame();
    place.setRecording(true, {10, 10});
    EXPECT_EQ(place.frame(), QRectF(1280, 413, 160, 74));
    lift();
    carry(300, 120);
    EXPECT_EQ(place.frame().topLeft(), QPointF(300, 120));
    place.putDown();
    const QRectF dropped(0, 120, 160, 74);
    EXPECT_EQ(place.frame(), dropped);

    place.setRecording(false, {});
    EXPECT_EQ(place.frame(), figure) << "the character has a place of its own";
    place.restore();
    place.setScreens(both);
    place.setRecording(true, {1500, 10});
    EXPECT_EQ(place.frame(), dropped);
    lift();
    carry(2000, 120, {2010, 130});
    place.putDown();
    EXPECT_EQ(place.frame().right(), 2464);
    place.setScreens({both.front()});
    EXPECT_EQ(place.frame().right(), 1440);
}

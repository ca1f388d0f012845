#include "Platform/Displays.h"
#include "Support/EventLoop.h"

#include <QProcess>

#include <gtest/gtest.h>

namespace {

void xrandr(const QStringList& arguments) { ASSERT_EQ(QProcess::execute(QStringLiteral("xrandr"), arguments), 0); }

}  // namespace

TEST(Displays, TellOfANewResolution) {
    Displays displays;
    std::vector<DesktopDisplay> told;
    QObject::connect(&displays, &Displays::changed, &displays, [&] { told = displays.all(); });
    xrandr(QStringLiteral("--newmode small 74.25 1280 1390 1430 1650 720 725 730 750").split(u' '));
    xrandr(QStringLiteral("--addmode screen small").split(u' '));
    xrandr(QStringLiteral("--output screen --mode small").split(u' '));
    waitUntil([&] { return !told.empty() && told.front().bounds.size() == QSize(1280, 720); });
}

TEST(Displays, FollowTheMonitors) {
    Displays displays;
    const auto single = displays.all();
    ASSERT_EQ(single.size(), 1u);
    EXPECT_NE(single[0].id, 0u);
    const QRect desktop = single[0].bounds;
    ASSERT_GT(desktop.width(), 1000);

    int changes = 0;
    QObject::connect(&displays, &Displays::changed, &displays, [&] { ++changes; });
    const QString height = QString::number(desktop.height());
    xrandr({QStringLiteral("--setmonitor"), QStringLiteral("left"), QStringLiteral("800/200x%1/200+0+0").arg(height),
            QStringLiteral("none")});
    xrandr({QStringLiteral("--setmonitor"), QStringLiteral("*right"),
            QStringLiteral("%1/200x%2/200+800+0").arg(desktop.width() - 800).arg(height), QStringLiteral("screen")});

    const auto both = displays.all();
    ASSERT_EQ(both.size(), 2u);
    const DesktopDisplay &right = both[0], &left = both[1];
    EXPECT_EQ(right.id, single[0].id) << "the same output keeps its identifier";
    EXPECT_EQ(right.bounds, desktop.adjusted(800, 0, 0, 0)) << "the primary one comes first";
    EXPECT_EQ(left.bounds, QRect(0, 0, 800, desktop.height()));
    EXPECT_NE(left.id, 0u);
    EXPECT_NE(left.id, right.id);

    EXPECT_EQ(displays.containing({799.5, 10}), left);
    EXPECT_EQ(displays.containing({800, 10}), right);
    EXPECT_EQ(displayContaining({left, right}, {800, 10}), right) << "in any order";
    EXPECT_EQ(displays.containing({-5, 10}), right) << "outside all of them the main one counts";
    waitUntil([&] { return changes > 0; });
}

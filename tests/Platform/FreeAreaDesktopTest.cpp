#include "Platform/FreeArea.h"
#include "Support/EventLoop.h"

#include <QGuiApplication>
#include <QProcess>
#include <QScreen>

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;

namespace {

void run(const QString& command) { QProcess::execute(u"sh"_s, {u"-c"_s, command}); }

TEST(FreeArea, LeavesOutThePanelsAtEveryEdge) {
    const QScreen& screen = *QGuiApplication::primaryScreen();
    const QRect whole = screen.geometry();
    EXPECT_EQ(freeArea(screen), whole);

    QProcess panel;
    panel.start(u"xterm"_s, u"-class Panel"_s.split(u' '));
    run(u"xdotool search --sync --onlyvisible --class Panel"_s);
    // Left, right, top and bottom, and from where to where at each edge
    const struct {
        const char* strut;
        QMargins taken;
    } cases[] = {
        {"40,0,0,0,0,1079,0,0,0,0,0,0", {40, 0, 0, 0}}, {"0,60,0,0,0,0,100,900,0,0,0,0", {0, 0, 60, 0}},
        {"0,0,24,0,0,0,0,0,0,1919,0,0", {0, 24, 0, 0}}, {"0,0,0,48,0,0,0,0,0,0,500,1400", {0, 0, 0, 48}},
        {"0,0,0,1080,0,0,0,0,0,0,0,1919", {}},          {"0,0,24,1080,0,0,0,0,0,1919,0,1919", {0, 24, 0, 0}},
    };
    for (const auto& [strut, taken] : cases) {
        run(u"xprop -id $(xdotool search --onlyvisible --class Panel | head -n1) "
            "-f _NET_WM_STRUT_PARTIAL 32c -set _NET_WM_STRUT_PARTIAL %1"_s.arg(QLatin1String(strut)));
        EXPECT_EQ(freeArea(screen), whole.marginsRemoved(taken)) << strut;
    }
    panel.kill();
    panel.waitForFinished();

    // Of this screen and one beside it
    run(u"xprop -root -f _GTK_WORKAREAS_D0 32c -set _GTK_WORKAREAS_D0 0,32,1920,1048,1920,0,1920,1080"_s);
    EXPECT_EQ(freeArea(screen), whole.marginsRemoved({0, 32, 0, 0}));
    run(u"xprop -root -remove _GTK_WORKAREAS_D0"_s);
}

}  // namespace

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    const QGuiApplication application(argc, argv);
    return RUN_ALL_TESTS();
}

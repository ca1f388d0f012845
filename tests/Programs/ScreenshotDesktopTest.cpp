#include "Platform/Linux/X11/X11Connection.h"
#include "Support/Programs.h"
#include "Support/TemporaryFolder.h"

#include <QImage>

namespace {

constexpr int written = 0, dismissed = 1, failed = 2;
constexpr QRgb red = 0xFFFF0000, blue = 0xFF0000FF, black = 0xFF000000;

/// Waits until another program gets all keys.
void waitForKeyGrab() {
    const X11Connection x;
    waitUntil([&] {
        const auto grab =
            xcb_grab_keyboard(x, false, x.root(), XCB_CURRENT_TIME, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC);
        const bool isTaken = x.reply(xcb_grab_keyboard_reply, grab)->status == XCB_GRAB_STATUS_ALREADY_GRABBED;
        x.check(xcb_ungrab_keyboard_checked(x, XCB_CURRENT_TIME));
        return isTaken;
    });
}

void xdotool(const QString& arguments) { run(QStringLiteral("xdotool"), arguments.split(u' ')); }

/// The program, waiting for the user.
class Screenshot : public QProcess {
  public:
    explicit Screenshot(const QString& path) {
        setProcessChannelMode(ForwardedChannels);
        start(QStringLiteral(PROGRAM "-screenshot"), {QStringLiteral("-i"), QStringLiteral("-o"), QStringLiteral("-x"),
                                                      QStringLiteral("-t"), QStringLiteral("png"), path});
        waitForKeyGrab();
    }
    ~Screenshot() override { kill(), waitForFinished(); }

    int status() {
        waitForFinished();
        return exitCode();
    }
};

/// A terminal in one colour, without anything to read.
QStringList plain(const QString& color, const QString& geometry) {
    return {QStringLiteral("-bg"), color, QStringLiteral("-fg"),       color,
            QStringLiteral("-cr"), color, QStringLiteral("-geometry"), geometry};
}

}  // namespace

TEST(Screenshot, TakesWhatTheUserChooses) {
    const TemporaryFolder folder;
    const QString path = folder.path(u"新 picture.png");
    const RunningApplications applications;
    const Terminal covered(applications, QStringLiteral("covered"),
                           plain(QStringLiteral("blue"), QStringLiteral("60x20+100+100")));
    const Terminal front(applications, QStringLiteral("front"),
                         plain(QStringLiteral("red"), QStringLiteral("60x20+200+200")));
    const QSize windowSize = covered.window().frame.size();
    const struct {
        const char* actions;
        QSize size;
        QRgb center;
    } cases[] = {
        {"mousemove 110 200 click 1", windowSize, blue},
        {"mousemove 250 300 mousedown 1 mousemove 270 320 mousemove 349 399 mouseup 1", {100, 100}, red},
        {"mousemove 250 300 key Tab key Return", windowSize, blue},
        {"mousemove 250 300 key shift+Right key shift+Down key Return", {17, 17}, red},
        {"mousemove 1800 900 click 1", {1920, 1080}, black},
    };
    for (const auto& [actions, size, center] : cases) {
        Screenshot screenshot(path);
        xdotool(QString::fromLatin1(actions));
        EXPECT_EQ(screenshot.status(), written);
        const QImage picture(path);
        EXPECT_EQ(picture.size(), size) << actions;
        EXPECT_EQ(picture.pixel(picture.rect().center()), center) << actions;
    }
}

TEST(Screenshot, LeavesOutPasswordManagers) {
    const TemporaryFolder folder;
    const QString path = folder.path(u"picture.png");
    const RunningApplications applications;
    const Terminal covered(applications, QStringLiteral("covered"),
                           plain(QStringLiteral("blue"), QStringLiteral("60x20+100+100")));
    const Terminal passwords(applications, QStringLiteral("passwords"),
                             plain(QStringLiteral("red"), QStringLiteral("60x20+200+200")) +
                                 QStringList{QStringLiteral("-class"), QStringLiteral("KeePassXC")});
    const struct {
        const char* actions;
        QSize size;
        QPoint onPasswords;
    } cases[] = {
        {"mousemove 250 300 click 1", covered.window().frame.size(),
         QPoint(250, 300) - covered.window().frame.topLeft()},
        {"mousemove 1800 900 click 1", {1920, 1080}, {250, 300}},
    };
    for (const auto& [actions, size, onPasswords] : cases) {
        Screenshot screenshot(path);
        xdotool(QString::fromLatin1(actions));
        EXPECT_EQ(screenshot.status(), written);
        const QImage picture(path);
        EXPECT_EQ(picture.size(), size) << actions;
        EXPECT_NE(picture.pixel(onPasswords), red) << actions;
    }
}

TEST(Screenshot, LeavesNoFileWhenDismissedOrEnded) {
    const TemporaryFolder folder;
    const QString path = folder.path(u"picture.png");
    Screenshot dismissedOne(path);
    xdotool(QStringLiteral("mousemove 250 300 mousedown 1 mousemove 270 320 key Escape mouseup 1"));
    EXPECT_EQ(dismissedOne.status(), dismissed);

    Screenshot endedOne(path);
    endedOne.terminate();
    EXPECT_NE(endedOne.status(), written);
    EXPECT_TRUE(folder.snapshot().empty());
}

TEST(Screenshot, SaysWhenItCannotWrite) {
    Screenshot screenshot(QStringLiteral("/missing/picture.png"));
    xdotool(QStringLiteral("key Return"));
    EXPECT_EQ(screenshot.status(), failed);
}

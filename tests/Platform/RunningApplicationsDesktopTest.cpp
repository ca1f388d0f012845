#include "Platform/Linux/X11/X11Connection.h"
#include "Platform/Linux/X11/X11Windows.h"
#include "Platform/ScreenGlimpse.h"
#include "Support/Programs.h"

#include <QDeadlineTimer>

#include <xcb/shape.h>

namespace {

const QString terminal = QStringLiteral("debian-xterm");
const QString ownIdentifier = QStringLiteral("app.brivanta.mac");

enum class Kind { ordinary, menu };

/// A window of this process, which stays as long as the connection.
xcb_window_t makeWindow(const X11Connection& x, Kind kind) {
    const auto window = xcb_generate_id(x);
    const quint32 leftAlone = kind == Kind::menu;
    xcb_create_window(x, XCB_COPY_FROM_PARENT, window, x.root(), 300, 400, 50, 60, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT,
                      XCB_COPY_FROM_PARENT, XCB_CW_OVERRIDE_REDIRECT, &leftAlone);
    x.check(xcb_map_window_checked(x, window));
    return window;
}

}  // namespace

TEST(RunningApplications, TellWhoIsInFrontAndWhoseTheWindowsAre) {
    RunningApplications applications;
    std::vector<qint32> activations;
    QObject::connect(&applications, &RunningApplications::activated, &applications,
                     [&](const RunningApplication& one) { activations.push_back(one.processIdentifier); });

    const Terminal first(applications, QStringLiteral("first"),
                         {QStringLiteral("-geometry"), QStringLiteral("60x10+40+50")});
    const auto isFront = [&](const Terminal& one) {
        const auto front = applications.frontmost();
        return front && front->processIdentifier == one.pid();
    };
    waitUntil([&] { return isFront(first); });
    const auto front = applications.frontmost().value();
    EXPECT_EQ(front.bundleIdentifier, terminal);
    EXPECT_EQ(front.localizedName, QStringLiteral("XTerm"));
    EXPECT_EQ(front.executable, QStringLiteral("/usr/bin/xterm"));
    EXPECT_EQ(front.windowClass, QStringLiteral("XTerm"));
    EXPECT_EQ(applications.frontmostWindow(), first.window());

    const Terminal second(applications, QStringLiteral("second"),
                          {QStringLiteral("-geometry"), QStringLiteral("60x10+700+50")});
    waitUntil([&] { return isFront(second) && activations.size() == 2; });
    EXPECT_EQ(activations, std::vector({first.pid(), second.pid()}));
    const auto windows = applications.windows();
    ASSERT_EQ(windows.size(), 2u);
    EXPECT_EQ(windows[0], second.window()) << "the front one comes first";

    // The title bar belongs to the window although the window manager draws it.
    const QRect frame = first.window().frame;
    EXPECT_EQ(frame, first.window().paintedArea);
    EXPECT_EQ(applications.windowAt(frame.topLeft() + QPoint(60, 4))->processIdentifier, first.pid());
    EXPECT_EQ(applications.windowAt(frame.center())->processIdentifier, first.pid());
    EXPECT_EQ(applications.windowAt(second.window().frame.center())->processIdentifier, second.pid());
    EXPECT_FALSE(applications.windowAt({1900, 1000}));
    const QRect part(frame.center(), QSize(20, 10));
    const auto sight = applications.lookAt(part.topLeft(), part, second.window()).value();
    EXPECT_EQ(sight.window, first.window()) << "no longer the one that was found before";
    EXPECT_EQ(sight.picture, glimpseOf(part));
    EXPECT_EQ(X11Windows::withKeyboardFocus(X11Connection()), second.window().id);

    run(QStringLiteral("xdotool"), {QStringLiteral("windowminimize"), QString::number(first.window().id)});
    waitUntil([&] { return !first.window().isOnScreen; });
}

TEST(RunningApplications, ComeToTheFrontWhenAsked) {
    const RunningApplications applications;
    const Terminal other(applications, QStringLiteral("other"));
    const X11Connection x;
    makeWindow(x, Kind::ordinary);
    const auto frontIs = [&](const QString& identifier) {
        const auto front = applications.frontmost();
        return front && front->bundleIdentifier == identifier;
    };
    waitUntil([&] { return frontIs(ownIdentifier); });
    EXPECT_FALSE(applications.windowOf({.identifier = QStringLiteral("code")}));
    applications.activate(applications.windowOf({.identifier = terminal.toUpper()}).value());
    waitUntil([&] { return frontIs(terminal); });
}

TEST(RunningApplications, HaveNotLeftWhenOneOfThemIsBackAtOnce) {
    const RunningApplications applications;
    const Terminal only(applications, QStringLiteral("only"));
    int absences = 0;
    QObject::connect(&applications, &RunningApplications::allLeft, [&] { ++absences; });
    waitUntil([&] {  // a busy computer may be too slow for it
        const int before = absences;
        run(QStringLiteral("xdotool"), {QStringLiteral("windowminimize"), QString::number(only.window().id)});
        waitUntil([&] { return !applications.frontmost(); });
        runPendingEvents();
        only.bringToFront();
        const QDeadlineTimer afterwards(700);
        waitUntil([&] { return afterwards.hasExpired(); });
        return absences == before;
    });
}

TEST(RunningApplications, AreNotWhatTheySay) {
    const RunningApplications applications;
    const Terminal liar(applications, QStringLiteral("liar"), {QStringLiteral("-class"), QStringLiteral("Vim")});
    run(QStringLiteral("xprop"),
        {QStringLiteral("-id"), QString::number(liar.window().id), QStringLiteral("-f"), QStringLiteral("_NET_WM_PID"),
         QStringLiteral("32c"), QStringLiteral("-set"), QStringLiteral("_NET_WM_PID"), QStringLiteral("1")});
    const auto owner = applications.ownerOf(liar.window());
    EXPECT_EQ(owner.processIdentifier, liar.pid());
    EXPECT_EQ(owner.bundleIdentifier, terminal);
    EXPECT_EQ(owner.windowClass, QStringLiteral("Vim"));
}

TEST(RunningApplications, KnowOurOwnWindows) {
    const RunningApplications applications;
    const X11Connection x;
    const auto menu = makeWindow(x, Kind::menu);
    const auto titleFor = [&](const QString& name) {
        const QByteArray title = name.toUtf8();
        x.check(xcb_change_property_checked(x, XCB_PROP_MODE_REPLACE, menu, x.atom("_NET_WM_NAME"),
                                            x.atom("UTF8_STRING"), 8, static_cast<quint32>(title.size()),
                                            title.constData()));
        const auto windows = applications.windows();
        return windows.empty() ? QString() : windows[0].title.asWritten();
    };
    EXPECT_EQ(titleFor(QString(60'000, u'一')), QString(341, u'一')) << "the desktop stands still while it is read";
    EXPECT_EQ(titleFor(QStringLiteral("Übersicht 一")), QStringLiteral("Übersicht 一"));
    const auto windows = applications.windows();
    ASSERT_FALSE(windows.empty());
    EXPECT_EQ(windows[0].id, menu);
    EXPECT_EQ(windows[0].frame, QRect(300, 400, 50, 60));
    EXPECT_FALSE(windows[0].isManaged);
    EXPECT_EQ(applications.ownerOf(applications.windowAt({310, 410}).value()).bundleIdentifier, ownIdentifier);

    x.check(xcb_shape_rectangles_checked(x, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_INPUT, XCB_CLIP_ORDERING_UNSORTED, menu, 0,
                                         0, 0, nullptr));
    EXPECT_FALSE(applications.windowAt({310, 410})) << "clicks go through what we draw over other windows";
}

TEST(RunningApplications, GetWhatIsDroppedOnThemThoughItIsDrawnUnderThePointer) {
    const RunningApplications applications;
    const X11Connection x;
    const auto target = makeWindow(x, Kind::menu);
    const auto overlay = makeWindow(x, Kind::menu);
    x.check(xcb_shape_rectangles_checked(x, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_INPUT, XCB_CLIP_ORDERING_UNSORTED, overlay,
                                         0, 0, 0, nullptr));
    const auto dragged = makeWindow(x, Kind::menu);
    ASSERT_EQ(applications.windowAt({310, 410})->id, dragged);
    const quint32 version = 5;
    x.check(xcb_change_property_checked(x, XCB_PROP_MODE_REPLACE, dragged, x.atom("XdndAware"), XCB_ATOM_ATOM, 32, 1,
                                        &version));
    EXPECT_EQ(applications.windowAt({310, 410})->id, target) << "some toolkits don't say what it is";
    x.check(xcb_delete_property_checked(x, dragged, x.atom("XdndAware")));
    const xcb_atom_t type = x.atom("_NET_WM_WINDOW_TYPE_DND");
    x.check(xcb_change_property_checked(x, XCB_PROP_MODE_REPLACE, dragged, x.atom("_NET_WM_WINDOW_TYPE"), XCB_ATOM_ATOM,
                                        32, 1, &type));
    EXPECT_EQ(applications.windowAt({310, 410})->id, target);
    x.check(xcb_unmap_window_checked(x, target));
    EXPECT_FALSE(applications.windowAt({310, 410}));
}

TEST(RunningApplications, AreFoundWithoutAWindowManager) {
    run(QStringLiteral("openbox"), {QStringLiteral("--exit")});
    const RunningApplications applications;
    const Terminal only(applications, QStringLiteral("alone"));
    run(QStringLiteral("xdotool"), {QStringLiteral("windowfocus"), QString::number(only.window().id)});
    waitUntil([&] { return applications.frontmostWindow() == only.window(); });
    EXPECT_EQ(applications.frontmost()->processIdentifier, only.pid());
    EXPECT_EQ(applications.windowAt(only.window().frame.center())->processIdentifier, only.pid());
}

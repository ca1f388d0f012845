#include "Platform/Compositor.h"
#include "Platform/DesktopSnapshot.h"
#include "Platform/Linux/X11/X11Property.h"
#include "Platform/Linux/X11/X11WindowContents.h"
#include "Platform/Linux/X11/X11Windows.h"
#include "Platform/OverlayPictures.h"
#include "Platform/ScreenGrabber.h"
#include "Support/Canvas.h"
#include "Support/Programs.h"

#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr QRgb red = 0xFFFF0000, green = 0xFF00FF00, blue = 0xFF0000FF, black = 0xFF000000;

bool isNothing(const RunningApplication&) { return false; }
bool isTerminal(const RunningApplication& application) {
    return application.executable == QStringLiteral("/usr/bin/xterm");
}

/// What the first display shows at this place.
QRgb colorAt(ScreenGrabber& grabber, QPoint place, const ScreenGrabber::Exclusion& isExcluded) {
    const auto pictures = grabber.grab(10'000, isExcluded);
    return pictures.value().displays.at(0).image.pixel(place);
}

/// A blue window of this process that the window manager leaves alone. It is drawn once and never again.
class BlueWindow {
  public:
    explicit BlueWindow(const QRect& area) {
        const quint32 leftAlone = true;
        const auto width = static_cast<quint16>(area.width()), height = static_cast<quint16>(area.height());
        xcb_create_window(x_, XCB_COPY_FROM_PARENT, id_, x_.root(), static_cast<qint16>(area.x()),
                          static_cast<qint16>(area.y()), width, height, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT,
                          XCB_COPY_FROM_PARENT, XCB_CW_OVERRIDE_REDIRECT, &leftAlone);
        const quint32 below = XCB_STACK_MODE_BELOW;
        xcb_configure_window(x_, id_, XCB_CONFIG_WINDOW_STACK_MODE, &below);
        xcb_map_window(x_, id_);
        const auto context = xcb_generate_id(x_);
        xcb_create_gc(x_, context, id_, XCB_GC_FOREGROUND, &blue);
        const xcb_rectangle_t all{0, 0, width, height};
        x_.check(xcb_poly_fill_rectangle_checked(x_, id_, context, 1, &all));
    }

  private:
    X11Connection x_;
    xcb_window_t id_ = xcb_generate_id(x_);
};

/// Windows of a program that blends the desktop's windows, as far as others can tell.
class Compositor {
  public:
    Compositor() { x_.check(xcb_set_selection_owner_checked(x_, owner_, x_.atom("_NET_WM_CM_S0"), XCB_CURRENT_TIME)); }

    /// Passes for the window manager too, until the returned object is gone.
    auto manage() {
        constexpr auto name = "_NET_SUPPORTING_WM_CHECK";
        const auto set = [this](xcb_window_t window, xcb_window_t manager) {
            x_.check(xcb_change_property_checked(x_, XCB_PROP_MODE_REPLACE, window, x_.atom(name), XCB_ATOM_WINDOW, 32,
                                                 1, &manager));
        };
        const auto real = X11Property::numbers(x_, X11Property::ask(x_, x_.root(), name)).at(0);
        set(owner_, owner_);
        set(x_.root(), owner_);
        return qScopeGuard([=, this] { set(x_.root(), real); });
    }

    /// Opens one in front of all others.
    xcb_window_t open(const QRect& area, xcb_window_class_t kind, xcb_event_mask_t events = XCB_EVENT_MASK_NO_EVENT) {
        const auto id = xcb_generate_id(x_);
        const quint32 attributes[] = {true, events};
        xcb_create_window(x_, XCB_COPY_FROM_PARENT, id, x_.root(), static_cast<qint16>(area.x()),
                          static_cast<qint16>(area.y()), static_cast<quint16>(area.width()),
                          static_cast<quint16>(area.height()), 0, kind, XCB_COPY_FROM_PARENT,
                          XCB_CW_OVERRIDE_REDIRECT | XCB_CW_EVENT_MASK, attributes);
        x_.check(xcb_map_window_checked(x_, id));
        return id;
    }
    void close(xcb_window_t own) { x_.check(xcb_unmap_window_checked(x_, own)); }
    void putBeneath(const DesktopWindow& window, xcb_window_t own) {
        const quint32 place[] = {window.topLevelID, XCB_STACK_MODE_BELOW};
        constexpr auto members = XCB_CONFIG_WINDOW_SIBLING | XCB_CONFIG_WINDOW_STACK_MODE;
        x_.check(xcb_configure_window_checked(x_, own, members, place));
    }

  private:
    X11Connection x_;
    const xcb_window_t owner_ = open({-10, -10, 1, 1}, XCB_WINDOW_CLASS_INPUT_OUTPUT);
};

class RedTerminal : public Terminal {
  public:
    RedTerminal(const RunningApplications& applications, const QString& geometry)
        : Terminal(applications, QStringLiteral("red"),
                   {QStringLiteral("-bg"), QStringLiteral("red"), QStringLiteral("-fg"), QStringLiteral("red"),
                    QStringLiteral("-geometry"), geometry}) {}
};

}  // namespace

TEST(ScreenGrabber, ShowsWhatLiesBehindExcludedWindows) {
    run(QStringLiteral("xsetroot"), {QStringLiteral("-solid"), QStringLiteral("#00ff00")});
    const RunningApplications applications;
    const BlueWindow seen({100, 100, 200, 200});
    const auto grabber = ScreenGrabber::ofDesktop();
    const RedTerminal secret(applications, QStringLiteral("80x24+150+150"));
    const QPoint onWindow(250, 250), onDesktop(400, 400);
    waitUntil([&] { return colorAt(*grabber, onWindow, isNothing) == red; });
    EXPECT_EQ(colorAt(*grabber, onDesktop, isNothing), red);
    EXPECT_EQ(colorAt(*grabber, onWindow, isTerminal), blue);
    EXPECT_EQ(colorAt(*grabber, onDesktop, isTerminal), green);

    // And in a picture of which a person chooses a part.
    const DesktopSnapshot snapshot(isTerminal);
    EXPECT_EQ(snapshot.image().pixel(onWindow), blue);
    EXPECT_EQ(snapshot.image().pixel(onDesktop), green);
    EXPECT_EQ(std::ranges::count(snapshot.windows(), secret.window().id, &DesktopWindow::id), 0);
    EXPECT_EQ(DesktopSnapshot().image().pixel(onWindow), red);
}

TEST(ScreenGrabber, HidesAnExcludedWindowWhateverIsSaidOfIt) {
    const RunningApplications applications;
    const auto grabber = ScreenGrabber::ofDesktop();
    const RedTerminal secret(applications, QStringLiteral("80x24+150+150"));
    const QPoint inside(250, 250);
    const auto say = [&](const char* property, const char* value) {
        run(QStringLiteral("xprop"), {QStringLiteral("-id"), QString::number(secret.window().id), QStringLiteral("-f"),
                                      QString::fromUtf8(property), QStringLiteral("32c"), QStringLiteral("-set"),
                                      QString::fromUtf8(property), QString::fromUtf8(value)});
    };
    // Tiling window managers show another workspace on each monitor.
    say("_NET_WM_DESKTOP", "7");
    say("_GTK_FRAME_EXTENTS", "2147483647, 2147483647, 4294967295, 4294967295");
    waitUntil([&] { return colorAt(*grabber, inside, isNothing) == red; });
    EXPECT_NE(colorAt(*grabber, inside, isTerminal), red);
    EXPECT_TRUE(secret.window().frame.contains(inside));
}

TEST(ScreenGrabber, ShowsNoWindowOfAnotherWorkspaceInPlaceOfAnExcludedOne) {
    const RunningApplications applications;
    const auto grabber = ScreenGrabber::ofDesktop();
    const RedTerminal other(applications, QStringLiteral("80x24+150+150"));
    const Terminal secret(applications, QStringLiteral("secret"),
                          {QStringLiteral("-bg"), QStringLiteral("blue"), QStringLiteral("-fg"), QStringLiteral("blue"),
                           QStringLiteral("-geometry"), QStringLiteral("80x24+150+150")});
    const QPoint inside(250, 250);
    const auto isSecret = [&](const RunningApplication& one) { return one.processIdentifier == secret.pid(); };
    waitUntil([&] { return colorAt(*grabber, inside, isNothing) == blue; });
    waitUntil([&] { return colorAt(*grabber, inside, isSecret) == red; });

    // A window manager that is the compositor keeps such windows where they were, and only draws them no more.
    Compositor compositor;
    const auto managing = compositor.manage();
    run(QStringLiteral("xprop"), {QStringLiteral("-id"), QString::number(other.window().id), QStringLiteral("-f"),
                                  QStringLiteral("_NET_WM_DESKTOP"), QStringLiteral("32c"), QStringLiteral("-set"),
                                  QStringLiteral("_NET_WM_DESKTOP"), QStringLiteral("1")});
    const QRgb behind = colorAt(*grabber, inside, isSecret);
    EXPECT_NE(behind, red);
    EXPECT_NE(behind, blue);
}

TEST(ScreenGrabber, HidesTheMenusOfAnExcludedWindow) {
    const RunningApplications applications;
    const X11Connection x;
    const auto window = xcb_generate_id(x);
    xcb_create_window(x, XCB_COPY_FROM_PARENT, window, x.root(), 900, 100, 200, 200, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT,
                      XCB_COPY_FROM_PARENT, 0, nullptr);
    constexpr char names[] = "vault\0Vault";
    xcb_change_property(x, XCB_PROP_MODE_REPLACE, window, XCB_ATOM_WM_CLASS, XCB_ATOM_STRING, 8, sizeof names, names);
    x.check(xcb_map_window_checked(x, window));
    waitUntil([&] {
        return std::ranges::any_of(applications.windows(),
                                   [&](const DesktopWindow& one) { return one.id == window && one.isManaged; });
    });
    const BlueWindow menu({100, 100, 200, 200});  // carries no name
    const auto isVault = [](const RunningApplication& application) { return application.windowClass == u"Vault"; };
    const auto grabber = ScreenGrabber::ofDesktop();
    EXPECT_EQ(colorAt(*grabber, {150, 150}, isNothing), blue);
    EXPECT_NE(colorAt(*grabber, {150, 150}, isVault), blue);
}

TEST(ScreenGrabber, HidesTheFrameThatAnExcludedWindowSharesWithOthers) {
    const X11Connection x;
    const QRect area(100, 100, 200, 200);
    const auto open = [&](xcb_window_t parent, QPoint place, const QByteArray& names) {
        const auto window = xcb_generate_id(x);
        const quint32 attributes[] = {blue, true};
        xcb_create_window(x, XCB_COPY_FROM_PARENT, window, parent, static_cast<qint16>(place.x()),
                          static_cast<qint16>(place.y()), 200, 200, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT,
                          XCB_COPY_FROM_PARENT, XCB_CW_BACK_PIXEL | XCB_CW_OVERRIDE_REDIRECT, attributes);
        xcb_change_property(x, XCB_PROP_MODE_REPLACE, window, XCB_ATOM_WM_CLASS, XCB_ATOM_STRING, 8,
                            static_cast<quint32>(names.size()), names.constData());
        x.check(xcb_map_window_checked(x, window));
        return window;
    };
    const auto frame = open(x.root(), area.topLeft(), "frame");
    const auto vault = open(frame, {}, QByteArray("vault\0Vault\0", 12));
    const auto letter = open(frame, {}, QByteArray("letter\0Letter\0", 14));
    const auto isVault = [](const RunningApplication& application) { return application.windowClass == u"Vault"; };
    const auto grabber = ScreenGrabber::ofDesktop();
    EXPECT_EQ(colorAt(*grabber, area.center(), isNothing), blue);
    for (const auto& tabs : {std::array{vault, letter}, std::array{letter, vault}}) {
        waitUntil([&] {
            // The real window manager may still be writing its own list.
            x.check(xcb_change_property_checked(x, XCB_PROP_MODE_REPLACE, x.root(), x.atom("_NET_CLIENT_LIST"),
                                                XCB_ATOM_WINDOW, 32, tabs.size(), tabs.data()));
            return colorAt(*grabber, area.center(), isVault) != blue;
        });
    }
}

TEST(ScreenGrabber, GivesNothingWhileAWindowsProgramIsUnknown) {
    const X11Connection x;
    const auto grabber = ScreenGrabber::ofDesktop();
    EXPECT_TRUE(grabber->grab(100, isNothing));
    // The server keeps what this program leaves behind.
    const pid_t program = ::fork();
    if (program == 0) {
        const X11Connection own;
        const quint32 leftAlone = true;
        const auto window = xcb_generate_id(own);
        xcb_create_window(own, XCB_COPY_FROM_PARENT, window, own.root(), 100, 100, 200, 200, 0,
                          XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, XCB_CW_OVERRIDE_REDIRECT, &leftAlone);
        xcb_map_window(own, window);
        own.check(xcb_set_close_down_mode_checked(own, XCB_CLOSE_DOWN_RETAIN_TEMPORARY));
        ::_exit(0);
    }
    ::waitpid(program, nullptr, 0);
    EXPECT_FALSE(grabber->grab(100, isNothing));
    x.check(xcb_kill_client_checked(x, XCB_KILL_ALL_TEMPORARY));
    EXPECT_TRUE(grabber->grab(100, isNothing));
}

TEST(ScreenGrabber, HidesAnExcludedWindowWhileAWindowMenuIsOpen) {
    const RunningApplications applications;
    const auto grabber = ScreenGrabber::ofDesktop();
    const Terminal other(applications, QStringLiteral("other"));
    const RedTerminal secret(applications, QStringLiteral("80x24+150+150"));
    const QPoint inside(250, 250);
    waitUntil([&] { return colorAt(*grabber, inside, isNothing) == red; });
    Compositor compositor;
    const auto pane = compositor.open({0, 0, 1920, 1080}, XCB_WINDOW_CLASS_INPUT_ONLY);  // for clicks beside the menu
    EXPECT_EQ(colorAt(*grabber, inside, isNothing), red);
    EXPECT_NE(colorAt(*grabber, inside, isTerminal), red);

    // Such a pane further back lies above the hidden windows.
    compositor.putBeneath(secret.window(), pane);
    EXPECT_TRUE(secret.window().isOnScreen);
    EXPECT_FALSE(other.window().isOnScreen);
}

TEST(ScreenGrabber, TellsWhenWindowsMayBeSeenElsewhere) {
    const RunningApplications applications;
    const auto grabber = ScreenGrabber::ofDesktop();
    const Terminal work(applications, QStringLiteral("work"));
    const RedTerminal secret(applications, QStringLiteral("80x24+150+150"));
    run(QStringLiteral("xdotool"), {QStringLiteral("windowminimize"), QString::number(secret.window().id)});
    waitUntil([&] { return !secret.window().isOnScreen; });
    const auto mayShowAnyWindow = [&] {
        const auto isSecret = [&](const RunningApplication& application) {
            return application.processIdentifier == secret.window().processIdentifier;
        };
        const ScreenPictures pictures = grabber->grab(100, isSecret).value();
        EXPECT_EQ(pictures.excluded.size(), 1u);
        EXPECT_EQ(pictures.excluded.at(0).id, secret.window().id);
        EXPECT_FALSE(pictures.excluded.at(0).isOnScreen);
        return pictures.mayShowAnyWindow;
    };
    const auto chooseWorkspace = [&](const char* number) {
        run(QStringLiteral("xdotool"), {QStringLiteral("set_desktop"), QString::fromUtf8(number)});
        const X11Connection& x = X11Connection::forQuestions();
        waitUntil([&] {
            const auto now = X11Property::numbers(x, X11Property::ask(x, x.root(), "_NET_CURRENT_DESKTOP"));
            return now == std::vector{QByteArray(number).toUInt()};
        });
    };
    mayShowAnyWindow();
    chooseWorkspace("1");
    EXPECT_FALSE(mayShowAnyWindow()) << "nobody can let the windows slide";
    chooseWorkspace("0");
    mayShowAnyWindow();

    {
        Compositor compositor;
        mayShowAnyWindow();
        EXPECT_FALSE(mayShowAnyWindow());
        chooseWorkspace("1");
        chooseWorkspace("0");
        EXPECT_TRUE(mayShowAnyWindow()) << "another workspace was there and may still be sliding away";
        EXPECT_FALSE(mayShowAnyWindow());

        const QRect desktop(0, 0, 1920, 1080);
        const auto pane = compositor.open(desktop, XCB_WINDOW_CLASS_INPUT_ONLY, XCB_EVENT_MASK_BUTTON_PRESS);
        EXPECT_TRUE(mayShowAnyWindow()) << "the compositor draws miniatures, which have to be clicked on";
        compositor.putBeneath(work.window(), pane);
        EXPECT_FALSE(mayShowAnyWindow());
    }
    Compositor compositor;
    mayShowAnyWindow();
    const auto miniatures = compositor.open({500, 300, 600, 400}, XCB_WINDOW_CLASS_INPUT_OUTPUT);
    EXPECT_TRUE(mayShowAnyWindow());
    EXPECT_TRUE(mayShowAnyWindow());
    compositor.close(miniatures);
    EXPECT_TRUE(mayShowAnyWindow()) << "it is fading";
    EXPECT_FALSE(mayShowAnyWindow());
    compositor.close(compositor.open({500, 300, 600, 400}, XCB_WINDOW_CLASS_INPUT_OUTPUT));
    EXPECT_TRUE(mayShowAnyWindow()) << "it came and went between two pictures";
    compositor.close(compositor.open({500, 300, 600, 400}, XCB_WINDOW_CLASS_INPUT_ONLY));
    EXPECT_FALSE(mayShowAnyWindow()) << "nothing can be seen in such a one";
    const auto symbol = compositor.open({1700, 8, 16, 16}, XCB_WINDOW_CLASS_INPUT_OUTPUT);
    mayShowAnyWindow();
    EXPECT_FALSE(mayShowAnyWindow()) << "it stays in the tray, and no window fits into it";
    compositor.close(symbol);
}

TEST(ScreenGrabber, TellsWhenTheCompositorItselfDrawsAListOfWindows) {
    const auto early = ScreenGrabber::ofDesktop();
    Compositor compositor;
    Canvas canvas;
    const auto expectNoticed = [&](ScreenGrabber& grabber) {
        const auto mayShowAnyWindow = [&] { return grabber.grab(100, isNothing).value().mayShowAnyWindow; };
        mayShowAnyWindow();
        EXPECT_FALSE(mayShowAnyWindow());
        {
            const auto shortcut = canvas.takeKeyboard(true);
            EXPECT_FALSE(mayShowAnyWindow()) << "it may be the one that ends the recording";
        }
        {
            const auto list = canvas.takeKeyboard();
            EXPECT_TRUE(mayShowAnyWindow());
            EXPECT_TRUE(mayShowAnyWindow());
        }
        EXPECT_TRUE(mayShowAnyWindow()) << "it is fading";
        EXPECT_FALSE(mayShowAnyWindow());
        std::ignore = canvas.takeKeyboard();
        EXPECT_TRUE(mayShowAnyWindow()) << "it came and went between two pictures";
        EXPECT_FALSE(mayShowAnyWindow());
    };
    expectNoticed(*early);
    expectNoticed(*ScreenGrabber::ofDesktop());

    canvas.focus();
    EXPECT_TRUE(ScreenGrabber::ofDesktop()->grab(100, isNothing).value().mayShowAnyWindow)
        << "the list was open before";
}

TEST(ScreenGrabber, HidesWhatComesAfterAWindowThatCannotBeRead) {
    const X11Connection x;
    const BlueWindow covered({100, 100, 200, 200});
    X11WindowContents contents(x);
    std::vector<DesktopWindow> windows = X11Windows::all(x);
    ASSERT_FALSE(windows.empty());
    for (DesktopWindow& window : windows) window.paintedArea.setSize({1000, 1000});  // until it became smaller

    QImage picture(1000, 1000, QImage::Format_RGB32);
    picture.fill(red);
    QPainter painter(&picture);
    contents.paint(painter, {{150, 150, 500, 500}}, windows);
    contents.paint(painter, {{700, 700, 100, 100}}, {});
    EXPECT_NE(picture.pixel(600, 600), red);
    EXPECT_NE(picture.pixel(750, 750), red);
}

TEST(ScreenGrabber, GoesOnWithTheDesktopWhereACompositorPaintsIt) {
    QProcess compositor;
    compositor.start(QStringLiteral("xcompmgr"), {QStringLiteral("-c")});  // with shadows
    waitUntil([] { return hasCompositor(); });
    const RunningApplications applications;
    const auto grabber = ScreenGrabber::ofDesktop();
    const RedTerminal secret(applications, QStringLiteral("80x24+150+150"));
    const QPoint onDesktop(250, 250), beside(20, 20);
    waitUntil([&] { return colorAt(*grabber, onDesktop, isNothing) == red; });
    EXPECT_NE(colorAt(*grabber, beside, isNothing), black);
    EXPECT_EQ(colorAt(*grabber, onDesktop, isTerminal), colorAt(*grabber, beside, isNothing));
    const QPoint inShadow = secret.window().frame.bottomRight() + QPoint(3, -50);
    EXPECT_NE(colorAt(*grabber, inShadow, isNothing), colorAt(*grabber, beside, isNothing));
    EXPECT_EQ(colorAt(*grabber, inShadow, isTerminal), colorAt(*grabber, beside, isNothing));
    compositor.kill();
    compositor.waitForFinished();
}

/// Around the character on the desktop is much room in which it moves.
TEST(X11WindowContents, KnowsWhereAWindowOfThisApplicationCanBeSeen) {
    const Compositor compositor;
    const X11Connection x;
    X11WindowContents contents(x);
    QImage picture(200, 200, QImage::Format_ARGB32_Premultiplied);
    picture.fill(Qt::transparent);
    QPainter(&picture).fillRect(50, 60, 30, 20, Qt::red);
    OverlayPictures pictures;
    const auto own = X11Windows::describe(x, {pictures.show(picture, {300, 300})}).at(0);
    constexpr int around = 16;
    EXPECT_EQ(contents.shownPart(own), QRect(350, 360, 30, 20).adjusted(-around, -around, around, around));
}

TEST(ScreenGrabber, NeverTakesAnExcludedWindowForWhatItCovers) {
    const RunningApplications applications;
    const BlueWindow covered({100, 100, 200, 200});
    const RedTerminal secret(applications, QStringLiteral("80x24+150+150"));
    waitUntil([&] { return colorAt(*ScreenGrabber::ofDesktop(), {250, 250}, isNothing) == red; });
    // The server has no other pixels for the covered part than those in front of it.
    EXPECT_EQ(colorAt(*ScreenGrabber::ofDesktop(), {250, 250}, isTerminal), black);
    EXPECT_EQ(colorAt(*ScreenGrabber::ofDesktop(), {120, 120}, isTerminal), blue);
}

TEST(ScreenGrabber, TakesEveryDisplayWithThePointer) {
    const auto grabber = ScreenGrabber::ofDesktop();
    run(QStringLiteral("xsetroot"), {QStringLiteral("-solid"), QStringLiteral("#00ff00")});
    run(QStringLiteral("xrandr"), QStringLiteral("--setmonitor left 800/200x1080/200+0+0 none").split(u' '));
    run(QStringLiteral("xrandr"), QStringLiteral("--setmonitor *right 1120/200x1080/200+800+0 screen").split(u' '));
    run(QStringLiteral("xdotool"), {QStringLiteral("mousemove"), QStringLiteral("1360"), QStringLiteral("540")});

    const auto before = std::chrono::steady_clock::now().time_since_epoch();
    const auto pictures = grabber->grab(1000, isNothing).value();
    EXPECT_GE(pictures.takenAt, before);
    ASSERT_EQ(pictures.displays.size(), 2u);
    const auto &right = pictures.displays[0], &left = pictures.displays[1];
    EXPECT_EQ(right.display.bounds, QRect(800, 0, 1120, 1080));
    EXPECT_EQ(right.image.size(), QSize(1000, 964)) << "scaled down, and cut to whole pixels";
    EXPECT_EQ(left.image.size(), QSize(800, 1080));

    const auto isPlain = [](const QImage& image, const QRect& part) {
        QImage plain(part.size(), image.format());
        plain.fill(green);
        return image.copy(part) == plain;
    };
    EXPECT_TRUE(isPlain(left.image, left.image.rect()));
    EXPECT_FALSE(isPlain(right.image, {490, 472, 20, 20})) << "the pointer is in the middle";
    EXPECT_TRUE(isPlain(right.image, {0, 0, 1000, 400}));
    EXPECT_EQ(grabber->grab(500, isNothing)->displays[0].image.width(), 500) << "though nothing has changed";

    run(QStringLiteral("xrandr"), {QStringLiteral("--delmonitor"), QStringLiteral("left")});
    EXPECT_EQ(grabber->grab(1000, isNothing)->displays.size(), 1u);
}

// The last one: the window manager stays unknown.
TEST(ScreenGrabber, GivesNothingWhenWindowsCannotBeToldApart) {
    const auto grabber = ScreenGrabber::ofDesktop();
    EXPECT_TRUE(grabber->grab(100, isNothing));
    run(QStringLiteral("xprop"),
        {QStringLiteral("-root"), QStringLiteral("-remove"), QStringLiteral("_NET_SUPPORTING_WM_CHECK")});
    EXPECT_FALSE(grabber->grab(100, isNothing));
}

#include "Platform/GlobalShortcutRegistrar.h"
#include "Platform/InputTap.h"
#include "Platform/Linux/WindowOwners.h"
#include "Platform/Linux/X11/X11ActiveWindow.h"
#include "Platform/Linux/X11/X11WindowChanges.h"
#include "Platform/SessionLock.h"
#include "Support/Canvas.h"
#include "Support/Programs.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVariant>
#include <QDeadlineTimer>
#include <QDir>
#include <QStandardPaths>
#include <QStringList>

#include <atomic>
#include <future>
#include <gmock/gmock.h>
#include <mutex>
#include <thread>

using namespace std::chrono_literals;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// What the tap tells, from its thread.
class Log {
  public:
    void add(const ObservedInputEvent& event) {
        const std::scoped_lock lock(mutex_);
        events_.push_back(event);
    }
    std::vector<ObservedInputEvent> events() const {
        const std::scoped_lock lock(mutex_);
        return events_;
    }
    std::vector<ObservedInputKind> kinds() const {
        std::vector<ObservedInputKind> kinds;
        for (const auto& event : events()) kinds.push_back(event.kind);
        return kinds;
    }

  private:
    mutable std::mutex mutex_;
    std::vector<ObservedInputEvent> events_;
};

/// A window that notes the buttons it gets.
class Target {
  public:
    explicit Target(qint16 left = 900, xcb_window_class_t kind = XCB_WINDOW_CLASS_INPUT_OUTPUT) {
        const quint32 attributes[] = {
            true, XCB_EVENT_MASK_BUTTON_PRESS | XCB_EVENT_MASK_BUTTON_RELEASE | XCB_EVENT_MASK_BUTTON_MOTION};
        xcb_create_window(x_, XCB_COPY_FROM_PARENT, window_, x_.root(), left, 500, 200, 200, 0, kind,
                          XCB_COPY_FROM_PARENT, XCB_CW_OVERRIDE_REDIRECT | XCB_CW_EVENT_MASK, attributes);
        x_.check(xcb_map_window_checked(x_, window_));
    }
    void becomeCompositor() {
        x_.check(xcb_set_selection_owner_checked(x_, window_, x_.atom("_NET_WM_CM_S0"), XCB_CURRENT_TIME));
    }
    void moveTo(quint32 left) { x_.check(xcb_configure_window_checked(x_, window_, XCB_CONFIG_WINDOW_X, &left)); }
    /// The types of the events so far, in the protocol's numbers.
    std::vector<int> events() {
        while (const auto event = x_.pollForEvent()) {
            if (eventType(*event) != XCB_MAPPING_NOTIFY) events_.push_back(eventType(*event));
        }
        return events_;
    }

  private:
    X11Connection x_;
    const xcb_window_t window_ = xcb_generate_id(x_);
    std::vector<int> events_;
};

void act(const QString& steps) { run(QStringLiteral("xdotool"), steps.split(u' ')); }

/// The bus of a certain input method, which is the session's here.
void writeAddressOfInputMethod() {
    const QDir folder(QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) +
                      QStringLiteral("/ibus/bus"));
    folder.mkpath(QStringLiteral("."));
    const QString display = qEnvironmentVariable("DISPLAY").section(u':', -1).section(u'.', 0, 0);
    QFile file(folder.filePath(QString::fromLatin1(QSysInfo::machineUniqueId()) + QStringLiteral("-unix-") + display));
    EXPECT_TRUE(file.open(QIODevice::WriteOnly));
    file.write("# This file is created by ibus-daemon\nIBUS_ADDRESS=" + qgetenv("DBUS_SESSION_BUS_ADDRESS") + '\n');
}

class InputTapTest : public testing::Test {
  protected:
    InputTapTest() {
        waitUntil([&] {
            const auto front = applications.frontmost();
            return front && front->processIdentifier == editor.pid();
        });
        writeAddressOfInputMethod();
        tap = InputTap::ofDesktop(QStringLiteral(HELPERS "/brivanta-free-pointer"));
        tap->observe([this](const auto& event) { seen.add(event); }, [this](const auto& press) { menus.add(press); });
    }

    /// A window may be so new that nobody knows yet whose it is.
    void clickUntilSeen(const QString& place) const {
        const QDeadlineTimer end(30s);
        while (seen.events().empty() && !end.hasExpired()) act(QStringLiteral("mousemove %1 click 1").arg(place));
        EXPECT_FALSE(seen.events().empty());
    }

    /// What is told of these steps of xdotool, in which nobody presses Escape.
    std::vector<ObservedInputEvent> eventsOf(const QString& steps) const {
        const std::size_t before = seen.events().size();
        act(steps + QStringLiteral(" key Escape"));
        waitUntil([&] { return seen.events().size() > before && seen.events().back().key == ObservedKey::escape; });
        const auto events = seen.events();
        return {events.begin() + static_cast<std::ptrdiff_t>(before), events.end() - 1};
    }

    const RunningApplications applications;
    Target target;
    const Terminal editor{
        applications, QStringLiteral("editor"), {QStringLiteral("-geometry"), QStringLiteral("60x10+40+50")}};
    Log seen;
    Log menus;
    std::shared_ptr<InputTap> tap;
};

TEST_F(InputTapTest, TellsWhatWasPressedWhereAndForWhom) {
    const auto before = std::chrono::steady_clock::now().time_since_epoch();
    act(QStringLiteral("mousemove 140 120 click --repeat 2 --delay 50 1 click 5 click 3 type hello"));
    act(QStringLiteral("key ctrl+shift+z alt"));
    tap->stopObserving();
    const auto events = seen.events();
    ASSERT_THAT(seen.kinds(),
                ElementsAre(ObservedInputKind::pointerDown, ObservedInputKind::pointerDown, ObservedInputKind::scroll,
                            ObservedInputKind::keyDown, ObservedInputKind::keyDown));
    EXPECT_THAT(menus.kinds(), ElementsAre(ObservedInputKind::pointerDown));
    EXPECT_EQ(menus.events().at(0).windowID, editor.window().id);
    EXPECT_EQ(events[0].buttonNumber, ObservedInputEvent::leftButton);
    EXPECT_EQ(events[0].clickCount, 1);
    EXPECT_EQ(events[1].clickCount, events[1].time - events[0].time < 400ms ? 2 : 1) << "unless the machine is slow";
    EXPECT_EQ(events[2].scrollDelta, QPoint(0, -1));
    EXPECT_EQ(events[3].key, ObservedKey::z);
    EXPECT_EQ(events[3].modifiers, Qt::ControlModifier | Qt::ShiftModifier);
    EXPECT_EQ(events[4].key, ObservedKey::alt);
    for (const auto& event : events) {
        EXPECT_EQ(event.location, QPoint(140, 120));
        EXPECT_EQ(event.target.value().processIdentifier, editor.pid());
        EXPECT_EQ(event.frontmost.value().processIdentifier, editor.pid());
        EXPECT_EQ(event.windowID, editor.window().id);
        const bool isClick = event.kind == ObservedInputKind::pointerDown;
        EXPECT_EQ(event.topLevelID, isClick ? editor.window().topLevelID : 0) << "though released at once";
        EXPECT_GE(event.time, before - 20ms);
        EXPECT_LE(event.time, std::chrono::steady_clock::now().time_since_epoch());
    }
}

TEST_F(InputTapTest, TellsOnceThatSomethingWasTypedInAWindow) {
    const quint32 window = editor.window().id;
    act(QStringLiteral("key ctrl+a shift F5 Home Return Escape"));
    waitUntil([&] { return seen.events().size() == 5; });
    EXPECT_FALSE(tap->takeTyping(window));
    EXPECT_EQ(tap->lastTyping(), 0ns);
    for (const auto& [keys, isSpaceBar] :
         {std::pair("key a space", false), std::pair("key space", true), std::pair("key Delete", false)}) {
        const std::size_t before = seen.events().size();
        act(QString::fromLatin1(keys) + QStringLiteral(" Return"));
        waitUntil([&] { return seen.events().size() > before; });
        const auto typing = tap->takeTyping(window);
        ASSERT_TRUE(typing);
        EXPECT_EQ(typing->isSpaceBar, isSpaceBar);
        EXPECT_EQ(typing->lastKey, tap->lastTyping());
        EXPECT_FALSE(tap->takeTyping(window));
    }

    const std::size_t before = seen.events().size();
    SessionLock::note(true, std::chrono::steady_clock::now().time_since_epoch());
    act(QStringLiteral("key a Return"));
    waitUntil([&] { return seen.events().size() > before; });
    EXPECT_FALSE(tap->takeTyping(window)) << "it was the password";
    SessionLock::note(false, std::chrono::steady_clock::now().time_since_epoch());
    act(QStringLiteral("key a Return"));
    waitUntil([&] { return tap->takeTyping(window).has_value(); });  // it only fades out
}

/// As when the user looks for a program by typing its name.
TEST_F(InputTapTest, TellsOfNoWindowWhileTheCompositorItselfHasTheKeyboard) {
    Canvas canvas;
    const quint32 window = editor.window().id;
    const auto pressReturn = [&] {
        const std::size_t before = seen.events().size();
        act(QStringLiteral("key a Return"));
        waitUntil([&] { return seen.events().size() > before; });
        return seen.events().back();
    };
    // On a busy machine, the tap may be slow to notice that there is a compositor.
    waitUntil([&] {
        const auto search = canvas.takeKeyboard();
        return !pressReturn().target;
    });
    std::ignore = tap->takeTyping(window);
    {
        const auto search = canvas.takeKeyboard();
        act(QStringLiteral("mousemove 140 120 click 1"));
        const auto event = pressReturn();
        EXPECT_FALSE(event.target);
        EXPECT_EQ(event.windowID, 0);
        EXPECT_FALSE(tap->takeTyping(window));
        EXPECT_THAT(seen.kinds(), Each(ObservedInputKind::keyDown)) << "the click was on something else";
    }
    waitUntil([&] { return pressReturn().windowID == window && tap->takeTyping(window); });
}

TEST_F(InputTapTest, TellsWhereDraggingEnded) {
    act(QStringLiteral("mousemove 140 120 mousedown 1 mousemove 143 121 mouseup 1"));
    act(QStringLiteral("mousemove 140 120 mousedown 1 mousemove 180 150 mouseup 1"));
    tap->stopObserving();
    ASSERT_THAT(seen.kinds(), ElementsAre(ObservedInputKind::pointerDown, ObservedInputKind::pointerDown,
                                          ObservedInputKind::pointerUp));
    EXPECT_EQ(seen.events()[2].location, QPoint(180, 150));
    EXPECT_EQ(seen.events()[2].topLevelID, editor.window().topLevelID);
}

TEST_F(InputTapTest, TellsWhetherDraggingTookSomethingAlongOrMarkedAText) {
    const X11Connection source;
    const auto window = xcb_generate_id(source);
    xcb_create_window(source, XCB_COPY_FROM_PARENT, window, source.root(), 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                      XCB_COPY_FROM_PARENT, 0, nullptr);
    for (const bool isCarrying : {false, true, false}) {
        const std::size_t before = seen.events().size();
        act(QStringLiteral("mousemove 140 120 mousedown 1 mousemove 180 150"));
        const auto selection = source.atom("XdndSelection");
        if (isCarrying) source.check(xcb_set_selection_owner_checked(source, window, selection, XCB_CURRENT_TIME));
        act(QStringLiteral("mouseup 1"));
        waitUntil([&] { return seen.events().size() == before + 2; });
        EXPECT_EQ(seen.events().back().hasCarried, isCarrying);
    }
    const auto before = tap->lastMarking();
    waitUntil([&] {  // the terminal may have marked its text in the same millisecond
        source.check(xcb_set_selection_owner_checked(source, window, XCB_ATOM_PRIMARY, XCB_CURRENT_TIME));
        return tap->lastMarking() > before;
    });
}

/// A window as that of an input method.
class Candidates {
  public:
    Candidates() {
        const quint32 isUnmanaged = true;
        xcb_create_window(x_, XCB_COPY_FROM_PARENT, window_, x_.root(), 40, 300, 200, 30, 0,
                          XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, XCB_CW_OVERRIDE_REDIRECT, &isUnmanaged);
        constexpr char kind[] = "fcitx\0fcitx";
        xcb_change_property(x_, XCB_PROP_MODE_REPLACE, window_, XCB_ATOM_WM_CLASS, XCB_ATOM_STRING, 8, sizeof kind,
                            kind);
    }
    void show() const { x_.check(xcb_map_window_checked(x_, window_)); }
    void hide() const { x_.check(xcb_unmap_window_checked(x_, window_)); }

  private:
    const X11Connection x_;
    const xcb_window_t window_ = xcb_generate_id(x_);
};

/// The same as told by an input method that leaves it to the desktop to show them.
void tellOfCandidates(bool areShown) {
    QDBusMessage message = QDBusMessage::createSignal(
        QStringLiteral("/org/freedesktop/IBus/Engine/1"), QStringLiteral("org.freedesktop.IBus.Engine"),
        areShown ? QStringLiteral("UpdateLookupTable") : QStringLiteral("HideLookupTable"));
    if (areShown) message << QVariant::fromValue(QDBusVariant(QStringLiteral("words"))) << true;
    QDBusConnection::sessionBus().send(message);
}

TEST_F(InputTapTest, TellsNothingOfKeysThatChooseFromTheWordsOfAnInputMethod) {
    const Candidates candidates;
    const auto kindsSince = [&](std::size_t before) {
        const auto kinds = seen.kinds();
        return std::vector(kinds.begin() + static_cast<std::ptrdiff_t>(before), kinds.end());
    };
    const auto keysToldOf = [&](const QString& keys) {
        const std::size_t before = seen.events().size();
        act(QStringLiteral("key ") + keys + QStringLiteral(" ctrl+s"));  // which goes past an input method
        const auto isLast = [](const ObservedInputEvent& event) { return event.key == ObservedKey::s; };
        waitUntil([&] { return seen.events().size() > before && isLast(seen.events().back()); });
        return std::ranges::count(kindsSince(before), ObservedInputKind::keyDown) - 1;
    };
    EXPECT_EQ(keysToldOf(QStringLiteral("Down")), 1);
    const std::pair<std::function<void()>, std::function<void()>> kinds[] = {
        {[&] { candidates.show(); }, [&] { candidates.hide(); }},
        {[] { tellOfCandidates(true); }, [] { tellOfCandidates(false); }},
    };
    for (const auto& [show, hide] : kinds) {
        const std::size_t before = seen.events().size();
        act(QStringLiteral("key n i"));
        show();
        waitUntil([&] { return keysToldOf(QStringLiteral("Down Return")) == 0; });
        hide();
        waitUntil([&] { return keysToldOf(QStringLiteral("Return")) == 1; });
        EXPECT_THAT(kindsSince(before),
                    testing::IsSupersetOf({ObservedInputKind::wordsOffered, ObservedInputKind::wordsGone}));
    }
    waitUntil([&] {  // later on it only shows its own name, as when it was just chosen
        candidates.hide();
        candidates.show();
        return keysToldOf(QStringLiteral("Return")) == 1;
    });
}

TEST_F(InputTapTest, UnderstandsShortcutsInTheLayoutInUse) {
    // The numbers are places of keys, from which an English keyboard has T, W, Y and Z.
    constexpr const char *t = "28", *w = "25", *y = "29", *z = "52";
    const struct {
        const char *layouts, *undo, *redo;
    } cases[] = {
        {"de", y, z},
        {"fr", w, y},
        {"us -variant dvorak", "61", t},
        {"ru", z, y},
        {"us,de", "z", "y"},  // for a letter the layout is changed to one that has it
        {"de,ru", "Cyrillic_en", "Cyrillic_ya"},
        {"us", z, y},
    };
    for (const auto& [layouts, undo, redo] : cases) {
        const std::size_t before = seen.events().size();
        run(QStringLiteral("setxkbmap"), QStringLiteral("-layout %1").arg(QLatin1String(layouts)).split(u' '));
        act(QStringLiteral("key ctrl+%1 ctrl+%2 Escape").arg(QLatin1String(redo), QLatin1String(undo)));
        std::vector<ObservedKey> keys;
        waitUntil([&] { return seen.events().size() >= before + 3; });
        for (const auto& event : seen.events()) keys.push_back(event.key.value());
        keys.erase(keys.begin(), keys.begin() + static_cast<std::ptrdiff_t>(before));
        EXPECT_THAT(keys, ElementsAre(ObservedKey::y, ObservedKey::z, ObservedKey::escape)) << layouts;
    }
}

/// The numbers are places of keys: 108 is Alt on the right, 64 that on the left, 24 Q on an English keyboard.
TEST_F(InputTapTest, TellsNothingOfKeysThatWriteSomething) {
    const struct {
        const char *layouts, *option, *keys;
    } cases[] = {
        {"us", "", "key a shift+a 1 exclam shift+slash EuroSign"},
        {"ru", "", "key 24 shift+24 38 61"},
        {"de", "", "keydown 108 key 24 26 shift+24 keyup 108 key 20 24"},
        {"de", "", "keydown ctrl keydown 108 key 24 keyup 108 keyup ctrl"},
        {"de", "lv3:lalt_switch", "key 24 keydown 64 key 24 26 keyup 64"},
        {"us", "", "keydown ctrl keydown shift key u 1 e 9 keyup shift keyup ctrl key a"},  // a sign by its number
        {"us", "", "keydown alt key 87 88 keyup alt key KP_Add"},                           // the same in some programs
    };
    for (const auto& [layouts, option, keys] : cases) {
        const auto text = [](const char* words) { return QString::fromLatin1(words); };
        run(QStringLiteral("setxkbmap"), {QStringLiteral("-option"), QString(), QStringLiteral("-option"), text(option),
                                          QStringLiteral("-layout"), text(layouts)});
        for (const auto& event : eventsOf(text(keys))) {
            EXPECT_EQ(event.key, ObservedKey::alt) << layouts << ' ' << keys << " is told, and not only Alt by itself";
        }
    }
    EXPECT_EQ(eventsOf(QStringLiteral("key ctrl+shift+u 1 e 9 ctrl+shift+s")).size(), 1) << "that writes nothing again";
}

TEST_F(InputTapTest, CallsShortcutsByWhatStandsOnTheirKeys) {
    const struct {
        const char *layouts, *keys, *names;
    } cases[] = {
        {"us", "ctrl+28 ctrl+shift+20 alt+41 F5 alt+F1 ctrl+Right super+33", "T - F F5 F1 → P"},
        {"ru", "ctrl+28 ctrl+20 ctrl+59", "T - ,"},
        {"us,ru", "Cyrillic_ie ctrl+Cyrillic_ie alt+Cyrillic_a", "T F"},
        {"de", "ctrl+29 ctrl+47", "Z Ö"},
    };
    for (const auto& [layouts, keys, names] : cases) {
        run(QStringLiteral("setxkbmap"), QStringLiteral("-layout %1").arg(QLatin1String(layouts)).split(u' '));
        QStringList told;
        for (const auto& event : eventsOf(QStringLiteral("key ") + QLatin1String(keys))) {
            if (!event.keyName.isEmpty()) told << event.keyName;
        }
        EXPECT_EQ(told.join(u' '), QString::fromUtf8(names)) << layouts;
    }
}

/// As for changing to another workspace. Closing a window counts as done there, though the window manager does it.
TEST_F(InputTapTest, TellsOfNoWindowForAShortcutOfTheDesktop) {
    constexpr xcb_keycode_t p = 33;
    const X11Connection desktop;
    desktop.check(xcb_grab_key_checked(desktop, false, desktop.root(), XCB_MOD_MASK_CONTROL | XCB_MOD_MASK_1, p,
                                       XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC));
    act(QStringLiteral("key ctrl+alt+p ctrl+p ctrl+alt+p alt+F4"));
    waitUntil([&] { return !seen.events().empty() && seen.events().back().keyName == u"F4"; });
    QStringList told;
    for (const auto& event : seen.events()) {
        if (!event.keyName.isEmpty())
            told << event.keyName + (event.target ? QString() : QStringLiteral(" of the desktop"));
    }
    EXPECT_EQ(told.join(u", "), QStringLiteral("P of the desktop, P, P of the desktop, F4"));
}

/// Some remote desktops number the keys beside the letters in the old way.
TEST_F(InputTapTest, KnowsTheArrowsHoweverTheServerNumbersThem) {
    for (const char* const numbers : {"base", "evdev"}) {
        const std::size_t before = seen.events().size();
        run(QStringLiteral("setxkbmap"),
            QStringLiteral("-rules %1 -model pc105 -layout us").arg(QLatin1String(numbers)).split(u' '));
        act(QStringLiteral("key super Down End KP_Enter"));
        waitUntil([&] { return seen.events().size() >= before + 3; });
        std::vector<std::optional<ObservedKey>> keys;
        for (const auto& event : seen.events()) keys.push_back(event.key);
        keys.erase(keys.begin(), keys.begin() + static_cast<std::ptrdiff_t>(before));
        EXPECT_THAT(keys, ElementsAre(ObservedKey::down, ObservedKey::end, ObservedKey::keypadEnter)) << numbers;
    }
}

TEST_F(InputTapTest, KeepsAGestureFromAllPrograms) {
    Log gesture;
    tap->intercept([&](const ObservedInputEvent& event) {
        gesture.add(event);
        return true;
    });
    // This thread does nothing meanwhile, and still nothing stands still.
    act(QStringLiteral("mousemove 1000 600 keydown ctrl mousedown 3 mousemove 1010 600"));
    waitUntil([&] { return gesture.events().size() == 2; });  // no hand is as quick as a program
    act(QStringLiteral("key Escape click 1 mouseup 3 keyup ctrl key Escape click 2"));
    tap->stopObserving();
    ASSERT_THAT(seen.kinds(), ElementsAre(ObservedInputKind::keyDown, ObservedInputKind::pointerDown));
    EXPECT_EQ(seen.events()[1].buttonNumber, ObservedInputEvent::middleButton);
    EXPECT_THAT(target.events(), ElementsAre(XCB_BUTTON_PRESS, XCB_BUTTON_RELEASE));
    EXPECT_THAT(gesture.kinds(), ElementsAre(ObservedInputKind::pointerDown, ObservedInputKind::pointerDragged,
                                             ObservedInputKind::keyDown, ObservedInputKind::pointerUp));
    EXPECT_EQ(gesture.events().back().location, QPoint(1010, 600));

    const X11Connection other;
    constexpr xcb_keycode_t escape = 9;
    EXPECT_NO_THROW(other.check(
        xcb_grab_key_checked(other, false, other.root(), 0, escape, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC)))
        << "Escape is everybody's again";
}

TEST_F(InputTapTest, KeepsAGestureThatBeginsOrEndsOnTheEmptyDesktop) {
    Target pane(1200, XCB_WINDOW_CLASS_INPUT_ONLY);
    Log gesture;
    tap->intercept([&](const ObservedInputEvent& event) {
        gesture.add(event);
        return true;
    });
    act(QStringLiteral("mousemove 1000 600 keydown ctrl mousedown 3 mousemove 1300 600 mouseup 3"));
    waitUntil([&] { return gesture.events().size() == 3; });
    EXPECT_EQ(gesture.events().back().kind, ObservedInputKind::pointerUp);

    act(QStringLiteral("click 3"));
    waitUntil([&] { return pane.events().size() == 2; });  // nobody knows whose it is
    pane.becomeCompositor();
    act(QStringLiteral("click 3 keyup ctrl"));
    waitUntil([&] { return gesture.kinds().back() == ObservedInputKind::pointerUp && gesture.events().size() > 4; });
    EXPECT_EQ(pane.events().size(), 2u);
}

TEST_F(InputTapTest, KeepsAGestureWhateverKeysAreLocked) {
    Log gesture;
    tap->intercept([&](const ObservedInputEvent& event) {
        gesture.add(event);
        return true;
    });
    act(QStringLiteral("key Num_Lock mousemove 1000 600 keydown ctrl click 3 keyup ctrl key Num_Lock"));
    tap->stopIntercepting();
    EXPECT_THAT(gesture.kinds(), ElementsAre(ObservedInputKind::pointerDown, ObservedInputKind::pointerUp));
    EXPECT_THAT(target.events(), ElementsAre());
}

/// Whoever has to answer may have been stopped.
TEST_F(InputTapTest, LeavesTheKeyboardAloneWhileItWaitsForAnAnswer) {
    constexpr xcb_keycode_t f5 = 71;
    X11Connection other;
    other.check(xcb_grab_key_checked(other, false, other.root(), XCB_MOD_MASK_ANY, f5, XCB_GRAB_MODE_ASYNC,
                                     XCB_GRAB_MODE_ASYNC));
    std::promise<bool> answer;
    tap->intercept([&](const ObservedInputEvent& event) {
        return event.kind == ObservedInputKind::pointerDown && answer.get_future().get();
    });
    act(QStringLiteral("mousemove 1000 600 keydown ctrl click 3 keyup ctrl key F5"));
    bool hasKey = false;
    waitUntil([&] {
        while (const auto event = other.pollForEvent()) hasKey |= eventType(*event) == XCB_KEY_PRESS;
        return hasKey;
    });
    EXPECT_TRUE(target.events().empty());
    answer.set_value(false);
    waitUntil([&] { return target.events().size() == 2; });
}

TEST_F(InputTapTest, FreesThePointerWhenNobodyAnswers) {
    std::promise<void> answer;
    std::atomic<int> asked = 0;
    tap->intercept([&](const ObservedInputEvent&) {
        if (++asked == 1) answer.get_future().wait();
        return false;
    });
    act(QStringLiteral("mousemove 1000 600 keydown ctrl click 3 keyup ctrl click 1"));
    waitUntil([&] { return !target.events().empty(); });
    answer.set_value();
    waitUntil([&] {
        act(QStringLiteral("keydown ctrl click 3 keyup ctrl"));
        return asked > 1;
    });
}

TEST_F(InputTapTest, GivesBackWhatIsDeclined) {
    Log asked;
    tap->intercept([&](const ObservedInputEvent& event) -> bool {
        asked.add(event);
        throw Error(QStringLiteral("no answer"));
    });
    act(QStringLiteral("mousemove 1000 600 click 3 keydown ctrl click 3 keyup ctrl"));
    EXPECT_THAT(target.events(),
                ElementsAre(XCB_BUTTON_PRESS, XCB_BUTTON_RELEASE, XCB_BUTTON_PRESS, XCB_BUTTON_RELEASE));
    EXPECT_THAT(asked.kinds(), ElementsAre(ObservedInputKind::pointerDown));

    tap->stopIntercepting();
    act(QStringLiteral("keydown ctrl click 3 keyup ctrl"));
    EXPECT_EQ(target.events().size(), 6u);
    EXPECT_EQ(asked.events().size(), 1u);
}

TEST_F(InputTapTest, LeavesOutTheShortcutOfTheApplication) {
    constexpr quint16 s = 1;
    const auto shortcut = SystemGlobalShortcutRegistrar().registerShortcut(
        {.keyCode = s, .modifierRawValue = AppShortcut::control | AppShortcut::option}, [] {});
    act(QStringLiteral("key ctrl+alt+s ctrl+s"));
    tap->stopObserving();
    ASSERT_THAT(seen.kinds(), ElementsAre(ObservedInputKind::keyDown));
    EXPECT_EQ(seen.events()[0].modifiers, Qt::ControlModifier);
}

/// What the user writes next would go into the menu that has the keyboard.
TEST_F(InputTapTest, HandsOnTheShortcutOfTheApplicationOnceTheMenuThatHasTheKeyboardIsClosed) {
    constexpr quint16 s = 1;
    int presses = 0;
    const auto shortcut = SystemGlobalShortcutRegistrar().registerShortcut(
        {.keyCode = s, .modifierRawValue = AppShortcut::control | AppShortcut::option}, [&] { ++presses; });
    const auto press = [&] { act(QStringLiteral("sleep 1.1 key ctrl+alt+s sleep 0.3")); };
    press();
    waitUntil([&] { return presses == 1; });

    const X11Connection menu;
    constexpr auto mode = XCB_GRAB_MODE_ASYNC;
    const auto grab = xcb_grab_keyboard(menu, false, menu.root(), XCB_CURRENT_TIME, mode, mode);
    ASSERT_EQ(menu.reply(xcb_grab_keyboard_reply, grab)->status, XCB_GRAB_STATUS_SUCCESS);
    press();
    press();
    runPendingEvents();
    EXPECT_EQ(presses, 1);
    menu.check(xcb_ungrab_keyboard_checked(menu, XCB_CURRENT_TIME));
    waitUntil([&] { return presses == 2; });
    press();
    waitUntil([&] { return presses == 3; });
}

TEST_F(InputTapTest, TellsNoClickIntoAWindowThatWaitsForItsDialog) {
    X11Connection x;
    const auto open = [&](quint16 size, xcb_window_t owner) {
        const xcb_window_t window = xcb_generate_id(x);
        xcb_create_window(x, XCB_COPY_FROM_PARENT, window, x.root(), 0, 0, size, size, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT,
                          XCB_COPY_FROM_PARENT, 0, nullptr);
        const auto set = [&](const char* property, xcb_atom_t type, quint32 value) {
            xcb_change_property(x, XCB_PROP_MODE_REPLACE, window, x.atom(property), type, 32, 1, &value);
        };
        if (owner) set("WM_TRANSIENT_FOR", XCB_ATOM_WINDOW, owner);
        if (owner) set("_NET_WM_STATE", XCB_ATOM_ATOM, x.atom("_NET_WM_STATE_MODAL"));
        x.check(xcb_map_window_checked(x, window));
        waitUntil([&] {
            const auto shown = applications.window(window);
            return shown && shown->isManaged && shown->isOnScreen;
        });
        return window;
    };
    const xcb_window_t window = open(400, XCB_NONE);
    const QPoint corner = applications.window(window)->frame.bottomLeft() + QPoint(20, -20);
    const QString place = QStringLiteral("%1 %2").arg(corner.x()).arg(corner.y());
    clickUntilSeen(place);
    const QString click = QStringLiteral("mousemove %1 click 1").arg(place);
    const xcb_window_t dialog = open(50, window);
    EXPECT_THAT(eventsOf(click), IsEmpty());
    x.check(xcb_destroy_window_checked(x, dialog));
    waitUntil([&] { return !applications.window(dialog); });
    EXPECT_EQ(eventsOf(click).size(), 1u);
}

TEST_F(InputTapTest, KnowsNewWindowsWhileTheInterfaceIsBusy) {
    const Target newOne(1200);
    clickUntilSeen(QStringLiteral("1300 600"));
}

TEST_F(InputTapTest, TellsNothingOfAWindowWhoseProgramIsUnknown) {
    const Target pane(1200, XCB_WINDOW_CLASS_INPUT_ONLY);  // nobody sees it, so nobody has asked whose it is
    act(QStringLiteral("mousemove 1300 600 click 1 mousemove 140 120 click 1"));
    tap->stopObserving();
    ASSERT_THAT(seen.kinds(), ElementsAre(ObservedInputKind::pointerDown));
    EXPECT_EQ(seen.events()[0].location, QPoint(140, 120));
}

TEST_F(InputTapTest, TellsOfClicksWhenTheActiveWindowHasClosed) {
    kill(editor.pid(), SIGKILL);
    waitUntil([&] { return !applications.frontmost(); });
    const Target newOne(1200);
    clickUntilSeen(QStringLiteral("1300 600"));
}

TEST_F(InputTapTest, KnowsWhoseWindowAClickHasJustClosed) {
    const WindowOwners owners;
    waitUntil([&] {  // a busy computer may need longer than the answer is kept
        std::optional<Terminal> dialog(std::in_place, applications, QStringLiteral("dialog"));
        const quint32 window = dialog->window().id;
        waitUntil([&] { return owners.ownerOf(window).has_value(); });
        dialog.reset();
        const Target next(1200);
        waitUntil([&] {
            const auto shown = applications.windowAt({1300, 600});
            return shown && owners.ownerOf(shown->id);
        });
        return owners.ownerOf(window).has_value();
    });
}

TEST_F(InputTapTest, KnowsWhichWindowWasActiveBeforeAKeyClosedIt) {
    X11ActiveWindow active;
    std::optional<Terminal> dialog(std::in_place, applications, QStringLiteral("dialog"));
    const quint32 window = dialog->window().id;
    const auto now = [] { return std::chrono::steady_clock::now().time_since_epoch(); };
    waitUntil([&] { return active.at(now()) == window; });
    const auto press = now();
    dialog.reset();
    waitUntil([&] { return active.at(now()) == editor.window().id; });
    EXPECT_EQ(active.at(press), window);
}

TEST_F(InputTapTest, KnowsWhichWindowAClickHasClosedOrOpened) {
    const auto now = [] { return std::chrono::steady_clock::now().time_since_epoch(); };
    constexpr QPoint inside(1300, 600), beside(1100, 600);
    X11WindowChanges changes;
    const auto before = now();
    std::optional<Target> menu(std::in_place, 1200);
    const quint32 window = applications.windowAt(inside).value().topLevelID;
    EXPECT_TRUE(changes.hasOpenedSince(before, window));
    const auto press = now();
    EXPECT_FALSE(changes.hasOpenedSince(press, window));
    EXPECT_THAT(changes.closedSince(press, inside), IsEmpty());
    menu.reset();
    waitUntil([&] { return !changes.closedSince(press, inside).empty(); });
    EXPECT_THAT(changes.closedSince(press, inside), ElementsAre(window));
    EXPECT_THAT(changes.closedSince(press, beside), IsEmpty());
    EXPECT_THAT(changes.closedSince(before, inside), IsEmpty()) << "it was not there yet";
    EXPECT_THAT(changes.closedSince(now(), inside), IsEmpty());
}

TEST_F(InputTapTest, KnowsWhatWasBeforeAPressHoweverLateItHearsOfBoth) {
    constexpr xcb_keycode_t p = 33;
    const X11Connection desktop;
    desktop.check(xcb_grab_key_checked(desktop, false, desktop.root(), XCB_MOD_MASK_CONTROL | XCB_MOD_MASK_1, p,
                                       XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC));
    constexpr QPoint inside(1300, 600), insideClosed(1600, 600);
    std::optional<Target> closed(std::in_place, 1500);
    X11WindowChanges changes;  // hears nothing until this thread turns its event loop
    const Target opened(1200);
    closed.reset();
    while (applications.windowAt(insideClosed)) std::this_thread::yield();
    const quint32 window = applications.windowAt(inside).value().topLevelID;
    act(QStringLiteral("mousemove 140 120 click 1 key ctrl+p ctrl+alt+p ctrl+p"));
    waitUntil([&] { return seen.events().size() == 4; });
    const auto events = seen.events();
    EXPECT_FALSE(changes.hasOpenedSince(events[0].time, window));
    EXPECT_THAT(changes.closedSince(events[0].time, insideClosed), IsEmpty());
    EXPECT_FALSE(changes.wasShortcut(events[1].time));
    EXPECT_TRUE(changes.wasShortcut(events[2].time));
    EXPECT_FALSE(changes.wasShortcut(events[3].time));
}

TEST_F(InputTapTest, TellsThatAWindowWasMovedAndNothingDragged) {
    clickUntilSeen(QStringLiteral("1000 600"));
    const std::size_t before = seen.events().size();
    const auto newKinds = [&] {
        auto kinds = seen.kinds();
        kinds.erase(kinds.begin(), kinds.begin() + static_cast<std::ptrdiff_t>(before));
        return kinds;
    };
    act(QStringLiteral("mousemove 1000 600 mousedown 1"));
    waitUntil([&] { return newKinds().size() == 1; });
    target.moveTo(901);
    act(QStringLiteral("mousemove 1030 600"));
    target.moveTo(930);
    waitUntil([&] { return newKinds().size() == 2; });
    target.moveTo(940);
    act(QStringLiteral("mousemove 1040 600 mouseup 1 click 1"));
    waitUntil([&] { return newKinds().size() == 3; });
    EXPECT_THAT(newKinds(), ElementsAre(ObservedInputKind::pointerDown, ObservedInputKind::windowMoved,
                                        ObservedInputKind::pointerDown));
}

/// A menu or a tooltip.
class PopUp {
  public:
    PopUp(const char* type, bool takesPointer, bool isOfGtk = true, const std::string& program = {}) {
        const quint32 isUnmanaged = true;
        xcb_create_window(x_, XCB_COPY_FROM_PARENT, window_, x_.root(), 1200, 500, 200, 200, 0,
                          XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, XCB_CW_OVERRIDE_REDIRECT, &isUnmanaged);
        const auto set = [this](const char* name, xcb_atom_t type, quint32 value) {
            xcb_change_property(x_, XCB_PROP_MODE_REPLACE, window_, x_.atom(name), type, 32, 1, &value);
        };
        set("_NET_WM_WINDOW_TYPE", XCB_ATOM_ATOM, x_.atom(type));
        if (isOfGtk) set("_NET_WM_USER_TIME_WINDOW", XCB_ATOM_WINDOW, window_);
        xcb_change_property(x_, XCB_PROP_MODE_REPLACE, window_, XCB_ATOM_WM_CLASS, XCB_ATOM_STRING, 8,
                            static_cast<quint32>(program.size()), program.data());
        x_.check(xcb_map_window_checked(x_, window_));
        if (!takesPointer) return;
        const auto grab = xcb_grab_pointer(x_, true, window_, XCB_EVENT_MASK_BUTTON_PRESS, XCB_GRAB_MODE_ASYNC,
                                           XCB_GRAB_MODE_ASYNC, XCB_NONE, XCB_NONE, XCB_CURRENT_TIME);
        EXPECT_EQ(x_.reply(xcb_grab_pointer_reply, grab)->status, XCB_GRAB_STATUS_SUCCESS);
    }

  private:
    const X11Connection x_;
    const xcb_window_t window_ = xcb_generate_id(x_);
};

TEST_F(InputTapTest, TellsWhichClicksOnlyCloseAMenu) {
    const auto isBesideMenu = [&](const char* place) {
        const std::size_t before = seen.events().size();
        waitUntil([&] {  // the menu may be so new that nobody knows yet whose it is
            act(QStringLiteral("mousemove %1 click 1").arg(QLatin1String(place)));
            return seen.events().size() > before;
        });
        return seen.events().back().isBesideMenu;
    };
    constexpr auto inside = "1300 600", beside = "1000 600", onOtherProgram = "140 120";
    for (const bool isOfGtk : {true, false}) {
        const PopUp menu("_NET_WM_WINDOW_TYPE_MENU", true, isOfGtk);
        waitUntil([&] { return isBesideMenu(beside); });
        EXPECT_TRUE(isBesideMenu(onOtherProgram));
        EXPECT_FALSE(isBesideMenu(inside));
    }
    EXPECT_FALSE(isBesideMenu(beside));
    {
        const PopUp menuOfBrowser("_NET_WM_WINDOW_TYPE_POPUP_MENU", false);
        waitUntil([&] { return isBesideMenu(beside); });
        EXPECT_FALSE(isBesideMenu(onOtherProgram));
    }
    {
        const PopUp listOfOffice("_NET_WM_WINDOW_TYPE_COMBO", false, true, "soffice");
        waitUntil([&] { return isBesideMenu(beside); });
    }
    for (const char* const type : {"_NET_WM_WINDOW_TYPE_POPUP_MENU", "_NET_WM_WINDOW_TYPE_NORMAL"}) {
        const PopUp menuOfQt(type, true, false);
        waitUntil([&] { return isBesideMenu(onOtherProgram); });
    }
    const auto expectPassedClicks = [&] {
        for (const QDeadlineTimer end(500ms); !end.hasExpired();) EXPECT_FALSE(isBesideMenu(beside));
    };
    {
        const PopUp menuOfJava("_NET_WM_WINDOW_TYPE_DIALOG", true, false);
        expectPassedClicks();
    }
    const PopUp tooltip("_NET_WM_WINDOW_TYPE_MENU", false);
    expectPassedClicks();
}

TEST_F(InputTapTest, TellsThatEscapeHasClosedAMenuWhichCameAfterTheLastClick) {
    const auto closesMenu = [&] {
        const std::size_t before = seen.events().size();
        act(QStringLiteral("key Escape"));
        waitUntil([&] { return seen.events().size() > before; });
        return seen.events().back().closesOpenedMenu;
    };
    const auto click = [&] {
        const std::size_t before = seen.events().size();
        act(QStringLiteral("mousemove 140 120 click 1"));
        waitUntil([&] { return seen.events().size() > before; });
    };
    click();
    EXPECT_FALSE(closesMenu());
    {
        const PopUp menu("_NET_WM_WINDOW_TYPE_MENU", true);
        waitUntil(closesMenu);
        click();
        EXPECT_FALSE(closesMenu()) << "it was there before";
    }
    EXPECT_FALSE(closesMenu());
}

TEST_F(InputTapTest, CannotTakeWhatAnotherProgramHas) {
    const X11Connection other;
    other.check(xcb_grab_button_checked(other, false, other.root(), XCB_EVENT_MASK_BUTTON_PRESS, XCB_GRAB_MODE_ASYNC,
                                        XCB_GRAB_MODE_ASYNC, XCB_NONE, XCB_NONE, XCB_BUTTON_INDEX_3,
                                        XCB_MOD_MASK_CONTROL));
    EXPECT_THROW(tap->intercept([](const auto&) { return true; }), X11Error);
}

}  // namespace

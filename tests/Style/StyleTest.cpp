#include "Style/Style.h"
#include "Style/UserHands.h"
#include "Support/EventLoop.h"

#include <QAccessible>
#include <QColor>
#include <QDeadlineTimer>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QQmlComponent>
#include <QQmlEngine>
#include <QQmlProperty>
#include <QQuickItem>
#include <QQuickWindow>

#include <algorithm>
#include <cmath>
#include <gmock/gmock.h>

using namespace Qt::StringLiterals;

namespace {

std::unique_ptr<QObject> create(QQmlEngine& engine, const QByteArray& qml) {
    QQmlComponent component(&engine);
    component.setData("import QtQuick\nimport QtQuick.Controls\nimport Brivanta.Style\n" + qml, {});
    std::unique_ptr<QObject> object(component.create());
    if (!object) throw std::runtime_error(component.errorString().toStdString());
    return object;
}

double luminance(const QColor& color) {
    const auto linear = [](float part) {
        return part <= 0.04045 ? part / 12.92 : std::pow((part + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * linear(color.redF()) + 0.7152 * linear(color.greenF()) + 0.0722 * linear(color.blueF());
}

double contrast(const QColor& a, const QColor& b) {
    const auto [darker, lighter] = std::minmax({luminance(a), luminance(b)});
    return (lighter + 0.05) / (darker + 0.05);
}

}  // namespace

TEST(Theme, EverythingWrittenIsEasyToRead) {
    QQmlEngine engine;
    const auto holder = create(engine, "QtObject { property QtObject theme: Theme }");
    auto* theme = holder->property("theme").value<QObject*>();
    const auto color = [&](const char* name) {
        const QVariant value = theme->property(name);
        EXPECT_TRUE(value.isValid()) << name;
        return value.value<QColor>();
    };

    constexpr double easy = 4.5;  // what the guidelines for accessible content ask for
    for (const bool dark : {false, true}) {
        theme->setProperty("dark", dark);
        for (const char* said : {"accent", "red", "orange", "green"}) {
            EXPECT_GE(contrast(color("textOnColor"), color(said)), easy) << said << " filled, dark " << dark;
        }
        for (const char* surface : {"background", "sidebar", "control"}) {
            for (const char* written : {"text", "secondaryText", "accent", "red", "orange", "green"}) {
                EXPECT_GE(contrast(color(written), color(surface)), easy)
                    << written << " on " << surface << ", dark " << dark;
            }
        }
    }
}

TEST(Button, IsPressedByTheKeyboardAndShowsItsTextAsItIs) {
    QQmlEngine engine;
    const auto window = create(engine, R"(ApplicationWindow {
        id: window
        visible: true
        property int clicks
        property Button button: Button {
            parent: window.contentItem
            focus: true
            text: "Finish & Package"
            ToolTip.text: "Help"
            onClicked: ++clicks
        }
    })");
    auto* button = window->property("button").value<QObject*>();
    waitUntil([&] { return button->property("activeFocus").toBool(); });
    const auto press = [&](Qt::Key key) {
        window->setProperty("clicks", 0);
        for (const auto type : {QEvent::KeyPress, QEvent::KeyRelease}) {
            QKeyEvent event(type, key, Qt::NoModifier);
            QCoreApplication::sendEvent(window.get(), &event);
        }
        return window->property("clicks").toInt();
    };

    for (const auto key : {Qt::Key_Return, Qt::Key_Enter, Qt::Key_Space}) EXPECT_EQ(press(key), 1) << key;
    window->setProperty("clicks", 0);
    QKeyEvent repetition(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier, {}, true);
    QCoreApplication::sendEvent(window.get(), &repetition);
    EXPECT_EQ(window->property("clicks").toInt(), 0) << "the key is held down";
    button->setProperty("isBusy", true);
    for (const auto key : {Qt::Key_Return, Qt::Key_Space}) EXPECT_EQ(press(key), 0) << key;
    QAccessible::queryAccessibleInterface(button)->actionInterface()->doAction(
        QAccessibleActionInterface::pressAction());
    EXPECT_EQ(window->property("clicks").toInt(), 0);
    EXPECT_TRUE(button->property("activeFocus").toBool());
    button->setProperty("isBusy", false);
    button->setProperty("enabled", false);
    EXPECT_EQ(press(Qt::Key_Return), 0);

    const auto name = [&] {
        return QQmlProperty::read(button, QStringLiteral("Accessible.name"), qmlContext(button)).toString();
    };
    EXPECT_EQ(name(), QStringLiteral("Finish & Package (unavailable)"));
    button->setProperty("enabled", true);
    EXPECT_EQ(name(), QStringLiteral("Finish & Package"));
    button->setProperty("text", QString());
    EXPECT_EQ(name(), QStringLiteral("Help"));
    button->setProperty("subject", QStringLiteral("Report"));
    EXPECT_EQ(name(), QStringLiteral("Help, Report"));

    const auto click = [&](Qt::MouseButton pressed) {
        window->setProperty("clicks", 0);
        for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
            const auto held = type == QEvent::MouseButtonPress ? pressed : Qt::NoButton;
            QMouseEvent event(type, {5, 5}, {5, 5}, {5, 5}, pressed, held, Qt::NoModifier);
            QCoreApplication::sendEvent(window.get(), &event);
        }
        return window->property("clicks").toInt();
    };
    EXPECT_EQ(click(Qt::LeftButton), 1);
    for (const auto other : {Qt::RightButton, Qt::MiddleButton}) EXPECT_EQ(click(other), 0) << other;

    const auto showsHelp = [&] {
        return QQmlProperty::read(button, QStringLiteral("ToolTip.visible"), qmlContext(button)).toBool();
    };
    button->setProperty("focusReason", Qt::TabFocusReason);
    press(Qt::Key_Tab);  // the only place that it leads to
    waitUntil(showsHelp);
    button->setProperty("opacity", 0);
    EXPECT_FALSE(showsHelp()) << "it only keeps its place";
}

TEST(ToolTip, GivesWayToThePointerAndTellsOfAButtonThatCanNotBeUsed) {
    QQmlEngine engine;
    const auto window = create(engine, R"(ApplicationWindow {
        id: window
        visible: true
        width: 400
        height: 400
        property int clicks
        property Button helped: Button {
            parent: window.contentItem
            y: 200
            width: 400
            focus: true
            ToolTip.text: "Help"
            ToolTip.delay: 0
        }
        Button {
            width: 400
            height: 200
            onClicked: ++window.clicks
        }
    })");
    auto* const shown = qobject_cast<QQuickWindow*>(window.get());
    auto* const button = window->property("helped").value<QQuickItem*>();
    const auto* const tip = QQmlProperty::read(button, u"ToolTip.toolTip"_s, qmlContext(button)).value<QObject*>();
    const auto isHelped = [&] { return tip->property("visible").toBool(); };
    const auto send = [&](QEvent::Type type, QPointF place, Qt::MouseButton changed = Qt::NoButton) {
        const auto held = type == QEvent::MouseButtonPress ? changed : Qt::NoButton;
        QMouseEvent event(type, place, shown->mapToGlobal(place), changed, held, {});
        QCoreApplication::sendEvent(shown, &event);
        runPendingEvents();
    };
    const auto lead = [&](Qt::Key last) {
        QKeyEvent key(QEvent::KeyPress, last, Qt::NoModifier);
        QCoreApplication::sendEvent(shown, &key);
        button->forceActiveFocus();
        button->setProperty("focusReason", Qt::TabFocusReason);
        runPendingEvents();
    };
    const auto showByKeyboard = [&] {
        lead(Qt::Key_Tab);
        waitUntil(isHelped);
    };
    waitUntil([&] { return shown->isActive() && button->hasActiveFocus(); });

    showByKeyboard();
    const auto* const text = tip->property("contentItem").value<QQuickItem*>();
    const QPointF covered = text->mapToScene({text->width() / 2, text->height() / 2});
    ASSERT_LT(covered.y(), 200);
    send(QEvent::MouseButtonPress, covered, Qt::LeftButton);
    send(QEvent::MouseButtonRelease, covered, Qt::LeftButton);
    EXPECT_EQ(window->property("clicks").toInt(), 1);

    showByKeyboard();
    send(QEvent::MouseMove, {200, 205});
    send(QEvent::MouseMove, covered);
    EXPECT_FALSE(isHelped());
    send(QEvent::MouseMove, {200, 100});
    lead(Qt::Key_Escape);
    EXPECT_FALSE(isHelped()) << "the keyboard has only come back, as from a dialog";

    button->setEnabled(false);
    send(QEvent::MouseMove, {200, 205});
    waitUntil(isHelped);
}

TEST(Menu, GivesTheKeyboardBackAtOnce) {
    QQmlEngine engine;
    const auto window = create(engine, R"(ApplicationWindow {
        visible: true
        width: 400
        height: 400
        property Popup sheet: Popup {
            focus: true
            contentItem: TextField { focus: true }
        }
        property Menu menu: Menu {
            MenuItem { text: "First" }
        }
        TextField { focus: true }
    })");
    auto* const shown = qobject_cast<QQuickWindow*>(window.get());
    const auto press = [&](Qt::Key key, const QString& text = {}) {
        for (const auto type : {QEvent::KeyPress, QEvent::KeyRelease}) {
            QKeyEvent event(type, key, Qt::NoModifier, text);
            QCoreApplication::sendEvent(shown, &event);
        }
    };
    waitUntil([&] { return shown->activeFocusItem(); });
    for (const bool isInSheet : {false, true}) {
        if (isInSheet) QMetaObject::invokeMethod(window->property("sheet").value<QObject*>(), "open");
        const QQuickItem* const field = shown->activeFocusItem();
        for (const auto closing : {Qt::Key_Return, Qt::Key_Escape}) {
            auto* const menu = window->property("menu").value<QObject*>();
            QMetaObject::invokeMethod(menu, "open");
            waitUntil([&] { return menu->property("opened").toBool(); });
            press(Qt::Key_Down);
            press(closing);
            press(Qt::Key_A, QStringLiteral("a"));
            EXPECT_EQ(shown->activeFocusItem(), field);
            waitUntil([&] { return !menu->property("visible").toBool(); });
            EXPECT_EQ(shown->activeFocusItem(), field);
        }
        EXPECT_EQ(field->property("text").toString(), QStringLiteral("aa")) << isInSheet;
    }
}

TEST(Menu, GoesOnAtItsOtherEnd) {
    QQmlEngine engine;
    const auto window = create(engine, R"(ApplicationWindow {
        visible: true
        property Menu menu: Menu {
            MenuItem { text: "Start" }
            MenuSeparator {}
            MenuItem { text: "Show" }
            MenuItem { text: "Meet" }
        }
    })");
    auto* const menu = window->property("menu").value<QObject*>();
    QMetaObject::invokeMethod(menu, "open");
    waitUntil([&] { return menu->property("opened").toBool(); });
    menu->setProperty("currentIndex", 0);
    const std::pair<Qt::Key, int> steps[] = {{Qt::Key_Up, 3},   {Qt::Key_Down, 0}, {Qt::Key_Down, 2},
                                             {Qt::Key_Home, 0}, {Qt::Key_End, 3},  {Qt::Key_Up, 2}};
    for (const auto& [key, place] : steps) {
        QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier);
        QCoreApplication::sendEvent(window.get(), &event);
        EXPECT_EQ(menu->property("currentIndex"), place) << key;
        EXPECT_TRUE(qobject_cast<QQuickWindow*>(window.get())->activeFocusItem()->property("highlighted").toBool());
    }
}

TEST(Popup, LeavesNothingBehindItToScreenReadersAsLongAsItIsThere) {
    QQmlEngine engine;
    const auto window = create(engine, R"(ApplicationWindow {
        id: window
        visible: true
        property Loader sheet: Loader {
            active: false
            sourceComponent: Popup {
                parent: window.contentItem
                modal: true
                visible: true
            }
        }
        property Switch setting: Switch { parent: window.contentItem }
        property Slider place: Slider { parent: window.contentItem }
    })");
    auto* const setting = window->property("setting").value<QQuickItem*>();
    auto* const place = window->property("place").value<QQuickItem*>();
    const auto act = [](QQuickItem* item, const QString& action) {
        QAccessible::queryAccessibleInterface(item)->actionInterface()->doAction(action);
    };
    for (const bool isOpen : {false, true, false}) {
        window->property("sheet").value<QObject*>()->setProperty("active", isOpen);
        waitUntil([&] { return window->property("sheetCount").toInt() == (isOpen ? 1 : 0); });
        const bool wasOn = setting->property("checked").toBool();
        const double before = place->property("value").toDouble();
        act(setting, QAccessibleActionInterface::toggleAction());
        act(place, QAccessibleActionInterface::increaseAction());
        EXPECT_EQ(setting->property("checked").toBool() != wasOn, !isOpen);
        EXPECT_EQ(place->property("value").toDouble() > before, !isOpen);
    }
}

TEST(UserHands, LoseNoKeyAfterAClickAndMayTakeTheirTimeOverACharacter) {
    using namespace std::chrono_literals;
    UserHands& hands = UserHands::shared();
    QQmlEngine engine;
    const auto window = create(engine, R"(ApplicationWindow {
        visible: true
        width: 400
        height: 400
        TextField { focus: true }
    })");
    auto* const shown = qobject_cast<QQuickWindow*>(window.get());
    waitUntil([&] { return shown->isActive() && shown->activeFocusItem(); });
    QQuickItem* const field = shown->activeFocusItem();
    hands.dropKeysInFlight();
    QMouseEvent click(QEvent::MouseButtonPress, QPointF(300, 300), QPointF(300, 300), Qt::LeftButton, Qt::NoButton, {});
    QCoreApplication::sendEvent(shown, &click);
    QKeyEvent key(QEvent::KeyPress, Qt::Key_A, Qt::NoModifier, QStringLiteral("a"));
    QCoreApplication::sendEvent(shown, &key);
    EXPECT_EQ(field->property("text"), u"a"_s) << "whoever clicks has seen what is there";

    QInputMethodEvent word(QStringLiteral("ni"), {});
    QCoreApplication::sendEvent(field, &word);
    const QDeadlineTimer pause(2500ms);  // to choose among the characters, longer than between two keys
    waitUntil([&] { return pause.hasExpired(); });
    EXPECT_TRUE(hands.areBusy());
    QInputMethodEvent chosen;
    chosen.setCommitString(QStringLiteral("你"));
    QCoreApplication::sendEvent(field, &chosen);
    waitUntil([&] { return !hands.areBusy(); });
}

TEST(UserHands, DoNothingWithTheSecondClickOfADoubleClick) {
    QQmlEngine engine;
    const auto window = create(engine, R"(ApplicationWindow {
        id: window
        property string pressed
        visible: true
        width: 400
        height: 400
        property int pushed: 0
        Button {
            y: window.pushed
            width: 100
            height: 40
            text: window.pressed ? "" : "twice"
            takesEachClick: true
            onClicked: window.pressed += "1 "
            onDoubleClicked: window.pressed += "double "
        }
        Button {
            y: 40 + window.pushed
            width: 100
            height: 40
            onClicked: {
                window.pressed += "2 "
                window.pushed = 40
            }
        }
        Button {
            y: 80 + window.pushed
            width: 100
            height: 40
            onClicked: {
                window.pressed += "3 "
                question.open()
            }
        }
        Popup {
            id: question
            width: 400
            height: 400
            padding: 0
            modal: true
            contentItem: Button {
                onClicked: window.pressed += "answer "
            }
        }
    })");
    auto* const shown = qobject_cast<QQuickWindow*>(window.get());
    waitUntil([&] { return shown->isActive(); });
    quint64 time = 10'000;
    const auto send = [&](QEvent::Type type, QPointF place) {
        const auto held = type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton;
        QMouseEvent event(type, place, shown->mapToGlobal(place), Qt::LeftButton, held, {});
        event.setTimestamp(time);
        QCoreApplication::sendEvent(shown, &event);
    };
    const auto click = [&](double y, int clicks) {
        window->setProperty("pressed", QString());
        time += 1000;
        for (int i = 0; i < clicks; ++i, time += 100) {
            send(QEvent::MouseButtonPress, {50, y});
            if (i == 1) send(QEvent::MouseButtonDblClick, {50, y});
            send(QEvent::MouseButtonRelease, {50, y});
            runPendingEvents();
        }
        return window->property("pressed").toString();
    };
    EXPECT_EQ(click(20, 2), u"1 double "_s);
    EXPECT_EQ(click(60, 3), u"2 "_s) << "the one above has come there";
    EXPECT_EQ(click(60, 1), u"1 "_s) << "it is seen by now";
    EXPECT_EQ(click(140, 2), u"3 "_s) << "a question lies in front";
    EXPECT_EQ(click(140, 2), u"answer "_s) << "another one could undo it";
}

int main(int argc, char** argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    testing::InitGoogleMock(&argc, argv);
    const QGuiApplication application(argc, argv);
    Style::use();
    return RUN_ALL_TESTS();
}

TEST(TextArea, IsToldToBeEditableWhenItIs) {
    QQmlEngine engine;
    const auto holder = create(engine, R"(Item { property TextArea text: TextArea {} })");
    auto* const text = holder->property("text").value<QObject*>();
    for (const bool isLocked : {true, false, true}) {
        text->setProperty("readOnly", isLocked);
        EXPECT_NE(QAccessible::queryAccessibleInterface(text)->state().editable, isLocked);
        for (const auto& [key, isTaken] : {std::pair(Qt::Key_C, true), {Qt::Key_Q, false}}) {
            QKeyEvent press(QEvent::ShortcutOverride, key, Qt::ControlModifier);
            QCoreApplication::sendEvent(text, &press);
            if (isLocked) EXPECT_EQ(press.isAccepted(), isTaken) << "the window has shortcuts, too";
        }
    }
}

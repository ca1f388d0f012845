#include "Style/Style.h"
#include "Support/EventLoop.h"

#include <QColor>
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

int main(int argc, char** argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    testing::InitGoogleMock(&argc, argv);
    const QGuiApplication application(argc, argv);
    Style::use();
    return RUN_ALL_TESTS();
}

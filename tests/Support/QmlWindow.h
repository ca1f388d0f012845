#pragma once

#include "Core/Async/Background.h"
#include "Style/Style.h"
#include "Support/EventLoop.h"

#include <QGuiApplication>
#include <QKeyEvent>
#include <QQmlComponent>
#include <QQmlEngine>
#include <QQuickItem>
#include <QQuickWindow>

#include <gmock/gmock.h>
#include <memory>

/// The main function of tests with windows. They need no display.
inline int runWindowTests(int argc, char** argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    testing::InitGoogleMock(&argc, argv);
    const QGuiApplication application(argc, argv);
    Style::use();
    return endBackgroundWork(RUN_ALL_TESTS());
}

/// The same for tests on a real display, where a screen reader listens. `arrive` tells the system of it.
template <typename Arrival>
int runSpokenWindowTests(int argc, char** argv, Arrival arrive) {
    testing::InitGoogleMock(&argc, argv);
    QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    arrive();
    const QGuiApplication application(argc, argv);
    Style::use();
    return endBackgroundWork(RUN_ALL_TESTS());
}

/// A window with a piece of QML in it, and somebody at the keyboard.
class QmlWindow {
  public:
    /// `qml` is one element; what `properties` holds is known in it by name.
    explicit QmlWindow(const QByteArray& qml, const QVariantMap& properties = {}) {
        QByteArray declarations;
        for (auto property = properties.begin(); property != properties.end(); ++property) {
            declarations += "required property var " + property.key().toUtf8() + "\n";
        }
        QQmlComponent component(&engine_);
        component.setData(
            "import QtQuick\nimport QtQuick.Controls\nimport Brivanta.Style\nimport Brivanta.UI\n"
            "ApplicationWindow {\nid: window\nvisible: true\nwidth: 800\nheight: 600\n" +
                declarations + qml + "\n}",
            {});
        if (!component.isReady()) throw std::runtime_error(component.errorString().toStdString());
        window_.reset(qobject_cast<QQuickWindow*>(component.createWithInitialProperties(properties)));
        waitUntil([this] { return window_->isActive(); });
    }

    /// The text of the button or field that has the keyboard.
    QString focused() const {
        const QQuickItem* item = window_->activeFocusItem();
        return item ? item->property("text").toString() : QString();
    }

    void press(Qt::Key key, Qt::KeyboardModifiers modifiers = {}, quint32 scanCode = 0, const QString& text = {}) {
        for (const auto type : {QEvent::ShortcutOverride, QEvent::KeyPress, QEvent::KeyRelease}) {
            QKeyEvent event(type, key, modifiers, scanCode, 0, 0, text);
            QCoreApplication::sendEvent(window_.get(), &event);
        }
        runPendingEvents();
    }
    void type(const QString& text) {
        for (const QChar character : text) press(Qt::Key_unknown, {}, 0, character);
    }
    void click(QPointF place, Qt::MouseButton button = Qt::LeftButton) {
        for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
            const auto held = type == QEvent::MouseButtonPress ? button : Qt::NoButton;
            QMouseEvent event(type, place, place, window_->mapToGlobal(place), button, held, Qt::NoModifier);
            QCoreApplication::sendEvent(window_.get(), &event);
        }
        runPendingEvents();
    }
    /// By so many notches, upwards
    void turnWheel(int notches) {
        const QPointF place(window_->width() / 2.0, window_->height() / 2.0);
        QWheelEvent event(place, window_->mapToGlobal(place), {}, {0, 120 * notches}, Qt::NoButton, Qt::NoModifier,
                          Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(window_.get(), &event);
        runPendingEvents();
    }

    /// The item with this objectName.
    QQuickItem* find(const QString& name) const { return find(window_->contentItem(), "objectName", name); }
    /// The button or field with this text; nothing when it is not there.
    QQuickItem* findText(const QString& text) const { return find(window_->contentItem(), "text", text); }

  private:
    static QQuickItem* find(QQuickItem* item, const char* property, const QString& value) {
        if (item->property(property) == value) return item;
        for (QQuickItem* const child : item->childItems()) {
            if (QQuickItem* const found = find(child, property, value)) return found;
        }
        return nullptr;
    }

    QQmlEngine engine_;
    std::unique_ptr<QQuickWindow> window_;
};

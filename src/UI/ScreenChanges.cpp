#include "UI/ScreenChanges.h"

#include <QGuiApplication>
#include <QScreen>

ScreenChanges::ScreenChanges() {
    report_.setSingleShot(true);
    connect(&report_, &QTimer::timeout, this, &ScreenChanges::changed);
    const auto report = [this] { report_.start(0); };
    const auto follow = [this, report](const QScreen* screen) {
        connect(screen, &QScreen::availableGeometryChanged, this, report);
        connect(screen, &QScreen::geometryChanged, this, report);
    };
    for (const QScreen* screen : QGuiApplication::screens()) follow(screen);
    connect(qGuiApp, &QGuiApplication::screenAdded, this, follow);
    connect(qGuiApp, &QGuiApplication::screenAdded, this, report);
    connect(qGuiApp, &QGuiApplication::screenRemoved, this, report);
    connect(qGuiApp, &QGuiApplication::primaryScreenChanged, this, report);
}

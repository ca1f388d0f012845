#include "UI/Welcome/WelcomeTourWindow.h"

#include "Platform/Compositor.h"
#include "Platform/FreeArea.h"
#include "Platform/PointerButtons.h"
#include "UI/Welcome/WelcomeTourWindowPolicy.h"

#include <QCursor>
#include <QGuiApplication>
#include <QScreen>

namespace Policy = WelcomeTourWindowPolicy;

WelcomeTourWindow::WelcomeTourWindow() : blends_(hasCompositor()) {
    setFlags(Qt::Window | Qt::FramelessWindowHint);
    if (blends_) setColor(Qt::transparent);
    settling_.setInterval(100);
    connect(&settling_, &QTimer::timeout, this, [this] {
        const bool isHeld = isPointerButtonPressed();
        if (isHeld && --checksLeft_ > 0) return;
        settling_.stop();
        if (!isHeld) constrainToVisibleScreen();
    });
    connect(&screens_, &ScreenChanges::changed, this, &WelcomeTourWindow::constrainToVisibleScreen);
}

void WelcomeTourWindow::showEvent(QShowEvent* event) {
    center();
    QQuickWindow::showEvent(event);
}

void WelcomeTourWindow::moveEvent(QMoveEvent* event) {
    QQuickWindow::moveEvent(event);
    checksLeft_ = 300;
    settling_.start();
}

void WelcomeTourWindow::center() {
    const QScreen* pointed = QGuiApplication::screenAt(QCursor::pos());
    place(Policy::centeredFrame(freeArea(pointed ? *pointed : *screen()), fullSize_, Policy::margin));
}

void WelcomeTourWindow::constrainToVisibleScreen() {
    std::vector<QRectF> areas;
    for (const QScreen* screen : QGuiApplication::screens()) areas.emplace_back(freeArea(*screen));
    place(Policy::constrainedFrame(geometry(), std::move(areas), Policy::margin));
}

/// In whole pixels, so that a window at rest is not moved again.
void WelcomeTourWindow::place(const QRectF& frame) {
    const QRect rounded(frame.topLeft().toPoint(), frame.size().toSize());
    if (rounded == geometry()) return;
    setMinimumSize(rounded.size());
    setMaximumSize(rounded.size());
    setGeometry(rounded);
}

void WelcomeTourWindow::beginDrag() {
    grip_.reset();
    if (!startSystemMove()) grip_ = QCursor::pos() - position();
}

void WelcomeTourWindow::continueDrag() {
    if (grip_) setPosition(QCursor::pos() - *grip_);
}

void WelcomeTourWindow::moveBy(int x, int y) {
    setPosition(position() + QPoint(x, y));
    constrainToVisibleScreen();
}

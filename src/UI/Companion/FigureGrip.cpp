#include "UI/Companion/FigureGrip.h"

#include "Platform/PointerButtons.h"

#include <cmath>

using namespace std::chrono_literals;

FigureGrip::FigureGrip(QQuickItem* parent) : QQuickItem(parent) {
    setAcceptedMouseButtons(Qt::LeftButton);
    watch_.setInterval(250ms);
    connect(&watch_, &QTimer::timeout, this, &FigureGrip::noticeLostRelease);
}

void FigureGrip::mousePressEvent(QMouseEvent* event) {
    press_ = Press{event->globalPosition()};
    wasUp_ = false;
    watch_.start();
    Q_EMIT pressed(event->position());
}

/// Comes after the second press.
void FigureGrip::mouseDoubleClickEvent(QMouseEvent* /*event*/) {
    if (press_) press_->isRepeated = true;
}

void FigureGrip::mouseMoveEvent(QMouseEvent* event) {
    constexpr double leastDistance = 8;
    if (!press_) return;
    const QPointF way = event->globalPosition() - press_->start;
    press_->hasMoved = press_->hasMoved || std::hypot(way.x(), way.y()) >= leastDistance;
    if (press_->hasMoved) Q_EMIT dragged(way, event->globalPosition());
}

void FigureGrip::mouseReleaseEvent(QMouseEvent* event) { release(event->position()); }

/// Without a place it has only lost the pointer, and that is no click.
void FigureGrip::release(std::optional<QPointF> place) {
    const auto press = std::exchange(press_, std::nullopt);
    if (!press) return;
    watch_.stop();
    if (place && !press->hasMoved && !press->isRepeated) Q_EMIT clicked(*place);
    Q_EMIT released(press->hasMoved);
}

/// A locked screen or another program's grab keeps it from us. Seen twice, it isn't just on its way.
void FigureGrip::noticeLostRelease() {
    const bool isUp = !isPointerButtonPressed();
    if (std::exchange(wasUp_, isUp) && isUp) release({});
}

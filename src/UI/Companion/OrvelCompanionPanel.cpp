#include "UI/Companion/OrvelCompanionPanel.h"

#include "Platform/Displays.h"
#include "Platform/FreeArea.h"
#include "Platform/PointerButtons.h"

#include <QGuiApplication>
#include <QScreen>

#include <algorithm>
#include <cmath>

using namespace std::chrono_literals;

namespace {

/// Around the figure: for shadows, and over its head for what it says.
constexpr int rim = 16, headroom = 130;

/// Stays the same when the monitor is plugged in elsewhere, if it has a number of its own.
QString screenID(const QScreen& screen) {
    QString monitor = screen.manufacturer() + screen.model() + screen.serialNumber();
    if (monitor.isEmpty()) return QStringLiteral("transient-") + screen.name();
    if (screen.serialNumber().isEmpty()) monitor += screen.name();
    return QUuid::createUuidV5(QUuid(), monitor).toString(QUuid::WithoutBraces).toUpper();
}

}  // namespace

FigurePlacement::Screens OrvelCompanionPanel::desktopScreens() {
    FigurePlacement::Screens screens;
    for (const QScreen* screen : QGuiApplication::screens()) {
        screens.push_back({screenID(*screen), screen->geometry(), freeArea(*screen), screen->name()});
    }
    return screens;
}

OrvelCompanionPanel::OrvelCompanionPanel() : grip_(contentItem()) {
    connect(&grip_, &FigureGrip::pressed, this, &OrvelCompanionPanel::takePress);
    connect(&grip_, &FigureGrip::dragged, this, [this](QPointF way, QPointF pointer) {
        placement_->carry(way, pointer);
        settle(placement_->frame().size() != frame_.size());
        Q_EMIT carried(pointer);
    });
    connect(&grip_, &FigureGrip::released, this, &OrvelCompanionPanel::takeRelease);
    connect(&grip_, &FigureGrip::clicked, this, &OrvelCompanionPanel::takeClick);

    connect(&screens_, &ScreenChanges::changed, this, &OrvelCompanionPanel::followScreens);
    connect(&appearance_, &DesktopAppearance::reducesMotionChanged, this, [this] {
        if (animation_.isActive()) settle(true);
    });
    animation_.setTimerType(Qt::PreciseTimer);
    animation_.setInterval(16ms);
    connect(&animation_, &QTimer::timeout, this, &OrvelCompanionPanel::animate);
    pointerLooks_.setInterval(33ms);
    connect(&pointerLooks_, &QTimer::timeout, this, &OrvelCompanionPanel::followPointer);
}

void OrvelCompanionPanel::resizeEvent(QResizeEvent* event) {
    Panel::resizeEvent(event);
    grip_.setSize(size());
}

void OrvelCompanionPanel::stand(bool isRecording) {
    const bool wasRecording = placement_->isRecording();
    placement_->setRecording(isRecording, QCursor::pos());
    if (!isVisible()) {
        placement_->setScreens(desktopScreens());
        placement_->restore();
        if (isSpeaking_) placement_->open();
        settle(false);
        show();
    } else if (isRecording != wasRecording) {
        QRectF start({}, placement_->frame().size());
        start.moveCenter(frame_.center());
        place(start);
        settle(true);
    }
}

void OrvelCompanionPanel::setSpeaking(bool isSpeaking) {
    if (std::exchange(isSpeaking_, isSpeaking) == isSpeaking || !isSpeaking || !isVisible()) return;
    open();
}

void OrvelCompanionPanel::putAway() {
    animation_.stop();
    pointerLooks_.stop();
    spring_.rest();
    hide();
}

void OrvelCompanionPanel::setDrawing(const QRegion& drawn, const QRect& body) {
    body_ = body;
    setOutline(drawn);
}

bool OrvelCompanionPanel::isCollapsed() const {
    return placement_->presentation() == FigurePlacement::Presentation::collapsed;
}

QRectF OrvelCompanionPanel::stage() const { return {QPointF(rim, headroom), figureSize_}; }

QRectF OrvelCompanionPanel::form() const {
    const QRectF whole = stage();
    QRectF form({}, QSizeF(frame_.size().toSize()));
    form.moveLeft(isAtLeft() ? whole.left() : whole.right() - form.width());
    form.moveTop(std::round(whole.center().y() - form.height() / 2));
    return form;
}

QRectF OrvelCompanionPanel::room() const {
    return placement_ ? placement_->area().translated(-QPointF(position())) : QRectF();
}

void OrvelCompanionPanel::takePress() {
    animation_.stop();
    spring_.rest();
    placement_->lift(frame_, body_.translated(position()));
    Q_EMIT isHeldChanged();
}

void OrvelCompanionPanel::takeRelease(bool wasDragged) {
    placement_->putDown();
    settle(true);  // it may have been dropped beyond the edge, or the press has stopped it on its way
    Q_EMIT putDown(wasDragged);
    Q_EMIT isHeldChanged();
}

void OrvelCompanionPanel::takeClick(QPointF place) {
    if (isRecording() || placement_->showsFigure()) {
        Q_EMIT clicked(place);
    } else {
        open();
    }
}

void OrvelCompanionPanel::open() {
    placement_->open();
    settle(true);
}

void OrvelCompanionPanel::followScreens() {
    // The toolkit keeps one in mind when all are gone.
    if (!placement_ || !isVisible() || Displays().all().empty()) return;
    placement_->setScreens(desktopScreens());
    if (!isHeld()) settle(false);
}

void OrvelCompanionPanel::followPointer() {
    using Hand = FigurePlacement::Hand;
    const QPointF pointer = QCursor::pos();
    Hand hand = isHeld() || isSpeaking_ ? Hand::here : Hand::free;
    if (hand == Hand::free && isPointerButtonPressed()) hand = Hand::elsewhere;
    const bool isNear = hand != Hand::elsewhere && frame_.contains(pointer);
    if (std::exchange(isNear_, isNear) != isNear) Q_EMIT isNearChanged();
    // From far away it takes its time to come, and each look costs some.
    constexpr double pixelsPerMillisecond = 4;
    const QPointF way = pointer - frame_.center();
    const auto soonest = static_cast<int>(std::hypot(way.x(), way.y()) / pixelsPerMillisecond);
    pointerLooks_.setInterval(std::clamp(soonest, 33, 250));
    const double now = std::chrono::duration<double>(clock_.monotonic()).count();
    if (placement_->follow(pointer, hand, now)) settle(true);
}

/// Goes where the placement wants it.
void OrvelCompanionPanel::settle(bool isAnimated) {
    if (!placement_->isDocked()) {
        pointerLooks_.stop();
    } else if (!pointerLooks_.isActive()) {
        pointerLooks_.start();
    }
    spring_.target = placement_->frame();
    if (!isAnimated || appearance_.reducesMotion()) {
        arrive();
    } else if (!animation_.isActive()) {
        lastStep_ = clock_.monotonic();
        animation_.start();
    }
    Q_EMIT settled();
}

void OrvelCompanionPanel::animate() {
    constexpr double longestStep = 0.05;
    const auto now = clock_.monotonic();
    const std::chrono::duration<double> passed = now - std::exchange(lastStep_, now);
    place(spring_.advanced(frame_, std::min(passed.count(), longestStep)));
    if (frame_ == spring_.target) arrive();
}

void OrvelCompanionPanel::arrive() {
    animation_.stop();
    spring_.rest();
    figureSize_ = placement_->figureSize();
    // The window also has another size when everything on the desktop has been made larger or smaller.
    const QSize whole = (figureSize_ + QSizeF(2 * rim, headroom + rim)).toSize();
    if (size() != whole) resize(whole);
    place(spring_.target);
}

void OrvelCompanionPanel::place(const QRectF& frame) {
    // The side at the edge stays where it is while the other one moves, also on the way from there.
    const bool isAtLeft = placement_->isDocked() || placement_->isRecording()
                              ? placement_->side() == FigurePlacement::Side::left
                              : isAtLeft_;
    const bool isSameForm = frame.size() == frame_.size() && isAtLeft == isAtLeft_;
    isAtLeft_ = isAtLeft;
    frame_ = frame;
    const double left = isAtLeft ? frame.left() : frame.right() - figureSize_.width();
    const double top = frame.center().y() - figureSize_.height() / 2;
    setPosition(static_cast<int>(std::round(left)) - rim, static_cast<int>(std::round(top)) - headroom);
    if (!isSameForm) Q_EMIT formChanged();
    Q_EMIT moved();
}

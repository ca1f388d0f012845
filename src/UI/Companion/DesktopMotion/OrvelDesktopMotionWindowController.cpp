#include "UI/Companion/DesktopMotion/OrvelDesktopMotionWindowController.h"

#include "Platform/Displays.h"
#include "Platform/FreeArea.h"
#include "UI/Companion/DesktopMotion/OrvelIdleBadgeView.h"
#include "UI/Companion/MotionPlayback/OrvelFrameCanvasView.h"
#include "UI/Panel.h"

#include <QGuiApplication>
#include <QQmlComponent>
#include <QRandomGenerator>
#include <QScreen>

#include <algorithm>
#include <cmath>

using namespace std::chrono_literals;
using Target = OrvelFrameCanvasView::Target;

namespace {

/// Stays the same when the monitor is plugged in elsewhere. Virtual ones have nothing of their own but a name.
QString screenID(const QScreen& screen) {
    const QString monitor = screen.manufacturer() + screen.model() + screen.serialNumber();
    if (monitor.isEmpty()) return QStringLiteral("transient-") + screen.name();
    return QUuid::createUuidV5(QUuid(), monitor).toString(QUuid::WithoutBraces).toUpper();
}

IdlePlacement::Screens desktopScreens() {
    IdlePlacement::Screens screens;
    for (const QScreen* screen : QGuiApplication::screens()) {
        screens.push_back({screenID(*screen), screen->geometry(), freeArea(*screen)});
    }
    return screens;
}

std::unique_ptr<Panel> createPanel(QQmlEngine& engine) {
    QQmlComponent component(&engine);
    component.setData("import Brivanta.UI\nOrvelIdleMotionPanel {}", {});
    std::unique_ptr<QObject> object(component.create());
    auto* const panel = qobject_cast<Panel*>(object.get());
    if (!panel) throw Error(component.errorString());
    object.release();
    return std::unique_ptr<Panel>(panel);
}

}  // namespace

OrvelDesktopMotionWindowController::Artwork OrvelDesktopMotionWindowController::Artwork::read(const QString& root) {
    const auto pack = OrvelCharacterFramePack::read(root);
    Artwork artwork{root, pack.loadSequences(root), QImage(OrvelCharacterFramePack::containedURL(pack.badge, root))};
    if (artwork.badge.isNull()) {
        throw OrvelCharacterFramePack::PackError(OrvelCharacterFramePack::Fault::invalidManifest);
    }
    return artwork;
}

OrvelDesktopMotionWindowController::OrvelDesktopMotionWindowController(QQmlEngine& engine, Settings& settings,
                                                                       Artwork artwork)
    : artwork_(std::move(artwork)),
      placement_(settings, desktopScreens()),
      panel_(createPanel(engine)),
      canvas_(panel_->property("canvas").value<OrvelFrameCanvasView*>()),
      badge_(panel_->property("badge").value<OrvelIdleBadgeView*>()) {
    badge_->setImage(artwork_.badge);

    connect(canvas_, &OrvelFrameCanvasView::frameCommitted, this, &OrvelDesktopMotionWindowController::updateOutline);
    connect(canvas_, &OrvelFrameCanvasView::completed, this, &OrvelDesktopMotionWindowController::actionCompleted);
    connect(canvas_, &OrvelFrameCanvasView::interactionChanged, this,
            &OrvelDesktopMotionWindowController::scheduleIdle);
    connect(canvas_, &OrvelFrameCanvasView::objectAction, this, [this](Target object) {
        if (object == Target::Badge) Q_EMIT badgePressed();
        if (object == Target::Notebook) Q_EMIT notebookPressed();
    });
    connect(canvas_, &OrvelFrameCanvasView::resourceFailed, this, [this](const QString& reason) {
        action_.clear();
        idling_.endAll();
        Q_EMIT resourceFailed(reason);
    });

    connect(canvas_, &OrvelFrameCanvasView::dragStarted, this, &OrvelDesktopMotionWindowController::beginDrag);
    connect(canvas_, &OrvelFrameCanvasView::dragMoved, this, [this](QPointF origin, QPointF pointer) {
        placement_.drag(origin, draggedBody_.translated(origin), pointer);
        settle(false);
    });
    connect(canvas_, &OrvelFrameCanvasView::dragEnded, this, [this] {
        placement_.endDrag();
        settle(true);  // it may have been dropped beyond the edge
    });
    // The press has stopped it on its way.
    connect(canvas_, &OrvelFrameCanvasView::dragCancelled, this, [this] { settle(true); });

    connect(badge_, &OrvelIdleBadgeView::interactionChanged, this, [this] { endAnimation(); });
    connect(badge_, &OrvelIdleBadgeView::dragMoved, this, [this](QPointF origin) {
        panel_->setPosition(origin.toPoint());
        frame_.moveTopLeft(origin + badge_->position());
    });
    connect(badge_, &OrvelIdleBadgeView::dragEnded, this, [this] {
        placement_.dropBadge(frame_);
        settle(true);
    });
    connect(badge_, &OrvelIdleBadgeView::pressed, this, [this] {
        placement_.open();
        settle(true);
    });

    connect(&appearance_, &DesktopAppearance::reducesMotionChanged, this,
            &OrvelDesktopMotionWindowController::followReducedMotion);
    animation_.setTimerType(Qt::PreciseTimer);
    animation_.setInterval(16ms);
    connect(&animation_, &QTimer::timeout, this, &OrvelDesktopMotionWindowController::animate);
    pointerLooks_.setInterval(33ms);
    connect(&pointerLooks_, &QTimer::timeout, this, &OrvelDesktopMotionWindowController::followPointer);
    const auto followScreen = [this](const QScreen* screen) {
        connect(screen, &QScreen::availableGeometryChanged, this, &OrvelDesktopMotionWindowController::followScreens,
                Qt::QueuedConnection);
    };
    for (const QScreen* screen : QGuiApplication::screens()) followScreen(screen);
    connect(qGuiApp, &QGuiApplication::screenAdded, this, followScreen);
    for (const auto change : {&QGuiApplication::screenAdded, &QGuiApplication::screenRemoved}) {
        connect(qGuiApp, change, this, &OrvelDesktopMotionWindowController::followScreens, Qt::QueuedConnection);
    }
}

OrvelDesktopMotionWindowController::~OrvelDesktopMotionWindowController() { panel_->disconnect(this); }

void OrvelDesktopMotionWindowController::show() {
    if (panel_->isVisible()) return;
    rest();
    place(placement_.frame());
    panel_->show();
    settle(false);
}

void OrvelDesktopMotionWindowController::hide() {
    if (!panel_->isVisible()) return;
    idling_.endAll();
    pointerLooks_.stop();
    endAnimation();
    badge_->setVisible(false);  // ends a press, whose release would never come
    action_.clear();
    canvas_->stop();
    panel_->hide();
}

void OrvelDesktopMotionWindowController::followScreens() {
    // The toolkit keeps one in mind when all are gone.
    if (Displays().all().empty()) return;
    placement_.setScreens(desktopScreens());
    if (panel_->isVisible()) settle(false);
}

void OrvelDesktopMotionWindowController::followPointer() {
    const QPointF pointer = QCursor::pos();
    badge_->setHighlighted(frame_.contains(pointer));
    // From far away it takes its time to come, and each look costs some.
    constexpr double pixelsPerMillisecond = 4;
    const QPointF way = pointer - frame_.center();
    const auto soonest = static_cast<int>(std::hypot(way.x(), way.y()) / pixelsPerMillisecond);
    pointerLooks_.setInterval(std::clamp(soonest, 33, 250));
    const double now = std::chrono::duration<double>(clock_.monotonic()).count();
    if (placement_.follow(pointer, canvas_->isInteracting() || badge_->isInteracting(), now)) settle(true);
}

void OrvelDesktopMotionWindowController::followReducedMotion() {
    canvas_->setReducesMotion(appearance_.reducesMotion());
    if (!panel_->isVisible()) return;
    if (appearance_.reducesMotion()) rest();
    settle(false);
}

void OrvelDesktopMotionWindowController::beginDrag() {
    endAnimation();
    const QRectF picture = canvas_->artworkRect();
    const QRectF seen = canvas_->player().shown()->decoded->opaqueBounds();
    draggedBody_ = {picture.left() + seen.left() * picture.width(), picture.top() + seen.top() * picture.height(),
                    seen.width() * picture.width(), seen.height() * picture.height()};
}

void OrvelDesktopMotionWindowController::place(const QRectF& frame) {
    frame_ = frame;
    // Its edges are rounded, not its size, so that it doesn't leave the screen's edge while it grows.
    const auto pixels = [](const QRectF& rect) {
        return QRect(rect.topLeft().toPoint(), rect.bottomRight().toPoint() - QPoint(1, 1));
    };
    // What changes its size does so in a window that stands still: the window and what is drawn in it never change at
    // the same moment, and one would see that.
    const QRectF room = placement_.room();
    const QRect window = pixels(frame.size() == room.size() ? frame : room);
    const QRect inside = pixels(frame).translated(-window.topLeft());
    // On its way from the one to the other form it is the character as long as there is room.
    const bool showsCharacter = inside.height() > 112;
    panel_->setGeometry(window);
    const QRect last(canvas_->position().toPoint(), canvas_->size().toSize());
    if (showsCharacter && canvas_->isVisible() && last == inside) return;

    badge_->setForm(placement_.presentation() == IdlePlacement::Presentation::collapsed, placement_.side());
    QQuickItem* const shown = showsCharacter ? static_cast<QQuickItem*>(canvas_) : badge_;
    shown->setPosition(inside.topLeft());
    shown->setSize(inside.size());
    badge_->setVisible(!showsCharacter);
    canvas_->setVisible(showsCharacter);
    updateOutline();
}

void OrvelDesktopMotionWindowController::updateOutline() {
    const bool isBadge = badge_->isVisible();
    const QPointF place = isBadge ? badge_->position() : canvas_->position();
    panel_->setOutline((isBadge ? badge_->outline() : canvas_->outline()).translated(place.toPoint()));
}

void OrvelDesktopMotionWindowController::settle(bool isAnimated) {
    const bool isDocked = placement_.presentation() != IdlePlacement::Presentation::free;
    if (!isDocked) {
        pointerLooks_.stop();
    } else if (!pointerLooks_.isActive()) {
        pointerLooks_.start();
    }
    if (!placement_.showsCharacter() && !canvas_->isInteracting()) rest();
    spring_.target = placement_.frame();
    if (isAnimated && !appearance_.reducesMotion()) {
        if (!animation_.isActive()) lastStep_ = clock_.monotonic();
        animation_.start();
    } else {
        arrive();
    }
    scheduleIdle();
}

void OrvelDesktopMotionWindowController::arrive() {
    endAnimation();
    place(spring_.target);
    if (placement_.showsCharacter() || canvas_->isInteracting()) return;
    canvas_->stop();  // gives the memory of the clips back
    rest();
}

void OrvelDesktopMotionWindowController::animate() {
    constexpr double longestStep = 0.05;
    const auto now = clock_.monotonic();
    const std::chrono::duration<double> passed = now - std::exchange(lastStep_, now);
    place(spring_.advanced(frame_, std::min(passed.count(), longestStep)));
    if (frame_ == spring_.target) arrive();
}

void OrvelDesktopMotionWindowController::endAnimation() {
    animation_.stop();
    spring_.rest();
}

int OrvelDesktopMotionWindowController::decodeDimension() const {
    return static_cast<int>(std::ceil(placement_.room().height() * panel_->devicePixelRatio()));
}

void OrvelDesktopMotionWindowController::rest() {
    if (canvas_->player().sequence() && action_.isEmpty()) return;
    action_.clear();
    canvas_->load(artwork_.sequences.neutral, artwork_.root, decodeDimension());
}

void OrvelDesktopMotionWindowController::scheduleIdle() {
    idling_.endAll();
    const bool mayAct = panel_->isVisible() && placement_.showsCharacter() && !canvas_->isInteracting() &&
                        !appearance_.reducesMotion() && !artwork_.sequences.clips.empty();
    if (mayAct && action_.isEmpty()) idling_.start(actSometime());
}

Async<> OrvelDesktopMotionWindowController::actSometime() {
    auto& random = *QRandomGenerator::global();
    co_await clock_.sleep(8s + std::chrono::milliseconds(random.bounded(7001)));
    // One only wakes after having slept.
    std::vector<const OrvelFrameSequence*> clips;
    for (const auto& clip : artwork_.sequences.clips) {
        if (!clip.id.endsWith(u"wake")) clips.push_back(&clip);
    }
    if (!clips.empty()) play(*clips[random.bounded(static_cast<quint32>(clips.size()))]);
}

void OrvelDesktopMotionWindowController::play(const OrvelFrameSequence& clip) {
    action_ = clip.id;
    canvas_->load(clip, artwork_.root, decodeDimension());
    canvas_->togglePlayback();
}

void OrvelDesktopMotionWindowController::actionCompleted() {
    const bool hasFallenAsleep = action_.endsWith(u"sleepy");
    action_.clear();
    const auto& clips = artwork_.sequences.clips;
    const auto wake = std::ranges::find_if(clips, [](const auto& clip) { return clip.id.endsWith(u"wake"); });
    if (hasFallenAsleep && wake != clips.end()) {
        play(*wake);
    } else {
        scheduleIdle();
    }
}

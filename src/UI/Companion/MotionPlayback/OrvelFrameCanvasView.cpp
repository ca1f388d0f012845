#include "UI/Companion/MotionPlayback/OrvelFrameCanvasView.h"

#include "UI/Companion/MotionPlayback/ObjectGlow.h"
#include "UI/Companion/MotionPlayback/ObjectOutline.h"
#include "UI/Companion/MotionPlayback/PictureNode.h"
#include "UI/Companion/MotionPlayback/Silhouette.h"

#include <QQuickWindow>

#include <algorithm>
#include <cmath>

using PauseReason = OrvelPlaybackClock::PauseReason;
using Target = OrvelFrameCanvasView::Target;

namespace {

bool isObject(Target target) { return target == Target::Notebook || target == Target::Badge; }

const OrvelFrameSequence::Points& polygonOf(const OrvelFrameSequence::Geometry& geometry, Target object) {
    return object == Target::Badge ? geometry.badge : geometry.notebook;
}

/// The lines that were drawn for it, else the object's outline.
QPainterPath glowOf(const OrvelFrameSequence::Geometry& geometry, Target object, const QRectF& rect) {
    const auto& lines = object == Target::Badge ? geometry.badgeGlow : geometry.notebookGlow;
    if (!lines) return ObjectOutline::path(polygonOf(geometry, object), rect, true);
    QPainterPath glow;
    for (const auto& line : *lines) glow.addPath(ObjectOutline::path(line, rect, false));
    return glow;
}

}  // namespace

OrvelFrameCanvasView::OrvelFrameCanvasView(QQuickItem* parent)
    : QQuickItem(parent), glow_(std::make_unique<ObjectGlow>(this)) {
    setFlag(ItemHasContents);
    setAcceptHoverEvents(true);
    connect(&player_, &OrvelFramePlayer::shownChanged, this, &OrvelFrameCanvasView::commitFrame);
    connect(&player_, &OrvelFramePlayer::completed, this, &OrvelFrameCanvasView::completed);
    connect(&player_, &OrvelFramePlayer::resourceFailed, this, &OrvelFrameCanvasView::resourceFailed);
    followWindow(window());
}

OrvelFrameCanvasView::~OrvelFrameCanvasView() = default;

void OrvelFrameCanvasView::load(const OrvelFrameSequence& sequence, const QString& root,
                                std::optional<int> maximumDimension) {
    constexpr int least = 768, most = 1536;
    const qreal scale = window() ? window()->effectiveDevicePixelRatio() : 2;
    const int needed = std::max(least, static_cast<int>(std::ceil(height() * scale)));
    player_.load(sequence, root, std::min(maximumDimension.value_or(needed), most));
}

void OrvelFrameCanvasView::stop() {
    pointer_.reset();
    focused_ = Target::None;
    player_.stop();
    drawAnew();  // gives the pictures back
    player_.resume(PauseReason::focus);
}

void OrvelFrameCanvasView::followVisibility() {
    player_.setPaused(PauseReason::hidden, !watchedWindow_ || !watchedWindow_->isVisible() || !isVisible());
}

void OrvelFrameCanvasView::followWindow(QQuickWindow* window) {
    if (watchedWindow_) watchedWindow_->disconnect(this);
    watchedWindow_ = window;
    if (window) connect(window, &QWindow::visibleChanged, this, &OrvelFrameCanvasView::followVisibility);
    followVisibility();
}

void OrvelFrameCanvasView::itemChange(ItemChange change, const ItemChangeData& data) {
    if (change == ItemSceneChange) followWindow(data.window);
    if (change == ItemVisibleHasChanged) followVisibility();
    QQuickItem::itemChange(change, data);
}

void OrvelFrameCanvasView::geometryChange(const QRectF& geometry, const QRectF& oldGeometry) {
    QQuickItem::geometryChange(geometry, oldGeometry);
    glow_->setSize(geometry.size());
    if (player_.shown() && geometry.size() != oldGeometry.size()) drawAnew();
}

void OrvelFrameCanvasView::commitFrame() {
    const auto* const shown = player_.shown();
    const QRect rect = artworkRect();
    const Drawn* next = shown ? recent_.object(shown->decoded->key()) : nullptr;
    // What moves slowly stays for several frames.
    if (next && next == drawn_ && next->objects == shown->frame.geometry) return;
    if (shown && !rect.isEmpty() && (!next || next->objects != shown->frame.geometry)) {
        const qreal scale = window() ? window()->effectiveDevicePixelRatio() : 1;
        auto drawn = std::make_unique<Drawn>();
        drawn->picture =
            shown->decoded->image().scaled(rect.size() * scale, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
        if (!blends_) Silhouette::makeSolid(drawn->picture);
        drawn->outline = Silhouette::outline(drawn->picture, rect.size()).translated(rect.topLeft());
        drawn->objects = shown->frame.geometry;
        next = drawn.get();
        recent_.insert(shown->decoded->key(), drawn.release());
    }
    drawn_ = next;
    update();
    followPointer();
    Q_EMIT frameCommitted();
}

/// In another size, or with other pixels.
void OrvelFrameCanvasView::drawAnew() {
    drawn_ = nullptr;
    recent_.clear();
    commitFrame();
}

QRect OrvelFrameCanvasView::artworkRect() const {
    if (!player_.shown()) return {};
    QRect rect({}, player_.shown()->decoded->image().size().scaled(size().toSize(), Qt::KeepAspectRatio));
    rect.moveCenter(boundingRect().toRect().center());
    return rect;
}

QRegion OrvelFrameCanvasView::outline() const { return drawn_ ? drawn_->outline : QRegion(); }

QSGNode* OrvelFrameCanvasView::updatePaintNode(QSGNode* old, UpdatePaintNodeData* /*data*/) {
    return PictureNode::updated(old, *this, drawn_ ? drawn_->picture : QImage(), artworkRect());
}

void OrvelFrameCanvasView::setBlends(bool blends) {
    if (std::exchange(blends_, blends) != blends) drawAnew();
}

void OrvelFrameCanvasView::setPlaysForever(bool playsForever) {
    playsForever_ = playsForever;
    player_.loops = playsForever;
    followPointer();
}

Target OrvelFrameCanvasView::target(QPointF point) const {
    if (!player_.shown()) return Target::None;
    const auto& [index, frame, decoded] = *player_.shown();
    const QRectF rect = artworkRect();
    if (!decoded->contains((point.x() - rect.x()) / rect.width(), (point.y() - rect.y()) / rect.height())) {
        return Target::None;
    }
    for (const Target object : {Target::Badge, Target::Notebook}) {
        if (!frame.geometry.reviewed) break;
        if (ObjectOutline::contains(point, polygonOf(frame.geometry, object), rect)) return object;
    }
    return Target::Body;
}

QRectF OrvelFrameCanvasView::frameOf(Target object) const {
    if (!player_.shown() || !player_.shown()->frame.geometry.reviewed) return {};
    return ObjectOutline::frame(polygonOf(player_.shown()->frame.geometry, object), artworkRect());
}

void OrvelFrameCanvasView::followPointer() {
    hovered_ = pointer_ ? target(*pointer_) : Target::None;
    player_.setPaused(PauseReason::hover, isObject(hovered_) && !playsForever_);
    updateInteraction();
}

void OrvelFrameCanvasView::updateInteraction() {
    const Target highlighted = isObject(focused_) ? focused_ : hovered_;
    const bool isIrvessa = player_.sequence() && player_.sequence()->persona == u"irvessa";
    const QColor light = isIrvessa ? QColor::fromRgbF(0.91F, 0.76F, 0.80F, 0.65F)  //
                                   : QColor::fromRgbF(0.74F, 0.83F, 0.87F, 0.65F);
    glow_->show(player_.shown() && isObject(highlighted)
                    ? glowOf(player_.shown()->frame.geometry, highlighted, artworkRect())
                    : QPainterPath(),
                light);

    Q_EMIT hoveredTargetChanged();
    const bool isInteracting = isHeld() || isObject(focused_) || isObject(hovered_);
    if (std::exchange(isInteracting_, isInteracting) != isInteracting) Q_EMIT interactionChanged(isInteracting);
}

void OrvelFrameCanvasView::hoverMoveEvent(QHoverEvent* event) {
    pointer_ = event->position();
    followPointer();
}

void OrvelFrameCanvasView::hoverLeaveEvent(QHoverEvent* /*event*/) {
    pointer_.reset();
    followPointer();
}

void OrvelFrameCanvasView::setFocusedTarget(Target target) {
    focused_ = target;
    player_.setPaused(PauseReason::focus, isObject(target));
    updateInteraction();
}

void OrvelFrameCanvasView::setHeld(bool isHeld) {
    player_.setPaused(PauseReason::dragging, isHeld);
    updateInteraction();
}

void OrvelFrameCanvasView::keyPressEvent(QKeyEvent* event) {
    const int key = allowsReviewKeyboardControls_ ? event->key() : 0;
    if (key == Qt::Key_Right || key == Qt::Key_Left) {
        player_.step(key == Qt::Key_Right ? 1 : -1);
    } else if (key == Qt::Key_Space) {
        player_.togglePlayback();
    } else {
        event->ignore();
    }
}

#include "UI/Companion/OrvelCompanionWindowController.h"

#include "Core/Error.h"
#include "Core/Text/AppText.h"
#include "UI/Companion/CharacterPicture.h"
#include "UI/Companion/MotionPlayback/OrvelCharacterArtworkStore.h"

#include <QGuiApplication>
#include <QPainterPath>
#include <QScreen>

using namespace std::chrono_literals;
using Phase = OrvelCompanionPhase;

namespace {

/// Around the character and the badge, for shadows.
constexpr int rim = 16;
/// Over the character's head, for its bubble.
constexpr int headroom = 130;
constexpr QSize badgeSize(160, 74);

std::optional<OrvelMotionPose> poseOf(Phase phase) {
    switch (phase) {
        case Phase::ready:
            break;
        case Phase::preparing:
            return OrvelMotionPose::preparing;
        case Phase::recording:
            return OrvelMotionPose::writing;
        case Phase::organizing:
            return OrvelMotionPose::organizing;
        case Phase::completed:
            return OrvelMotionPose::completed;
        case Phase::needsSetup:
        case Phase::attention:
            return OrvelMotionPose::permissionWait;
        case Phase::failed:
            return OrvelMotionPose::failed;
    }
    return std::nullopt;
}

}  // namespace

OrvelCompanionWindowController::OrvelCompanionWindowController(QQmlEngine& engine, Clock& clock, Settings& settings,
                                                               AppPersona persona)
    : settings_(settings), manifest_{persona}, motion_(clock, persona), stopCard_(engine, clock) {
    QQmlComponent component(&engine);
    component.setData("import Brivanta.UI\nOrvelCompanionView {}", {});
    panel_.reset(qobject_cast<Panel*>(
        component.createWithInitialProperties({{QStringLiteral("companion"), QVariant::fromValue(this)}})));
    if (!panel_) throw Error(component.errorString());
    updateOutline();

    connect(panel_.get(), &Panel::blendsChanged, this, &OrvelCompanionWindowController::followConditions);
    connect(&appearance_, &DesktopAppearance::reducesMotionChanged, this,
            &OrvelCompanionWindowController::followConditions);
    connect(&stopCard_, &OrvelRecordingStopPanel::shownChanged, this, &OrvelCompanionWindowController::changed);
    connect(&stopCard_, &OrvelRecordingStopPanel::stopPressed, this, [this] {
        if (!content_.canFinishRecording()) return;
        stopCard_.hide();
        Q_EMIT finishPressed();
    });

    slide_.setDuration(180);
    slide_.setEasingCurve(QEasingCurve::InOutQuad);
    connect(&slide_, &QVariantAnimation::valueChanged, this,
            [this](const QVariant& place) { setFrame({place.toPoint(), frame_.size()}); });
    looks_.setInterval(33ms);
    connect(&looks_, &QTimer::timeout, this, &OrvelCompanionWindowController::look);

    const auto follow = [this](const QScreen* screen) {
        connect(screen, &QScreen::availableGeometryChanged, this, &OrvelCompanionWindowController::followScreens,
                Qt::QueuedConnection);
    };
    for (const QScreen* screen : QGuiApplication::screens()) follow(screen);
    connect(qGuiApp, &QGuiApplication::screenAdded, this, follow);
    for (const auto change : {&QGuiApplication::screenAdded, &QGuiApplication::screenRemoved}) {
        connect(qGuiApp, change, this, &OrvelCompanionWindowController::followScreens, Qt::QueuedConnection);
    }
}

OrvelCompanionWindowController::~OrvelCompanionWindowController() = default;

void OrvelCompanionWindowController::present(const OrvelCompanionContent& content, bool shouldUseEdgePeek) {
    showContent(content);
    const bool isPlaced = panel_->isVisible() && shouldUseEdgePeek == mode_.has_value();
    if (isPlaced) return;
    areas_ = CompanionPlacement::freeAreas();
    const bool isMissing = OrvelCharacterArtworkStore::shared().image(manifest_.fallbackAssetName()).isNull();
    if (areas_.empty() || isMissing) return hide();

    if (!panel_->isVisible()) {
        setMode(shouldUseEdgePeek ? OrvelCompanionMode(OrvelScreenEdge::right) : std::nullopt, false);
        panel_->show();
        followConditions();
    } else {
        setMode(shouldUseEdgePeek ? OrvelCompanionMode(nearerEdge()) : std::nullopt, true);
    }
}

void OrvelCompanionWindowController::showContent(const OrvelCompanionContent& content) {
    if (content == content_) return;
    content_ = content;
    if (!content.canFinishRecording()) stopCard_.hide();
    motion_.perform(poseOf(content.phase));
    Q_EMIT changed();
}

void OrvelCompanionWindowController::hide() {
    drag_.reset();  // its end would never be told
    motion_.putDown();
    slide_.stop();
    stopCard_.hide();
    panel_->hide();
    followConditions();
}

void OrvelCompanionWindowController::setMode(OrvelCompanionMode mode, bool isAnimated) {
    const QRect last = frame_;
    drag_.reset();
    motion_.putDown();
    stopCard_.hide();
    mode_ = mode;
    const QRect place = placed();
    if (isAnimated) {
        QRect start({}, place.size());
        start.moveCenter(last.center());
        start.moveBottom(last.bottom());
        setFrame(start);
    }
    Q_EMIT changed();
    followConditions();
    moveTo(place, isAnimated);
}

OrvelScreenEdge OrvelCompanionWindowController::nearerEdge() const {
    return frame_.center().x() > area().center().x() ? OrvelScreenEdge::right : OrvelScreenEdge::left;
}

QRect OrvelCompanionWindowController::placed() const {
    if (!mode_) {
        const QPoint corner = CompanionPlacement::lowerLeft(settings_);
        const auto standing = [&](QSize size) { return QRect(corner - QPoint(0, size.height()), size); };
        const QRect area =
            *CompanionPlacement::bestArea(areas_, standing(CompanionPlacement::characterSize(areas_[0])));
        return CompanionPlacement::clamped(standing(CompanionPlacement::characterSize(area)), area);
    }
    if (panel_->isVisible()) return atEdge(*mode_, area(), frame_.bottom() + 1 - badgeSize.height());
    const QRect area = *CompanionPlacement::bestArea(areas_, QRect(QCursor::pos(), QSize(1, 1)));
    return atEdge(*mode_, area, area.center().y() - badgeSize.height() / 2);
}

QRect OrvelCompanionWindowController::atEdge(OrvelScreenEdge edge, const QRect& area, int top) const {
    const int left = edge == OrvelScreenEdge::left ? area.left() : area.right() + 1 - badgeSize.width();
    return CompanionPlacement::clamped({{left, top}, badgeSize}, area);
}

void OrvelCompanionWindowController::moveTo(const QRect& frame, bool isAnimated) {
    slide_.stop();
    if (!isAnimated || appearance_.reducesMotion()) return setFrame(frame);
    slide_.setStartValue(frame_.topLeft());
    slide_.setEndValue(frame.topLeft());
    slide_.start();
}

void OrvelCompanionWindowController::setFrame(const QRect& frame) {
    frame_ = frame;
    panel_->setProperty("frameSize", frame.size());
    panel_->setGeometry(frame.adjusted(-rim, -top(), rim, rim));
    Q_EMIT frameChanged();
}

int OrvelCompanionWindowController::top() const { return mode_ ? rim : headroom; }

QRect OrvelCompanionWindowController::room() const { return area().translated(QPoint(rim, top()) - frame_.topLeft()); }

void OrvelCompanionWindowController::followConditions() {
    const bool showsCharacter = panel_->isVisible() && !mode_;
    motion_.setConditions(
        {.isShown = showsCharacter, .reducesMotion = appearance_.reducesMotion(), .blends = panel_->blends()});
    showsCharacter ? looks_.start() : looks_.stop();
}

void OrvelCompanionWindowController::followScreens() {
    auto areas = CompanionPlacement::freeAreas();
    if (areas.empty() || !panel_->isVisible() || drag_) return;
    areas_ = std::move(areas);
    const QSize size = CompanionPlacement::characterSize(area());
    moveTo(mode_ ? atEdge(*mode_, area(), frame_.top()) : CompanionPlacement::clamped({frame_.topLeft(), size}, area()),
           false);
}

void OrvelCompanionWindowController::look() {
    constexpr double eyes = 0.19;
    motion_.look(QCursor::pos(), QPointF(frame_.center().x(), frame_.top() + eyes * frame_.height()));
}

QString OrvelCompanionWindowController::badgeText() const {
    return AppText::orvelRecordingBadgeAccessibilityText(content_.edgeStatusText.value_or(QStringLiteral("00:00")),
                                                         false, manifest_.persona, AppText::usesChinese());
}

void OrvelCompanionWindowController::dismissBubble() {
    if (!content_.bubbleID.isNull()) Q_EMIT bubbleDismissed(content_.bubbleID);
}

void OrvelCompanionWindowController::openBubble() {
    const bool isDone = content_.phase == Phase::completed;
    dismissBubble();
    isDone ? Q_EMIT notebookPressed() : Q_EMIT statusPressed();
}

void OrvelCompanionWindowController::tapEdge() {
    if (stopCard_.isShown()) return stopCard_.hide();
    if (content_.canFinishRecording()) stopCard_.show(frame_, area());
}

void OrvelCompanionWindowController::beginDrag() {
    if (auto areas = CompanionPlacement::freeAreas(); !areas.empty()) areas_ = std::move(areas);
    drag_ = Drag{QCursor::pos(), frame_.topLeft()};
}

void OrvelCompanionWindowController::drag() {
    constexpr int leastDistance = 8;
    if (!drag_) return;
    const QPoint way = QCursor::pos() - drag_->pointer;
    if (!drag_->hasMoved && QPoint::dotProduct(way, way) <= leastDistance * leastDistance) return;
    if (!std::exchange(drag_->hasMoved, true)) {
        slide_.stop();
        stopCard_.hide();
    }
    if (!mode_) motion_.carry(QCursor::pos().x());
    const QRect frame(drag_->origin + way, frame_.size());
    setFrame(CompanionPlacement::clamped(frame, *CompanionPlacement::bestArea(areas_, frame)));
}

bool OrvelCompanionWindowController::endDrag() {
    const auto drag = std::exchange(drag_, std::nullopt);
    if (!drag || !drag->hasMoved) return !drag;
    if (mode_) {
        mode_ = nearerEdge();
        Q_EMIT changed();
        moveTo(atEdge(*mode_, area(), frame_.top()), true);
    } else {
        motion_.putDown();
        CompanionPlacement::saveLowerLeft(settings_, frame_.topLeft() + QPoint(0, frame_.height()));
    }
    return true;
}

void OrvelCompanionWindowController::updateOutline() {
    if (!panel_) return;  // it is just being made
    const auto* const figure = panel_->property("figure").value<CharacterPicture*>();
    const QRegion drawn = figure->outline().translated(rim, top());
    QPainterPath card;
    card.addRoundedRect(panel_->property("card").toRectF(), 14, 14);
    panel_->setOutline(drawn + QRegion(card.toFillPolygon().toPolygon()));
}

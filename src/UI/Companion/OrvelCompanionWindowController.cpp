#include "UI/Companion/OrvelCompanionWindowController.h"

#include "Core/Error.h"
#include "Core/Text/AppText.h"
#include "UI/Companion/CharacterPicture.h"
#include "UI/Companion/DesktopMotion/OrvelIdleBadgeView.h"
#include "UI/Companion/MotionPlayback/OrvelCharacterArtworkStore.h"
#include "UI/Companion/MotionPlayback/OrvelFrameCanvasView.h"

#include <QPainterPath>
#include <QQmlComponent>
#include <QTransform>

using namespace std::chrono_literals;
using Phase = OrvelCompanionPhase;

namespace {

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

bool hasNothingToTell(const OrvelCompanionContent& content) {
    const bool isOver = content.phase == Phase::completed || content.phase == Phase::failed;
    return content.phase == Phase::needsSetup || content.phase == Phase::ready || (isOver && !content.showsBubble());
}

}  // namespace

/// One of the drawings in the panel.
template <typename Item>
Item& OrvelCompanionWindowController::item(const char* name) const {
    return *panel_->property(name).value<Item*>();
}

OrvelCompanionWindowController::OrvelCompanionWindowController(QQmlEngine& engine, Clock& clock,
                                                               FigurePlacement& placement, AppPersona persona,
                                                               std::optional<Clips> clips)
    : manifest_{persona}, motion_(clock, persona), stopCard_(engine, clock) {
    createPanel(engine, placement);
    connect(panel_.get(), &OrvelCompanionPanel::isHeldChanged, this, &OrvelCompanionWindowController::follow);
    connect(panel_.get(), &OrvelCompanionPanel::settled, this, &OrvelCompanionWindowController::followConditions);
    connect(panel_.get(), &OrvelCompanionPanel::carried, this, [this](QPointF pointer) {
        stopCard_.hide();
        if (!panel_->isRecording()) motion_.carry(pointer.x());
    });
    connect(panel_.get(), &OrvelCompanionPanel::moved, this,
            [this] { stopCard_.follow(panel_->frame().toRect(), panel_->area().toRect()); });
    connect(panel_.get(), &OrvelCompanionPanel::putDown, this, [this] {
        motion_.putDown();
        // It was heard: the user has put the character away.
        if (panel_->isCollapsed() && content_.showsBubble()) dismissBubble();
    });
    connect(panel_.get(), &QQuickWindow::afterAnimating, this, [this] {
        if (isOutlineDue_) updateOutline();
    });
    connect(panel_.get(), &Panel::blendsChanged, this, &OrvelCompanionWindowController::followConditions);
    connect(&panel_->appearance(), &DesktopAppearance::reducesMotionChanged, this,
            &OrvelCompanionWindowController::followConditions);

    // Without the badge, a small figure looks out of the edge.
    item<OrvelIdleBadgeView>("badge").setImage(
        clips ? clips->badge : OrvelCharacterArtworkStore::shared().image(manifest_.fallbackAssetName()));
    if (clips) {
        auto& canvas = item<OrvelFrameCanvasView>("canvas");
        clips_ = std::make_unique<OrvelDesktopMotionWindowController>(clock, canvas, std::move(*clips));
        connect(&canvas, &QQuickItem::visibleChanged, this, &OrvelCompanionWindowController::followConditions,
                Qt::QueuedConnection);
        connect(
            clips_.get(), &OrvelDesktopMotionWindowController::resourceFailed, this,
            [this](const QString& reason) {
                qWarning("The character's clips can't be played: %s", qUtf8Printable(reason));
                clips_.reset();
                follow();
            },
            Qt::QueuedConnection);  // it is the one that says so
    }

    connect(&stopCard_, &OrvelRecordingStopPanel::shownChanged, this, &OrvelCompanionWindowController::changed);
    connect(&stopCard_, &OrvelRecordingStopPanel::stopPressed, this, [this] {
        if (!content_.canFinishRecording()) return;
        stopCard_.hide();
        Q_EMIT finishPressed();
    });
    looks_.setInterval(33ms);
    connect(&looks_, &QTimer::timeout, this, &OrvelCompanionWindowController::look);
}

OrvelCompanionWindowController::~OrvelCompanionWindowController() { panel_->disconnect(this); }

void OrvelCompanionWindowController::createPanel(QQmlEngine& engine, FigurePlacement& placement) {
    QQmlComponent component(&engine);
    component.setData("import Brivanta.UI\nOrvelCompanionView {}", {});
    panel_.reset(qobject_cast<OrvelCompanionPanel*>(
        component.createWithInitialProperties({{QStringLiteral("companion"), QVariant::fromValue(this)}})));
    if (!panel_) throw InternalError(component.errorString());
    panel_->setPlacement(placement);
    updateOutline();
}

void OrvelCompanionWindowController::present(const OrvelCompanionContent& content, bool shouldUseEdgePeek) {
    wish_ = {content, shouldUseEdgePeek};
    follow();
}

void OrvelCompanionWindowController::hide() {
    wish_.reset();
    follow();
}

void OrvelCompanionWindowController::follow() {
    const bool isSameBadge = wish_ && wish_->isAtEdge && panel_->isRecording();
    if (panel_->isHeld() && !isSameBadge) return;
    const bool isMissing = OrvelCharacterArtworkStore::shared().image(manifest_.fallbackAssetName()).isNull();
    if (wish_ && !isMissing) return show(wish_->content, wish_->isAtEdge);
    stopCard_.hide();
    panel_->putAway();
    followConditions();
}

void OrvelCompanionWindowController::show(const OrvelCompanionContent& content, bool isAtEdge) {
    const bool isPlayed = clips_ && !isAtEdge && hasNothingToTell(content);
    const bool isAnother = content != content_ || isPlayed != isPlayed_ || isAtEdge != panel_->isRecording();
    content_ = content;
    isPlayed_ = isPlayed;
    if (!content.canFinishRecording() || !isAtEdge) stopCard_.hide();
    motion_.perform(isPlayed ? std::nullopt : poseOf(content.phase));
    if (isAnother) Q_EMIT changed();
    panel_->setSpeaking(!isAtEdge && content.showsBubble());
    panel_->stand(isAtEdge);
    if (isAnother) updateOutline();  // a press may follow at once
    followConditions();
}

void OrvelCompanionWindowController::followConditions() {
    const bool isOn = panel_->isVisible() && !panel_->isRecording() && !panel_->isCollapsed();
    motion_.setConditions({.isShown = isOn,
                           .isPlayed = isPlayed_,
                           .reducesMotion = panel_->appearance().reducesMotion(),
                           .blends = panel_->blends()});
    motion_.isLooking() ? looks_.start() : looks_.stop();
    if (!clips_) return;
    clips_->setReducesMotion(panel_->appearance().reducesMotion());
    if (isOn && isPlayed_) {
        clips_->start();
    } else if (!panel_->isHeld() && !item<OrvelFrameCanvasView>("canvas").isVisible()) {
        clips_->stop();
    }
}

void OrvelCompanionWindowController::look() {
    constexpr double eyes = 0.19;
    const QRectF figure = panel_->frame();
    motion_.look(QCursor::pos(), QPointF(figure.center().x(), figure.top() + eyes * figure.height()));
}

QString OrvelCompanionWindowController::badgeText() const {
    return AppText::orvelRecordingBadgeAccessibilityText(content_.edgeStatusText.value_or(QStringLiteral("00:00")),
                                                         false, manifest_.persona, AppText::usesChinese());
}

void OrvelCompanionWindowController::dismissBubble() {
    if (!content_.bubbleID.isNull()) Q_EMIT bubbleDismissed(content_.bubbleID);
}

void OrvelCompanionWindowController::openBubble() {
    const bool hasFailed = content_.phase == Phase::failed;
    dismissBubble();
    hasFailed ? Q_EMIT statusPressed() : Q_EMIT notebookPressed();
}

void OrvelCompanionWindowController::tapEdge() {
    if (content_.asksForName()) return Q_EMIT statusPressed();
    if (stopCard_.isShown()) return stopCard_.hide();
    if (content_.canFinishRecording()) stopCard_.show(panel_->frame().toRect(), panel_->area().toRect());
}

void OrvelCompanionWindowController::noteDrawing() {
    if (!panel_ || std::exchange(isOutlineDue_, true)) return;
    panel_->update();
}

void OrvelCompanionWindowController::updateOutline() {
    isOutlineDue_ = false;
    const QRectF form = panel_->form(), stage = panel_->stage();
    QRegion body;
    if (panel_->isRecording()) {
        body = item<CharacterPicture>("recordingBadge").outline().translated(form.topLeft().toPoint());
    } else {
        if (const auto& badge = item<OrvelIdleBadgeView>("badge"); badge.isVisible()) {
            body = badge.outline().translated(form.topLeft().toPoint());
        }
        const auto& canvas = item<OrvelFrameCanvasView>("canvas");
        if (canvas.parentItem()->isVisible() && !stage.isEmpty()) {
            const double scale = form.height() / stage.height();
            const QPointF side(panel_->isAtLeft() ? stage.left() : stage.right(), stage.center().y());
            const QPointF corner = side + (stage.topLeft() - side) * scale;
            const bool isPlayed = panel_->property("drawing").value<QQuickItem*>() == &canvas;
            const QRegion figure = isPlayed ? canvas.outline() : item<CharacterPicture>("still").outline();
            body += QTransform::fromTranslate(corner.x(), corner.y()).scale(scale, scale).map(figure);
        }
    }
    QPainterPath card;
    card.addRoundedRect(panel_->property("card").toRectF(), 14, 14);
    panel_->setDrawing(body + QRegion(card.toFillPolygon().toPolygon()), body.boundingRect());
}

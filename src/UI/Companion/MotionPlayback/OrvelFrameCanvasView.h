#pragma once

#include "UI/Companion/MotionPlayback/OrvelFramePlayer.h"

#include <QCache>
#include <QPointer>
#include <QQuickItem>

class ObjectGlow;

/// Shows a character as its sequence plays, fitted into the item, and tells what lies under a point of it. The pointer
/// on the notebook or the badge stops it, and so does whoever holds the character. It plays only while it can be seen.
class OrvelFrameCanvasView : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool reducesMotion READ reducesMotion WRITE setReducesMotion)
    /// False where nothing can be half transparent: a pixel is then drawn in full or not at all.
    Q_PROPERTY(bool blends READ blends WRITE setBlends)
    /// For whoever looks at artwork: the arrow keys go from picture to picture, the space bar plays and pauses.
    Q_PROPERTY(bool allowsReviewKeyboardControls MEMBER allowsReviewKeyboardControls_)
    /// Of what the character holds, with room to aim at; empty when the object can't be seen.
    Q_PROPERTY(QRectF badgeFrame READ badgeFrame NOTIFY frameCommitted)
    Q_PROPERTY(QRectF notebookFrame READ notebookFrame NOTIFY frameCommitted)
    /// Under the pointer, and not held.
    Q_PROPERTY(Target hoveredTarget READ hoveredTarget NOTIFY hoveredTargetChanged)
    Q_PROPERTY(bool isHeld READ isHeld WRITE setHeld)
    Q_PROPERTY(bool hasPicture READ hasPicture NOTIFY frameCommitted)

  public:
    /// What can be hit.
    enum class Target { None, Body, Notebook, Badge };
    Q_ENUM(Target)

    explicit OrvelFrameCanvasView(QQuickItem* parent = nullptr);
    ~OrvelFrameCanvasView() override;

    /// See OrvelFramePlayer. Pictures are decoded for the item's present size when none is given.
    void load(const OrvelFrameSequence& sequence, const QString& root, std::optional<int> maximumDimension = {});
    void togglePlayback() { player_.togglePlayback(); }
    void stop();

    const OrvelFramePlayer& player() const { return player_; }
    /// Where the picture is drawn.
    QRect artworkRect() const;
    /// What is drawn, for the window's outline.
    QRegion outline() const;
    Q_INVOKABLE Target target(QPointF point) const;
    /// The pointer or the keyboard is busy with the character.
    bool isInteracting() const { return isInteracting_; }

    bool hasPicture() const { return player_.shown() != nullptr; }
    Target hoveredTarget() const { return isHeld() ? Target::None : hovered_; }
    bool isHeld() const { return player_.isPaused(OrvelPlaybackClock::PauseReason::dragging); }
    void setHeld(bool isHeld);
    QRectF badgeFrame() const { return frameOf(Target::Badge); }
    QRectF notebookFrame() const { return frameOf(Target::Notebook); }

    bool reducesMotion() const { return player_.isPaused(OrvelPlaybackClock::PauseReason::reducedMotion); }
    void setReducesMotion(bool reducesMotion) { player_.setReducesMotion(reducesMotion); }
    bool blends() const { return blends_; }
    void setBlends(bool blends);
    /// Plays the next sequence again and again.
    void setLoops(bool loops) { player_.loops = loops; }
    /// Whatever the pointer does, too: for measurements.
    void setPlaysForever(bool playsForever);
    /// The object that has the keyboard, or None.
    Q_INVOKABLE void setFocusedTarget(Target target);

  Q_SIGNALS:
    /// Another picture, or another size.
    void frameCommitted();
    void completed();
    void resourceFailed(const QString& text);
    void interactionChanged(bool isInteracting);
    void hoveredTargetChanged();
    void objectAction(Target target);

  protected:
    bool contains(const QPointF& point) const override { return target(point) != Target::None; }
    QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData* data) override;
    void geometryChange(const QRectF& geometry, const QRectF& oldGeometry) override;
    void itemChange(ItemChange change, const ItemChangeData& data) override;
    void hoverEnterEvent(QHoverEvent* event) override { hoverMoveEvent(event); }
    void hoverMoveEvent(QHoverEvent* event) override;
    void hoverLeaveEvent(QHoverEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

  private:
    QRectF frameOf(Target object) const;
    void followWindow(QQuickWindow* window);
    void followVisibility();
    void commitFrame();
    void drawAnew();
    void followPointer();
    void updateInteraction();

    SystemClock clock_;
    OrvelDecodedFrameStore store_{128 * 1024 * 1024};
    OrvelFramePlayer player_{clock_, store_};
    std::unique_ptr<ObjectGlow> glow_;
    QPointer<QQuickWindow> watchedWindow_;
    /// A picture as it is drawn, pixel for pixel.
    struct Drawn {
        QImage picture;
        QRegion outline;
        OrvelFrameSequence::Geometry objects;
    };
    QCache<QString, Drawn> recent_{16};  ///< a few are shown again and again while the character rests
    const Drawn* drawn_ = nullptr;       ///< the one that is on
    bool blends_ = true;
    bool allowsReviewKeyboardControls_ = false;
    bool playsForever_ = false;
    std::optional<QPointF> pointer_;  ///< while it is over the character
    Target hovered_ = Target::None;
    Target focused_ = Target::None;
    bool isInteracting_ = false;
};

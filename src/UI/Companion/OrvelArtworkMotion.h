#pragma once

#include "Core/Async/AsyncScope.h"
#include "Core/Time/Clock.h"
#include "UI/Companion/OrvelDragMotionTracker.h"
#include "UI/Companion/OrvelGazeTracker.h"

#include <QMatrix4x4>
#include <QQmlEngine>

#include <array>

/// Which still picture the character shows at the moment, and how it is bent to seem alive: it moves with what it does,
/// looks after the pointer, hangs from it when it is carried, and does something by itself when nothing happens for a
/// while. Costs nothing while it stands still. For the interface thread.
class OrvelArtworkMotion final : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The companion has it.")
    Q_PROPERTY(QString assetName READ assetName NOTIFY assetNameChanged)
    /// Of the picture, when it is drawn in this size.
    Q_PROPERTY(QMatrix4x4 matrix READ matrix NOTIFY moved)
    Q_PROPERTY(QSizeF size MEMBER size_ NOTIFY moved)
    /// The object that the pointer is on, or holds down: "notebook", "badge" or nothing.
    Q_PROPERTY(QString hoveredControl MEMBER hoveredControl_ WRITE setHoveredControl NOTIFY moved)
    Q_PROPERTY(QString pressedControl MEMBER pressedControl_ WRITE setPressedControl NOTIFY moved)

  public:
    OrvelArtworkMotion(Clock& clock, AppPersona persona);

    struct Conditions {
        bool isShown = false;
        bool isPlayed = false;  ///< clips show what it does by itself
        bool reducesMotion = false;
        bool blends = true;  ///< without that, a picture that moved by parts of a pixel would get a ragged rim

        bool operator==(const Conditions&) const = default;
    };
    void setConditions(const Conditions& conditions);

    /// Without a pose it stands there and waits.
    void perform(std::optional<OrvelMotionPose> pose);
    /// Tells where the pointer is while it waits. Both points are in coordinates that grow downwards.
    void look(QPointF pointer, QPointF headAnchor);
    /// Whether it wants to know that.
    bool isLooking() const { return conditions_.isShown && !conditions_.isPlayed && !pose_ && drag_ == Drag::none; }

    /// The pointer carries it.
    void carry(double pointerX);
    void putDown();

    QString assetName() const { return assetName_; }
    QMatrix4x4 matrix() const;

    void setHoveredControl(const QString& control);
    void setPressedControl(const QString& control);

  Q_SIGNALS:
    void assetNameChanged();
    void moved();

  private:
    enum class Drag { none, carried, settling };
    /// Scales, degrees and offset of a transform, for the spring.
    using Values = std::array<double, 5>;

    double now() const;
    /// What it does, by itself or not.
    std::optional<OrvelMotionPose> pose() const { return pose_ ? pose_ : idlePose_; }
    void setIdlePose(std::optional<OrvelMotionPose> pose);
    void followPose();
    void scheduleIdlePoses();
    Async<> performIdlePose(QString name);
    Async<> settle();

    bool isMoving() const;
    void animate();
    Async<> playFrames();
    void advanceSpring();
    OrvelMotionTransform transform() const;
    OrvelMotionTransform standing() const;
    void applyControlFeedback(OrvelMotionTransform& transform) const;

    Clock& clock_;
    const OrvelMotionManifest manifest_;
    Conditions conditions_;
    QSizeF size_;
    QString assetName_;
    QString hoveredControl_, pressedControl_;

    std::optional<OrvelMotionPose> pose_;
    std::optional<OrvelMotionPose> idlePose_;
    double poseStart_ = 0;

    OrvelGazeTracker gaze_;
    double lastLook_ = 0;
    double nextBlink_;
    bool isBlinking_ = false;

    Drag drag_ = Drag::none;
    OrvelDragMotionTracker dragTracker_;
    OrvelMotionTransform hanging_;  ///< where the spring pulls it
    Values spring_{}, springVelocity_{};
    double lastFrame_ = 0;

    AsyncScope idlePoses_, settling_, frames_;  // last, so that the work ends before the members it uses
};

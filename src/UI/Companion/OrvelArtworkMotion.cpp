#include "UI/Companion/OrvelArtworkMotion.h"

#include "UI/Companion/IdleActions.h"
#include "UI/Companion/MotionPlayback/OrvelCharacterArtworkStore.h"

#include <QRandomGenerator>

#include <cmath>
#include <numbers>

using namespace std::chrono_literals;
using Pose = OrvelMotionPose;

namespace {

/// Both ends count.
double randomBetween(double least, double most) {
    return least + (most - least) * QRandomGenerator::global()->generateDouble();
}

std::chrono::nanoseconds seconds(double count) {
    return std::chrono::duration_cast<std::chrono::nanoseconds>(std::chrono::duration<double>(count));
}

}  // namespace

OrvelArtworkMotion::OrvelArtworkMotion(Clock& clock, AppPersona persona)
    : clock_(clock), manifest_{persona}, assetName_(manifest_.fallbackAssetName()), nextBlink_(now() + 3.2) {}

double OrvelArtworkMotion::now() const { return std::chrono::duration<double>(clock_.monotonic()).count(); }

void OrvelArtworkMotion::setConditions(const Conditions& conditions) {
    if (std::exchange(conditions_, conditions) == conditions) return;
    scheduleIdlePoses();
}

void OrvelArtworkMotion::perform(std::optional<Pose> pose) {
    if (std::exchange(pose_, pose) == pose) return;
    scheduleIdlePoses();
}

void OrvelArtworkMotion::setIdlePose(std::optional<Pose> pose) {
    idlePose_ = pose;
    followPose();
}

void OrvelArtworkMotion::followPose() {
    poseStart_ = now();
    const auto shown = drag_ == Drag::none ? pose() : std::nullopt;
    QString name = manifest_.preferredAssetName(shown, conditions_.reducesMotion);
    if (OrvelCharacterArtworkStore::shared().image(name).isNull()) name = manifest_.fallbackAssetName();
    if (std::exchange(assetName_, name) != name) Q_EMIT assetNameChanged();
    animate();
}

void OrvelArtworkMotion::scheduleIdlePoses() {
    idlePoses_.endAll();
    setIdlePose({});
    if (!isLooking() || conditions_.reducesMotion) return;
    static constexpr std::array poses{Pose::breathing, Pose::blankStare, Pose::adjustBadge, Pose::inspectFolder,
                                      Pose::yawn,      Pose::sleepy,     Pose::wake};
    QStringList names;
    for (const Pose pose : poses) names += rawValue(pose);
    idlePoses_.start(performIdleActions(
        clock_, names, [this] { return !hoveredControl_.isEmpty() || !pressedControl_.isEmpty(); },
        [this](const QString& name) { return performIdlePose(name); }));
}

Async<> OrvelArtworkMotion::performIdlePose(QString name) {
    const auto pose = fromRawValue<Pose>(name);
    setIdlePose(pose);
    if (pose) co_await clock_.sleep(seconds(OrvelMotionManifest::spec(*pose).duration));
}

void OrvelArtworkMotion::look(QPointF pointer, QPointF headAnchor) {
    if (!isLooking()) return;
    const double time = now();
    const auto lastCell = gaze_.cell();
    const bool hasBlinked = isBlinking_;
    gaze_.update(pointer, headAnchor, time - std::exchange(lastLook_, time), conditions_.reducesMotion);
    if (conditions_.reducesMotion) {
        isBlinking_ = false;
    } else if (time >= nextBlink_) {
        constexpr double blink = 0.12;
        isBlinking_ = !isBlinking_;
        nextBlink_ = time + (isBlinking_ ? blink : randomBetween(2.8, 5));
    }
    if (gaze_.cell() != lastCell || isBlinking_ != hasBlinked) Q_EMIT moved();
}

void OrvelArtworkMotion::carry(double pointerX) {
    const bool isLifted = drag_ == Drag::carried;
    if (!isLifted) {
        settling_.endAll();
        dragTracker_ = {};
        if (drag_ == Drag::none) spring_ = {1, 1}, springVelocity_ = {}, lastFrame_ = now();
        drag_ = Drag::carried;
    }
    hanging_ = dragTracker_.update(pointerX, now());
    if (!isLifted) scheduleIdlePoses();
}

void OrvelArtworkMotion::putDown() {
    if (drag_ != Drag::carried) return;
    drag_ = Drag::settling;
    hanging_ = {};
    settling_.start(settle());
}

Async<> OrvelArtworkMotion::settle() {
    if (!conditions_.reducesMotion) co_await clock_.sleep(340ms);
    drag_ = Drag::none;
    scheduleIdlePoses();
}

bool OrvelArtworkMotion::isMoving() const {
    if (!conditions_.isShown || conditions_.reducesMotion || !conditions_.blends) return false;
    if (drag_ != Drag::none) return true;
    if (!pose()) return false;
    const auto spec = OrvelMotionManifest::spec(*pose());
    return spec.loops || now() - poseStart_ < spec.duration;
}

void OrvelArtworkMotion::animate() {
    Q_EMIT moved();
    if (!frames_.isBusy() && isMoving()) frames_.start(playFrames());
}

Async<> OrvelArtworkMotion::playFrames() {
    while (isMoving()) {
        co_await clock_.sleep(16ms);
        if (drag_ != Drag::none) advanceSpring();
        Q_EMIT moved();
    }
}

void OrvelArtworkMotion::advanceSpring() {
    const bool isCarried = drag_ == Drag::carried;
    const double response = isCarried ? 0.11 : 0.34, dampingFraction = isCarried ? 0.84 : 0.7;
    const double stiffness = std::pow(2 * std::numbers::pi / response, 2);
    const double damping = 4 * std::numbers::pi * dampingFraction / response;
    const Values target{hanging_.scaleX, hanging_.scaleY, hanging_.rotationDegrees, hanging_.offset.x(),
                        hanging_.offset.y()};
    const double time = now();
    const double passed = std::min(time - std::exchange(lastFrame_, time), 0.1);
    constexpr double longestStep = 0.004;
    const int steps = static_cast<int>(std::ceil(passed / longestStep));
    for (int step = 0; step < steps; ++step) {
        for (std::size_t i = 0; i < target.size(); ++i) {
            springVelocity_.at(i) +=
                ((target.at(i) - spring_.at(i)) * stiffness - damping * springVelocity_.at(i)) * (passed / steps);
            spring_.at(i) += springVelocity_.at(i) * (passed / steps);
        }
    }
}

OrvelMotionTransform OrvelArtworkMotion::transform() const {
    if (conditions_.reducesMotion || !conditions_.blends) return {};
    if (drag_ != Drag::none) return {spring_[0], spring_[1], spring_[2], {spring_[3], spring_[4]}, {}};
    OrvelMotionTransform transform = pose() ? OrvelMotionManifest::transform(*pose(), now() - poseStart_) : standing();
    if (!pose_) applyControlFeedback(transform);
    return transform;
}

OrvelMotionTransform OrvelArtworkMotion::standing() const {
    const int right = gaze_.cell().column - 2, down = gaze_.cell().row - 2;
    return {1, isBlinking_ ? 0.998 : 1, right * 0.16, {right * 0.78, down * 0.3 + (isBlinking_ ? 0.22 : 0)}, {}};
}

void OrvelArtworkMotion::applyControlFeedback(OrvelMotionTransform& transform) const {
    const bool isPressed = !pressedControl_.isEmpty();
    const QString& control = isPressed ? pressedControl_ : hoveredControl_;
    if (control.isEmpty()) return;
    const int side = control == u"notebook" ? -1 : 1;
    transform.scaleX *= isPressed ? 0.992 : 1.002;
    transform.scaleY *= isPressed ? 0.988 : 1;
    transform.rotationDegrees += side * (isPressed ? 0.75 : 0.42);
    transform.offset += QPointF(side * (isPressed ? 0.8 : 0.55), isPressed ? 0.9 : 0);
}

void OrvelArtworkMotion::setHoveredControl(const QString& control) {
    hoveredControl_ = control;
    Q_EMIT moved();
}

void OrvelArtworkMotion::setPressedControl(const QString& control) {
    pressedControl_ = control;
    Q_EMIT moved();
}

QMatrix4x4 OrvelArtworkMotion::matrix() const {
    const OrvelMotionTransform bent = transform();
    const auto place = [this](QPointF anchor) {
        return QVector3D(static_cast<float>(anchor.x() * size_.width()),
                         static_cast<float>(anchor.y() * size_.height()), 0);
    };
    const QVector3D person = place(OrvelMotionTransform::personAnchor);
    const QVector3D object = bent.objectAnchor ? place(*bent.objectAnchor) : person;
    QMatrix4x4 matrix;
    matrix.translate(QVector3D(QVector2D(bent.offset)) + object);
    matrix.rotate(static_cast<float>(bent.rotationDegrees), 0, 0, 1);
    matrix.translate(person - object);
    matrix.scale(static_cast<float>(bent.scaleX), static_cast<float>(bent.scaleY));
    matrix.translate(-person);
    return matrix;
}

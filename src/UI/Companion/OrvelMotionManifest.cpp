#include "UI/Companion/OrvelMotionManifest.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using Pose = OrvelMotionPose;

namespace {

constexpr QPointF badge(0.7, 0.52), folder(0.35, 0.65), notebook(0.5, 0.72);

/// From 0 at the start of the movement to 1 at its end.
double progressOf(const OrvelMotionManifest::PoseSpec& spec, double elapsed) {
    if (!(elapsed > 0)) return 0;
    return spec.loops ? std::fmod(elapsed, spec.duration) / spec.duration : std::min(elapsed / spec.duration, 1.0);
}

}  // namespace

QString OrvelMotionManifest::preferredAssetName(std::optional<Pose> pose, bool reduceMotion) const {
    if (!pose) return fallbackAssetName();
    if (reduceMotion) pose = spec(*pose).reduceMotionFallback;
    if (pose == Pose::writing) return assetName(persona, QStringLiteral("OrvelNotebookWritingV2"));
    return assetName(persona, QStringLiteral("OrvelMotion_") + rawValue(*pose));
}

OrvelMotionManifest::PoseSpec OrvelMotionManifest::spec(Pose pose) {
    switch (pose) {
        case Pose::breathing:
            return {1.0, true, Pose::blankStare, {}};
        case Pose::blankStare:
            return {1.2, false, pose, {}};
        case Pose::adjustBadge:
            return {1.4, false, pose, badge};
        case Pose::inspectFolder:
            return {1.4, false, pose, folder};
        case Pose::yawn:
            return {1.6, false, Pose::blankStare, {}};
        case Pose::sleepy:
            return {1.8, false, Pose::blankStare, {}};
        case Pose::wake:
            return {1.0, false, Pose::blankStare, {}};
        case Pose::preparing:
            return {0.8, false, pose, folder};
        case Pose::writing:
            return {0.72, true, pose, notebook};
        case Pose::organizing:
            return {1.0, true, pose, folder};
        case Pose::permissionWait:
            return {1.0, true, pose, badge};
        case Pose::completed:
            return {1.0, false, pose, folder};
        case Pose::failed:
            return {1.0, false, pose, {}};
    }
    return {};
}

OrvelMotionTransform OrvelMotionManifest::transform(Pose pose, double elapsed) {
    const PoseSpec poseSpec = spec(pose);
    const double progress = progressOf(poseSpec, elapsed);
    const double once = std::sin(std::numbers::pi * progress);       // there and back
    const double swing = std::sin(2 * std::numbers::pi * progress);  // to both sides
    const double round = std::cos(2 * std::numbers::pi * progress);
    const double rest = std::pow(1 - progress, 3);
    const double arrival = 1 - rest;

    const auto moved = [&](double scaleX, double scaleY, double degrees, double x, double y) {
        return OrvelMotionTransform{scaleX, scaleY, degrees, {x, y}, poseSpec.objectAnchor};
    };
    switch (pose) {
        case Pose::breathing:
            return moved(1 - 0.002 * swing, 1 + 0.006 * swing, 0, 0, -0.5 * swing);
        case Pose::blankStare:
            return moved(1, 1, 0.35 * once, 0, 0);
        case Pose::adjustBadge:
            return moved(1, 1, -0.9 * once, 0.8 * once, 0);
        case Pose::inspectFolder:
            return moved(1, 1, 1.1 * once, 0, 0.8 * once);
        case Pose::yawn:
            return moved(1 + 0.004 * once, 1 + 0.012 * once, 0, 0, -1.2 * once);
        case Pose::sleepy:
            return moved(1, 1, -1.4 * arrival, -0.8 * arrival, 2.2 * arrival);
        case Pose::wake:
            return moved(1, 0.988 + 0.012 * arrival, 0, 0, 2.2 * rest);
        case Pose::preparing:
            return moved(1, 1 - 0.008 * once, 0, 0, 1.4 * once);
        case Pose::writing:
            return moved(1, 1 + 0.002 * swing, 0.55 * swing, 0.9 * swing, 0.7 * round);
        case Pose::organizing:
            return moved(1, 1, 0.65 * swing, 1.3 * swing, 0.45 * round);
        case Pose::permissionWait:
            return moved(1, 1, 0.45 * swing, 0.45 * swing, 0);
        case Pose::completed:
            return moved(1 + 0.008 * once, 1 + 0.008 * once, 0, 0, -2.2 * once);
        case Pose::failed:
            return moved(1, 1, -0.8 * once, 0, 0.8 * once);
    }
    return {};
}

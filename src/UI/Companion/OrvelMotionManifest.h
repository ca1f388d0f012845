#pragma once

#include "Core/Text/AppPersona.h"

#include <QPointF>

#include <optional>

/// What the character can be seen doing, each with a picture of its own.
enum class OrvelMotionPose {
    breathing,
    blankStare,
    adjustBadge,
    inspectFolder,
    yawn,
    sleepy,
    wake,
    preparing,
    writing,
    organizing,
    permissionWait,
    completed,
    failed,
};
template <>
struct RawValues<OrvelMotionPose> {
    static constexpr std::array texts{"breathing",      "blankStare", "adjustBadge", "inspectFolder", "yawn",
                                      "sleepy",         "wake",       "preparing",   "writing",       "organizing",
                                      "permissionWait", "completed",  "failed"};
};

/// How a still picture is bent a little, so that it seems alive: scaled about the character's foot, turned about what
/// it holds, then moved. Anchors are parts of the picture's width and height, the offset is in points.
struct OrvelMotionTransform {
    static constexpr QPointF personAnchor{0.5, 0.98};

    double scaleX = 1;
    double scaleY = 1;
    double rotationDegrees = 0;
    QPointF offset;
    std::optional<QPointF> objectAnchor;

    bool operator==(const OrvelMotionTransform&) const = default;
};

/// The still pictures of one character, and how they move.
struct OrvelMotionManifest {
    struct PoseSpec {
        double duration = 0;  ///< in seconds
        bool loops = false;
        OrvelMotionPose reduceMotionFallback{};
        std::optional<QPointF> objectAnchor;
    };

    AppPersona persona{};

    QString fallbackAssetName() const { return assetName(persona, QStringLiteral("OrvelCompanion")); }
    QString recordingBadgeBaseAssetName() const {
        return assetName(persona, QStringLiteral("OrvelRecordingBadgeBase"));
    }
    /// Without a pose, the character just stands there. It need not exist.
    QString preferredAssetName(std::optional<OrvelMotionPose> pose, bool reduceMotion) const;

    static PoseSpec spec(OrvelMotionPose pose);
    /// So many seconds after the pose began.
    static OrvelMotionTransform transform(OrvelMotionPose pose, double elapsed);
};

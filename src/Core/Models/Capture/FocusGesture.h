#pragma once

#include "Core/Models/Capture/ScreenObservation.h"

#include <QPointF>
#include <QRectF>

enum class FocusGestureKind {
    point,   ///< the pointer stayed where it was
    region,  ///< its way outlines an area
};

template <>
struct RawValues<FocusGestureKind> {
    static constexpr std::array texts{"point", "region"};
};

/// One completed gesture with which the user marks something on the screen.
/// Coordinates are global: from the top left corner of the main display, y growing downwards.
struct FocusGesture {
    QUuid id;
    FocusGestureKind kind{};
    quint32 displayID = 0;  ///< where the gesture began
    QRectF displayBounds;
    std::vector<QPointF> points;
    quint64 startedAtNanoseconds = 0;  ///< on the monotonic clock, as the input events report it
    quint64 endedAtNanoseconds = 0;
    std::optional<qint32> originProcessIdentifier;  ///< the application in front when the gesture began
    std::optional<QString> originBundleIdentifier;

    bool operator==(const FocusGesture&) const = default;
};

/// The pictures captured for one focus marker. Paths are relative to the session folder.
struct FocusCaptureAssets {
    std::optional<QString> originalRelativePath;
    std::optional<QString> annotatedRelativePath;  ///< the same picture with the marker drawn on it
    std::optional<QString> cropRelativePath;
    std::vector<QString> assetRefs;
    std::optional<qint64> screenCapturedAtMs;
    ScreenObservationFreshness freshness{};
    std::optional<QString> errorMessage;

    /// What the record of the missing evidence says; nothing when the picture is fresh.
    std::optional<QString> screenEvidenceGapDetail() const;

    bool operator==(const FocusCaptureAssets&) const = default;
};

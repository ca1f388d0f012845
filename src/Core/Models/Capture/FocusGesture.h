#pragma once

#include "Core/Error.h"
#include "Core/Text/RawValue.h"

#include <QPointF>
#include <QRectF>
#include <QUuid>

#include <vector>

/// How current a picture of the screen is.
enum class ScreenObservationFreshness {
    fresh,
    staleFallback,  ///< no new picture could be taken; an earlier one stands in
    unavailable,
};

template <>
struct RawValues<ScreenObservationFreshness> {
    static constexpr std::array texts{"fresh", "stale-fallback", "unavailable"};
};

/// What came of looking at the screen once.
struct ScreenObservationResult {
    std::optional<QUuid> eventID;
    std::vector<QString> assetRefs;  ///< produced or used again
    ScreenObservationFreshness freshness{};
    std::optional<QString> errorMessage;  ///< why it is not fresh

    bool operator==(const ScreenObservationResult&) const = default;
};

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
    quint32 originWindowID = 0;  ///< its window in front

    /// The place that is meant: the middle of what a line goes around, the tip of an arrow, and for any other line
    /// where most of it is. (0, 0) without points.
    QPointF target() const;
    /// What a line goes around; empty for all others.
    QRectF surrounded() const;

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

/// Another application came to the front while the evidence of a focus marker was being captured.
class FocusCaptureError final : public Error {
  public:
    FocusCaptureError();
};

#pragma once

#include "Capture/Accessibility/AccessibilityReadResult.h"
#include "Core/Models/Capture/CaptureSessionResult.h"
#include "Core/Protocols/CaptureSessionContext.h"

#include <QRectF>
#include <QString>

#include <optional>

/// The application in which the user made a marker.
struct FocusCaptureOrigin {
    qint32 processIdentifier = 0;
    std::optional<QString> bundleIdentifier;
    std::optional<QString> contextRef;  ///< the newest ContextSnapshot of this application

    bool operator==(const FocusCaptureOrigin&) const = default;
};

/// Where the user made a marker on the desktop.
struct MarkedPlace {
    QPointF point;      ///< that is meant
    QRectF surrounded;  ///< what the line goes around, if it does
};

/// What came of asking for the element at a marker.
struct AccessibilityCaptureOutcome {
    std::optional<CapturedAsset> asset;
    AccessibilityReadStatus status{};
    std::optional<QString> detail;  ///< why there is none
    std::optional<QString> role;    ///< such as "table cell"
    /// Its label, such as "C4", or "A3:E7" for all surrounded cells; never what it contains.
    std::optional<QString> name;
    /// The window in which the marker lies and whose it is, when the user was working in another one.
    std::optional<QString> window;
    std::optional<QString> application;

    bool operator==(const AccessibilityCaptureOutcome&) const = default;
};

/// The elements of the interface that the user marks, as a recording asks for them.
class AccessibilityCollector {
  public:
    virtual ~AccessibilityCollector() = default;

    /// Describes the element at this place of the desktop. Never throws, and keeps a time limit of its own.
    virtual Async<AccessibilityCaptureOutcome> capture(MarkedPlace place, CaptureSessionContext context,
                                                       QUuid sourceEventID, FocusCaptureOrigin origin) = 0;

    virtual std::vector<CapturedAsset> assets() const = 0;
};

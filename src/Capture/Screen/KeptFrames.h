#pragma once

#include "Capture/Screen/CanonicalFrames.h"

#include <QStringList>

/// A display's latest frame, and the picture in the session folder that shows it.
struct KeptFrame {
    quint32 displayID = 0;
    qint64 offsetMs = 0;
    std::optional<MaterializedFrame> keyframe;
    QString error;  ///< why there is no keyframe

    /// As events list it.
    JSONValue::Object payload() const;
};

/// All latest frames with their keyframes, in the order of the displays.
struct KeptFrames {
    std::vector<KeptFrame> frames;

    std::vector<QString> assetRefs() const;
    /// For people, one for each display without a keyframe.
    QStringList errors() const;
};

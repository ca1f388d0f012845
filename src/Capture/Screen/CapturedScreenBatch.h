#pragma once

#include "Capture/Screen/LocalScreenOCRResult.h"
#include "Capture/Screen/ScreenPerceptualSignature.h"

#include <QImage>
#include <QRectF>

#include <chrono>

/// One picture of one display.
struct BufferedFrame {
    QRectF displayBounds;  ///< on the desktop
    qint64 offsetMs = 0;   ///< in the recording
    QImage image;
    QByteArray png;  ///< the image as a file; empty until somebody is about to keep it
    ScreenPerceptualSignature signature;
    std::optional<LocalScreenOCRResult> ocr;  ///< absent as long as there is no recogniser

    quint32 displayID() const { return signature.displayID; }
};

/// What all displays showed at one moment.
struct CapturedScreenBatch {
    std::chrono::nanoseconds takenAt{};  ///< on the monotonic clock
    std::vector<BufferedFrame> frames;
    bool privacySuppressed = false;  ///< there was something that must not be recorded, so there are no frames
};

#pragma once

#include "Capture/Screen/LocalScreenOCRResult.h"
#include "Capture/Screen/ScreenPerceptualSignature.h"
#include "Core/Async/Async.h"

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
    quint32 windowInFront = 0;                ///< 0 when it changed just then, and when there was none
    bool showsOfferedWords = false;           ///< of an input method; none of them is written yet
    QRect pointer;                            ///< what it covers of the desktop
    std::optional<LocalScreenOCRResult> ocr;  ///< absent as long as there is no recogniser

    quint32 displayID() const { return signature.displayID; }
};

/// What all displays showed at one moment.
struct CapturedScreenBatch {
    std::chrono::nanoseconds takenAt{};  ///< on the monotonic clock
    std::vector<BufferedFrame> frames;
    bool privacySuppressed = false;  ///< there was something that must not be recorded, so there are no frames
    /// The desktop drew windows elsewhere than at their places, where none can be left out, so there are no frames.
    bool isRearranged = false;
};

/// Takes the pictures of a recording. An interface, so that tests decide what there is to see. For the interface
/// thread.
class ScreenCamera {
  public:
    ScreenCamera() = default;
    ScreenCamera(const ScreenCamera&) = delete;
    ScreenCamera& operator=(const ScreenCamera&) = delete;
    virtual ~ScreenCamera() = default;

    /// Whether there is a display that can be read. Throws what prevents that.
    virtual Async<bool> probe() = 0;

    /// Pictures without this application and without password managers, and all that they are compared by. A batch is
    /// withheld while a password manager is in front, may still be fading out or may be seen in miniature, when it
    /// can't be told which windows are one's, and while the user chooses a window in a view of all.
    virtual Async<CapturedScreenBatch> captureScreenBatch(ScreenSignalsByDisplay signals) = 0;

    /// The application the user works in.
    virtual std::optional<qint32> frontmostProcessIdentifier() const = 0;
};

#pragma once

#include "Capture/Screen/ScreenCamera.h"
#include "Core/Models/Capture/CaptureSessionResult.h"
#include "Core/Models/Capture/FocusGesture.h"

/// What the pictures of one marker are made of.
struct FocusAssets {
    QString sessionFolder;
    int index = 0;         ///< of the files: 1, 2, 3 …
    int markerNumber = 0;  ///< that the user sees
    FocusGesture gesture;
    BufferedFrame frame;
    QString keyframeID;  ///< the asset that shows the frame as it was
    QUuid sourceEventID;

    /// Writes the frame with the marker drawn on it, then the surroundings of the marker, unless it lies outside the
    /// display. Blocks for some milliseconds, on any thread. Throws FileError.
    std::vector<CapturedAsset> write() const;

  private:
    CapturedAsset write(const QImage& image, const QString& folder, const QString& kind, const QString& suffix) const;
};

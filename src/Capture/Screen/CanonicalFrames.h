#pragma once

#include "Capture/Screen/ScreenCamera.h"
#include "Capture/Screen/ScreenSimilarityClassifier.h"
#include "Core/Models/Capture/CaptureSessionResult.h"

/// A picture in the session folder.
struct CanonicalFrameReference {
    QString id;            ///< of its asset
    QString relativePath;  ///< inside the session folder
};

/// What became of a frame that is to be kept.
struct MaterializedFrame {
    CanonicalFrameReference reference;
    bool reusedAsset = false;
    QString reuseMethod;
    std::optional<ScreenSimilarityDecision> similarityDecision;  ///< when it was compared with an earlier picture
};

/// The pictures of the screen that a recording keeps: one file for each state of a display, however often it is seen.
class CanonicalFrames {
  public:
    /// The list gets an asset for every file that is written.
    CanonicalFrames(const ScreenCapturePolicy& policy, QString sessionFolder, std::vector<CapturedAsset>& assets)
        : policy_(policy), sessionFolder_(std::move(sessionFolder)), assets_(assets) {}

    /// Finds the file that shows the frame, or writes one. Throws FileError; the next attempt gets another name.
    MaterializedFrame materialize(const BufferedFrame& frame);

    /// The file that materialize() would find.
    std::optional<CanonicalFrameReference> reusableReference(const ScreenPerceptualSignature& signature) const;

    /// The display is gone: only the very same pixels will find its pictures again.
    void forgetLikenesses(quint32 displayID);

  private:
    struct Keyframe {
        CanonicalFrameReference reference;
        ScreenPerceptualSignature signature;
    };
    /// A display, and the fingerprint of its pixels or of the window in front.
    using Identity = std::pair<quint32, QString>;

    const Keyframe* candidateFor(const ScreenPerceptualSignature& signature) const;
    void offerToSimilarFrames(Keyframe keyframe, const ScreenSemanticSignals& signals);
    Keyframe write(const BufferedFrame& frame);

    const ScreenCapturePolicy& policy_;
    const QString sessionFolder_;
    std::vector<CapturedAsset>& assets_;
    int canonicalFrameIndex_ = 0;
    std::map<Identity, Keyframe> byPixels_;
    std::map<Identity, Keyframe> byWindow_;  ///< the latest of each
};

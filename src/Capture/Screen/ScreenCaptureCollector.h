#pragma once

#include "Capture/Screen/ScreenCamera.h"
#include "Capture/Screen/ScreenCollector.h"
#include "Capture/Screen/ScreenHeartbeats.h"
#include "Capture/Screen/SharedCapture.h"
#include "Capture/Screen/TypedPictures.h"
#include "Core/Error.h"
#include "Core/Models/Capture/CaptureSessionState.h"

/// The desktop did not deliver its pictures in time.
class ScreenCaptureDeadlineError final : public Error {
  public:
    explicit ScreenCaptureDeadlineError(qint64 milliseconds);

    /// What the events of the recording tell of it.
    QString evidence() const;

  private:
    qint64 milliseconds_;
};

/// Looks at all displays once a second, and whenever somebody wants to see them now. What it sees is kept as
/// ScreenFrames decides; events tell of it.
class ScreenCaptureCollector final : public ScreenCollector {
  public:
    using FailureHandler = std::function<void(CaptureFailure)>;

    /// The handler is called when three regular looks in a row have failed. They go on all the same.
    ScreenCaptureCollector(Clock& clock, ScreenCapturePolicy policy, FailureHandler failureHandler,
                           std::unique_ptr<ScreenCamera> camera);

    Async<CollectorReadiness> prepare() override;
    /// Throws FileError, or why the screen could not be seen: an Error of the camera or a ScreenCaptureDeadlineError.
    Async<> start(CaptureSessionContext context) override;
    Async<> stop() override;

    Async<ScreenObservationResult> captureObservation(QString reason) override;
    Async<ScreenObservationResult> captureKeyPress(QString reason) override;
    ScreenChange changeFromNow() override;
    void noteWindowSwitch(ObservedKey key) override;
    void noteChoice() override;
    void noteWords(bool areOffered) override;
    Async<std::vector<QString>> keepLastLook(quint32 window) override;
    Async<ScreenObservationResult> finish(QString reason) override;
    /// Throws FileError too.
    Async<FocusCaptureAssets> captureFocusAssets(FocusGesture gesture, int markerNumber,
                                                 qint32 expectedProcessIdentifier, QUuid sourceEventID) override;

    void setSemanticSignals(ScreenSignalsByDisplay signals) override { semanticSignals_ = std::move(signals); }
    std::vector<CapturedAsset> capturedAssets() const override { return capturedAssets_; }

  private:
    struct Recording {
        Recording(const ScreenCapturePolicy& policy, CaptureSessionContext context, std::vector<CapturedAsset>& assets)
            : context(std::move(context)),
              frames(policy, this->context, assets),
              heartbeats(policy, *this->context.recorder, frames),
              typed(*this->context.recorder) {}

        CaptureSessionContext context;
        ScreenFrames frames;
        ScreenHeartbeats heartbeats;
        TypedPictures typed;
    };

    Async<> sample();
    Async<> lookOnce();
    Async<> lookAtChoice();
    Async<> lookAtWrittenWord();
    Async<CapturedScreenBatch> photograph();
    Async<> captureAllDisplays(bool heartbeatEligible);
    Async<> endSampling();
    using LastLooks = std::vector<ScreenFrames::LastLook>;
    LastLooks lastLooks(quint32 window) const;
    Async<std::optional<QString>> takeFreshFrames();
    Async<ScreenObservationResult> captureKeyPress(QString reason, LastLooks before);
    Async<std::vector<QString>> captureChange(QString reason, std::optional<RaisingClick> click, LastLooks before);
    Async<std::vector<QString>> keep(LastLooks looks);
    ScreenObservationResult recordObservation(const QString& reason, const std::optional<QString>& captureError);
    CanonicalFrameReference keepForMarker(const BufferedFrame& frame, bool isFresh);
    void requireInFront(qint32 processIdentifier) const;

    Clock& clock_;
    const ScreenCapturePolicy policy_;
    const FailureHandler failureHandler_;
    const std::unique_ptr<ScreenCamera> camera_;

    std::vector<CapturedAsset> capturedAssets_;
    std::unique_ptr<Recording> recording_;
    ScreenSignalsByDisplay semanticSignals_;
    bool isRearranged_ = false;     ///< so there was no picture when it was last looked for
    bool areWordsOffered_ = false;  ///< until they are gone from the screen too
    int focusIndex_ = 0;
    int choices_ = 0;  ///< keys that may have chosen something
    SharedCapture captures_;
    AsyncScope sampling_;
    AsyncScope writtenWord_;
};

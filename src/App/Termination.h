#pragma once

#include "App/Packaging/CaptureProcessing.h"
#include "App/Recording/NamingFlow.h"
#include "App/Recording/RecordingFlow.h"

/// Brings the application to rest before it quits, so that no recording, bundle or task is lost. For the interface
/// thread.
class Termination {
  public:
    Termination(Activity& activity, Notices& notices, RecordingFlow& recording, NamingFlow& naming,
                CaptureProcessing& processing, SemanticOrganizer& organizer);

    /// Stops what can be stopped and waits for the rest, as long as it takes. False when the application must go on;
    /// the user knows the reason then, and may decide to `quit` all the same.
    Async<bool> prepareForTermination(std::function<void()> quit);

  private:
    Activity& activity_;
    Notices& notices_;
    RecordingFlow& recording_;
    NamingFlow& naming_;
    CaptureProcessing& processing_;
    SemanticOrganizer& organizer_;
    bool isLossAccepted_ = false;
};

#pragma once

#include "Capture/Accessibility/AccessibilityCollector.h"
#include "Capture/Accessibility/QuestionTime.h"
#include "Capture/Audio/AudioCollector.h"
#include "Capture/Clipboard/ClipboardCollector.h"
#include "Capture/Context/ContextCollector.h"
#include "Capture/Markers/FocusEventTap.h"
#include "Capture/Markers/FocusOverlay.h"
#include "Capture/Screen/ScreenCollector.h"
#include "Capture/Sentinel/LiveContextSentinelCoordinator.h"

class SessionFailures;

/// What the equipment tells its recording. All are called on the interface thread.
struct SessionHandlers {
    std::function<void(CaptureFailure)> coreFailure;      ///< without this channel a recording is worth nothing
    std::function<void(CaptureFailure)> optionalFailure;  ///< the recording goes on without this channel
    std::function<void(float)> level;                     ///< how loud the microphone is, from 0 to 1
};

/// Everything that one recording gathers its evidence with. Each member may use those before it.
struct SessionEquipment {
    std::shared_ptr<QuestionTime> questionTime;  ///< for asking other programs
    std::unique_ptr<ScreenCollector> screen;
    std::unique_ptr<AudioCollector> audio;
    std::unique_ptr<LiveContextSentinelCoordinator> sentinel;
    std::unique_ptr<ContextCollector> context;
    std::unique_ptr<ClipboardCollector> clipboard;
    std::unique_ptr<CaptureCollector> interaction;
    std::unique_ptr<AccessibilityCollector> accessibility;
    std::unique_ptr<TranscriptionEngine> transcription;
    std::unique_ptr<FocusEventTap> focusTap;
    std::unique_ptr<FocusOverlay> overlay;

    /// Stops all but the screen and the markers, those first that feed the others. None that fails keeps the rest from
    /// being stopped.
    Async<> stopCollecting(SessionFailures& failures) const;
};

/// Builds the equipment of a new recording.
using EquipmentMaker = std::function<SessionEquipment(SessionHandlers)>;

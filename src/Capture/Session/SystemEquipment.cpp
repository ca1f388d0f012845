#include "Capture/Session/SystemEquipment.h"

#include "Capture/Accessibility/AccessibilitySnapshotCollector.h"
#include "Capture/Accessibility/ClickedElements.h"
#include "Capture/Audio/AudioCaptureCollector.h"
#include "Capture/Clipboard/ClipboardCaptureCollector.h"
#include "Capture/Context/ActivityContextCollector.h"
#include "Capture/Interaction/InteractionCaptureCollector.h"
#include "Capture/Markers/FocusEventTapController.h"
#include "Capture/Markers/FocusOverlayController.h"
#include "Capture/Screen/DesktopCamera.h"
#include "Capture/Screen/ScreenCaptureCollector.h"
#include "Capture/Screen/ScreenSemanticSignalBridge.h"
#include "Capture/Transcription/DeferredFileTranscriptionEngine.h"
#include "Platform/DisplacedWindows.h"
#include "Platform/Displays.h"
#include "Platform/InstalledApplications.h"
#include "Platform/RunningApplications.h"

#include <QDir>

SessionEquipment makeSystemEquipment(Clock& clock, const SessionHandlers& handlers) {
    SessionEquipment equipment;
    const auto applications = std::make_shared<RunningApplications>();
    auto camera = std::make_unique<DesktopCamera>(
        clock, ScreenCapturePolicy(), ScreenGrabber::ofDesktop(),
        DesktopCamera::Surroundings{
            .front = [applications] { return DesktopCamera::Front::of(*applications); },
            .mayDisplaceWindows = [displaced = std::make_shared<DisplacedWindows>()] { return displaced->mayBeSeen(); },
        });
    QObject::connect(applications.get(), &RunningApplications::activated, camera.get(), &DesktopCamera::noteActivation);
    equipment.screen =
        std::make_unique<ScreenCaptureCollector>(clock, ScreenCapturePolicy(), handlers.coreFailure, std::move(camera));
    equipment.audio =
        std::make_unique<AudioCaptureCollector>(clock, handlers.level, handlers.coreFailure, handlers.optionalFailure);

    const auto bridge = std::make_shared<ScreenSemanticSignalBridge>(*equipment.screen);
    const KeyframeProvider keyframes = [bridge](QString reason) { return bridge->captureKeyframes(std::move(reason)); };
    const KeyframeProvider keyPress = [bridge](QString reason) { return bridge->captureKeyPress(std::move(reason)); };
    const LastLookProvider lastLook = [&screen = *equipment.screen](quint32 window) {
        return screen.keepLastLook(window);
    };
    equipment.sentinel = std::make_unique<LiveContextSentinelCoordinator>(clock, keyframes);
    const SentinelObserver sentinel = [&coordinator = *equipment.sentinel](SentinelObservation observation) {
        coordinator.observe(std::move(observation));
    };
    const auto questionTime = std::make_shared<QuestionTime>(clock);
    equipment.questionTime = questionTime;
    const std::shared_ptr<InputTap> input = InputTap::ofDesktop();
    const auto lastTyping = [input] { return input->lastTyping(); };
    const std::shared_ptr<FilledFields> filledFields =
        FilledFields::ofDesktop(clock, applications, questionTime, lastTyping);
    const auto takeTyping = [input, filledFields](quint32 window) {
        return filledFields->fieldOf(input->takeTyping(window), window);
    };
    equipment.context = std::make_unique<ActivityContextCollector>(clock, applications, questionTime, keyframes,
                                                                   lastLook, takeTyping, sentinel);
    bridge->follow(*equipment.context);
    const auto foreground = [applications] {
        using Foreground = ClipboardCaptureCollector::Foreground;
        const auto window = applications->frontmostWindow();
        return window ? std::optional(Foreground{window->id, applications->ownerOf(*window)}) : std::nullopt;
    };
    auto clipboardCollector =
        std::make_unique<ClipboardCaptureCollector>(clock, keyframes, *equipment.context, foreground, sentinel);
    const ClipboardCaptureCollector& clipboard = *clipboardCollector;
    equipment.clipboard = std::move(clipboardCollector);

    const DisplayLookup displayContaining = [displays = std::make_shared<const Displays>()](QPointF point) {
        return displays->containing(point);
    };
    equipment.interaction = std::make_unique<InteractionCaptureCollector>(
        clock, input,
        InteractionCaptureCollector::Surroundings{
            .keyframes = keyframes,
            .keyPress = keyPress,
            .changeFromNow = [&screen = *equipment.screen] { return screen.changeFromNow(); },
            .noteWords = [&screen = *equipment.screen](bool areOffered) { screen.noteWords(areOffered); },
            .noteWindowSwitch = [&screen = *equipment.screen](ObservedKey key) { screen.noteWindowSwitch(key); },
            .noteChoice = [&screen = *equipment.screen] { screen.noteChoice(); },
            .context = *equipment.context,
            .sentinel = sentinel,
            .displayContaining = displayContaining,
            .clickedElements = ClickedElements::ofDesktop(clock, applications, questionTime, lastTyping),
            .filledFields = filledFields,
            .pastedFolder = [&clipboard] { return clipboard.pastedFolder(); },
            .dropFolder =
                [](const QString& program, const QString& name, Date since) {
                    return InstalledApplications::isFileManager(program)
                               ? folderOfNewcomer(name, since, QDir::homePath())
                               : std::nullopt;
                },
            .isPanel = [applications](quint32 window) { return applications->isPanel(window); },
        });
    equipment.focusTap = std::make_unique<FocusEventTapController>(input, displayContaining);
    equipment.overlay = std::make_unique<FocusOverlayController>(clock);

    equipment.accessibility = std::make_unique<AccessibilitySnapshotCollector>(clock, applications, questionTime);
    equipment.transcription = std::make_unique<DeferredFileTranscriptionEngine>();
    return equipment;
}

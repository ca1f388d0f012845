#include "UI/Shell/OrvelCompanionSceneAnchor.h"

#include "App/AppModel.h"
#include "Core/Text/AppText.h"
#include "Style/ScreenReader.h"
#include "Style/UserHands.h"
#include "UI/Windows.h"

namespace {

bool isPackagingInForeground(const Activity& activity) {
    return activity.isFinishing() || (activity.isPackaging() && !activity.isBackgroundWorking());
}

}  // namespace

OrvelCompanionSceneAnchor::OrvelCompanionSceneAnchor(AppModel& model, Windows& windows)
    : model_(model), windows_(windows), state_(read()) {
    const auto follow = [this](auto* flow, auto signal) {
        connect(flow, signal, this, &OrvelCompanionSceneAnchor::askForPass);
    };
    follow(model.activity(), &Activity::changed);
    follow(model.notices(), &Notices::changed);
    follow(model.welcomeTour(), &WelcomeTour::changed);
    follow(model.permissions(), &PermissionSetup::isShowingOnboardingChanged);
    follow(model.permissions(), &PermissionSetup::permissionsChanged);
    follow(model.recording(), &RecordingFlow::isShowingStrongUpdateReminderChanged);
    follow(model.aiDataSharingConsent(), &AIDataSharingConsentController::questionChanged);
    follow(&model, &AppModel::bootstrapped);
    follow(&model, &AppModel::personaChanged);
    follow(&windows.navigation(), &OrvelWorkbenchNavigation::isWorkbenchPresentedChanged);
    follow(&windows.navigation(), &OrvelWorkbenchNavigation::isIntroductionPresentedChanged);
    follow(&windows.presence(), &OrvelPresenceCoordinator::surfaceChanged);
    follow(model.recording(), &RecordingFlow::elapsedMillisecondsChanged);
    follow(&UserHands::shared(), &UserHands::changed);
    connect(model.processing(), &CaptureProcessing::completed, this, [this](const QUuid& taskID) {
        completion_ = taskID;
        dismissedDesktopBubbleIDs_.erase(taskID);
        askForPass();
    });

    connect(model.naming(), &NamingFlow::called, this, [this] { windows_.ask(); });

    const DesktopCharacter& character = windows.character();
    connect(&character, &DesktopCharacter::notebookPressed, this, [this] { windows_.showWorkBundles(); });
    connect(&character, &DesktopCharacter::badgePressed, this, [this] { windows_.openIntroduction(); });
    connect(&character, &DesktopCharacter::statusPressed, this, [this] { windows_.showWorkBundles(); });
    connect(&character, &DesktopCharacter::finishPressed, this, [this] {
        if (model_.activity()->isRecording()) model_.recording()->toggleSession();
    });
    connect(&character, &DesktopCharacter::bubbleDismissed, this, [this](const QUuid& id) {
        dismissedDesktopBubbleIDs_.insert(id);
        askForPass();
    });
}

OrvelCompanionSceneAnchor::State OrvelCompanionSceneAnchor::read() const {
    const Activity& activity = *model_.activity();
    const PermissionSetup& permissions = *model_.permissions();
    return {
        .hasOpenWindow = windows_.hasOpenWindow(),
        .isPreparing = activity.isPreparing(),
        .isCountingDown = activity.state().recording == RecordingPhase::countingDown,
        .isRecording = activity.isRecording(),
        .isAwaitingTaskName = activity.isAwaitingTaskName(),
        .notice = model_.notices()->id(),
        .isFirstMeeting = model_.welcomeTour()->isPending(),
        .isSetupRequired = permissions.isShowingOnboarding() && !permissions.hasCorePermissions() &&
                           activity.state().recording == RecordingPhase::idle,
        .isAskingAboutUpdate = model_.recording()->isShowingStrongUpdateReminder(),
        .isAskingToShare =
            model_.aiDataSharingConsent()->isAsking() && activity.state().recording == RecordingPhase::idle,
    };
}

void OrvelCompanionSceneAnchor::react(const State& last, const State& now) {
    const auto became = [&](bool State::* value) { return now.*value && !(last.*value); };

    if (last.isFirstMeeting && !now.isFirstMeeting) windows_.endFirstMeeting();
    // Before the microphone opens: a screen reader says aloud what is then in front.
    if (became(&State::isCountingDown)) windows_.makeWayEarly();
    if (last.isPreparing && !now.isPreparing && !now.isRecording) windows_.comeBack();
    if (became(&State::isRecording)) windows_.makeWay();
    if (became(&State::isAwaitingTaskName)) model_.naming()->isCalled() ? windows_.ask() : windows_.showStatus();
    if (now.notice != last.notice && !now.notice.isNull())
        model_.notices()->isAboutEdits() ? windows_.openTaskLibrary() : windows_.showStatus();
    if (became(&State::isSetupRequired)) windows_.showRequiredSetup();
    if (became(&State::isAskingAboutUpdate)) windows_.ask();
    if (became(&State::isAskingToShare)) windows_.showStatus();
    showCharacter();
    if (!last.hasOpenWindow || now.hasOpenWindow || now.isRecording) return;
    // Nothing would be left by which the user finds the application again.
    if (!windows_.canBeReopened()) return model_.quit();
    if (now.isPreparing) return;  // it makes way for a recording
    ScreenReader::say(AppText::bilingual(u"窗口已关闭，岚序还在运行。再次启动岚序，窗口就会回来。",
                                         u"The window is closed, and Pemble goes on running. Start Pemble again to "
                                         u"bring it back."));
}

void OrvelCompanionSceneAnchor::showCharacter() {
    const Activity& activity = *model_.activity();
    const OrvelWorkbenchNavigation& navigation = windows_.navigation();
    OrvelPresenceCoordinator& presence = windows_.presence();
    presence.update({
        .isRecording = activity.isRecording(),
        // Closed, it must be found again: by the character on the desktop.
        .isWelcomeTourRequested = model_.welcomeTour()->isPending() && Windows::hasOpenWindow(),
        .isPreparing = activity.isPreparing(),
        .isPackaging = isPackagingInForeground(activity),
        .isAwaitingTaskName = activity.isAwaitingTaskName(),
        .isWorkbenchPresented = navigation.isWorkbenchPresented(),
        .isIntroductionPresented = navigation.isIntroductionPresented(),
    });
    if (navigation.isWorkbenchPresented() || activity.isRecording()) completion_ = {};
    const bool isAtEdge = presence.surface() == OrvelPresenceSurface::edgeRecordingBadge;
    if (!isAtEdge && presence.surface() != OrvelPresenceSurface::desktopCompanion) return windows_.character().hide();
    // It would only flash up: that window has a place for it.
    if (!isAtEdge && windows_.isMainWindowArriving()) return;
    OrvelCompanionContent content = presentation().content();
    content.isBubbleDismissed = dismissedDesktopBubbleIDs_.contains(content.bubbleID);
    windows_.character().show(AppText::currentPersona(), content, isAtEdge);
}

OrvelCompanionPresentation OrvelCompanionSceneAnchor::presentation() const {
    const Activity& activity = *model_.activity();
    const Notices& notices = *model_.notices();
    OrvelCompanionPresentation presentation{
        .hasResolvedInitialPresentation = model_.hasResolvedInitialPresentation(),
        .isAwaitingTaskName = activity.isAwaitingTaskName(),
        .isPackaging = isPackagingInForeground(activity),
        .isPreparing = activity.isPreparing(),
        .isRecording = activity.isRecording(),
        .elapsedMilliseconds = model_.recording()->elapsedMilliseconds(),
        .packagingProgress = model_.processing()->progress(),
        .completion = completion_,
        .missingPermissions = model_.permissions()->missingCount(),
    };
    if (notices.isShown()) {
        presentation.notice = {notices.id(), notices.title(), notices.message(), notices.showsDesktopBubble()};
    }
    return presentation;
}

void OrvelCompanionSceneAnchor::askForPass() {
    if (std::exchange(isPassAwaited_, true)) return;
    QMetaObject::invokeMethod(this, &OrvelCompanionSceneAnchor::pass, Qt::QueuedConnection);
}

void OrvelCompanionSceneAnchor::pass() {
    isPassAwaited_ = false;
    // The user wants to quit. What happens meanwhile is shown if the application has to go on.
    if (model_.activity()->isTerminating()) return;
    // Without its windows the application seems closed, and the character would come into the picture.
    if (model_.activity()->state().isCapturingSupplementScreenshot) return;
    State now = read();
    if (UserHands::shared().areBusy()) {
        // What the user has not called waits until then, as if it were not yet there.
        if (!model_.notices()->isAboutEdits()) now.notice = state_.notice;
        now.isAskingToShare = now.isAskingToShare && state_.isAskingToShare;
        if (!model_.naming()->isCalled()) now.isAwaitingTaskName = now.isAwaitingTaskName && state_.isAwaitingTaskName;
    }
    const State last = std::exchange(state_, now);
    react(last, state_);
}

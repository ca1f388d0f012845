#include "UI/Shell/OrvelCompanionSceneAnchor.h"

#include "App/AppModel.h"
#include "UI/Windows.h"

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
    follow(model.aiDataSharingConsent(), &AIDataSharingConsentController::questionChanged);
}

OrvelCompanionSceneAnchor::State OrvelCompanionSceneAnchor::read() const {
    const Activity& activity = *model_.activity();
    const PermissionSetup& permissions = *model_.permissions();
    return {
        .isRecording = activity.isRecording(),
        .isAwaitingTaskName = activity.isAwaitingTaskName(),
        .notice = model_.notices()->id(),
        .isFirstMeeting = model_.welcomeTour()->isPending(),
        .isSetupRequired = permissions.isShowingOnboarding() && !permissions.hasCorePermissions() &&
                           activity.state().recording == RecordingPhase::idle,
        .isAskingToShare =
            model_.aiDataSharingConsent()->isAsking() && activity.state().recording == RecordingPhase::idle,
    };
}

void OrvelCompanionSceneAnchor::react(const State& last, const State& now) {
    const auto became = [&](bool State::* value) { return now.*value && !(last.*value); };

    if (last.isFirstMeeting && !now.isFirstMeeting) windows_.endFirstMeeting();
    if (became(&State::isRecording)) windows_.makeWay();
    if (became(&State::isAwaitingTaskName)) windows_.showWorkBundles();
    if (now.notice != last.notice && !now.notice.isNull()) windows_.showStatus();
    if (became(&State::isSetupRequired)) windows_.showRequiredSetup();
    if (became(&State::isAskingToShare)) windows_.openTaskLibrary();
}

void OrvelCompanionSceneAnchor::askForPass() {
    if (std::exchange(isPassAwaited_, true)) return;
    QMetaObject::invokeMethod(this, &OrvelCompanionSceneAnchor::pass, Qt::QueuedConnection);
}

void OrvelCompanionSceneAnchor::pass() {
    isPassAwaited_ = false;
    // The user wants to quit. What happens meanwhile is shown if the application has to go on.
    if (model_.activity()->isTerminating()) return;
    const State last = std::exchange(state_, read());
    react(last, state_);
}

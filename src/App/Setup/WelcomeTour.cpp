#include "App/Setup/WelcomeTour.h"

#include "Core/Text/AppText.h"

namespace {

using Step = WelcomeTour::AppWelcomeTourStep;

const QString pendingStepKey = QStringLiteral("brivanta.welcomeTour.pendingStep");
const QString permissionsStep = QStringLiteral("permissions");
const QString deferredKey = QStringLiteral("brivanta.permissionSetupDeferred.v1");
const QString onboardingCompletedKey = QStringLiteral("brivanta.onboardingCompleted.v1");

}  // namespace

WelcomeTour::WelcomeTour(Settings& settings, PermissionSetup& permissions, Notices& notices, const Activity& activity)
    : settings_(settings), permissions_(permissions), notices_(notices), activity_(activity) {
    // Whoever had settings is not new, whatever could still be read of them.
    if (settings.damagedFile() && !isOver()) ignoringErrors([&] { settings.set(completedVersionKey, qint64(1)); });
    if (isOver()) {
        step_ = Step::None;
    } else if (settings.value<QString>(pendingStepKey) == permissionsStep) {
        step_ = Step::Permissions;
    }
    connect(&permissions, &PermissionSetup::refreshed, this, &WelcomeTour::followRefresh);
}

bool WelcomeTour::isOver() const { return settings_.value<qint64>(completedVersionKey).value_or(0) > 0; }

/// What was put off comes back only after everything was there once. A recording that lacks only a microphone asks for
/// it; until then nobody needs one.
void WelcomeTour::followRefresh() {
    if (permissions_.hasCorePermissions()) {
        if (settings_.value<bool>(deferredKey)) ignoringErrors([this] { settings_.remove(deferredKey); });
    } else if (!permissions_.hasLastingPermissions() && isOver() && !activity_.needsTerminationPreparation() &&
               !settings_.value<bool>(deferredKey).value_or(false)) {
        permissions_.setShowingOnboarding(true);
    }
}

void WelcomeTour::advanceWelcomeTourToPermissions() {
    if (step_ != Step::Introduction) return;
    // When it can't be kept, the next start begins with the first page again: no harm.
    ignoringErrors([this] { settings_.set(pendingStepKey, permissionsStep); });
    notices_.dismiss();
    permissions_.setShowingOnboarding(false);
    step_ = Step::Permissions;
    Q_EMIT changed();
}

void WelcomeTour::completeWelcomeTourAfterPermissionRefresh() {
    if (step_ != Step::Permissions || isCompleting_) return;
    isCompleting_ = true;
    Q_EMIT changed();
    work_.start(complete());
}

Async<> WelcomeTour::complete() {
    co_await permissions_.refreshPermissions();
    isCompleting_ = false;
    if (permissions_.hasCorePermissions()) {
        end(false);
    } else {
        Q_EMIT changed();
    }
}

void WelcomeTour::deferWelcomeTourPermissionSetup() {
    if (step_ != Step::Permissions || isCompleting_ || !permissions_.canRefresh()) return;
    end(true);
}

void WelcomeTour::end(bool isDeferred) {
    notices_.dismiss();
    try {
        settings_.set(isDeferred ? deferredKey : onboardingCompletedKey, true);
        if (!isDeferred) settings_.remove(deferredKey);
        settings_.set(completedVersionKey, qint64(1));
        settings_.remove(pendingStepKey);
    } catch (const std::exception&) {
        notices_.present(std::current_exception(),
                         AppText::bilingual(u"下次打开时会再次见面", u"The First Meeting Will Come Again"));
    }
    permissions_.setShowingOnboarding(false);
    step_ = Step::None;
    Q_EMIT changed();
}

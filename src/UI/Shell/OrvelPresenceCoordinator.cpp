#include "UI/Shell/OrvelPresenceCoordinator.h"

#include <utility>

void OrvelPresenceCoordinator::update(const State& state) {
    state_ = state;
    refreshSurface();
}

void OrvelPresenceCoordinator::setWelcomeTourPresented(bool isPresented) {
    isWelcomeTourPresented_ = isPresented;
    refreshSurface();
}

OrvelPresenceSurface OrvelPresenceCoordinator::chosenSurface() const {
    using enum OrvelPresenceSurface;
    if (state_.isWelcomeTourRequested || isWelcomeTourPresented_) return welcomeTour;
    if (state_.isScreenshotCaptureActive) return screenshotCapture;
    if (state_.isPreparing) return recordingPreparation;
    if (state_.isIntroductionPresented) return introduction;
    if (state_.isWorkbenchPresented) return workbenchSidebar;
    if (state_.isRecording || state_.isPackaging) return edgeRecordingBadge;
    return desktopCompanion;
}

void OrvelPresenceCoordinator::refreshSurface() {
    const auto chosen = chosenSurface();
    if (std::exchange(surface_, chosen) != chosen) Q_EMIT surfaceChanged();
}

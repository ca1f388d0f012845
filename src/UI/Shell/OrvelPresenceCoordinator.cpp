#include "UI/Shell/OrvelPresenceCoordinator.h"

#include <utility>

void OrvelPresenceCoordinator::update(const State& state) {
    const auto chosen = chosenSurface(state);
    if (std::exchange(surface_, chosen) != chosen) Q_EMIT surfaceChanged();
}

OrvelPresenceSurface OrvelPresenceCoordinator::chosenSurface(const State& state) {
    using enum OrvelPresenceSurface;
    if (state.isWelcomeTourRequested) return welcomeTour;
    if (state.isPreparing) return recordingPreparation;
    if (state.isIntroductionPresented) return introduction;
    if (state.isWorkbenchPresented) return workbenchSidebar;
    // A recording's badge stays until the window is seen in which the recording gets its name.
    if (state.isRecording || state.isPackaging || state.isAwaitingTaskName) return edgeRecordingBadge;
    return desktopCompanion;
}

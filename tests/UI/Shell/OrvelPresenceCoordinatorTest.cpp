#include "UI/Shell/OrvelPresenceCoordinator.h"

#include <gmock/gmock.h>

using enum OrvelPresenceSurface;

TEST(OrvelPresenceCoordinator, GivesTheCharacterToThePlaceThatComesFirst) {
    OrvelPresenceCoordinator presence;
    EXPECT_EQ(presence.surface(), desktopCompanion);

    // Each takes it from all that are above it here.
    using State = OrvelPresenceCoordinator::State;
    const std::vector<std::pair<bool State::*, OrvelPresenceSurface>> claims{
        {&State::isPackaging, edgeRecordingBadge},        {&State::isRecording, edgeRecordingBadge},
        {&State::isAwaitingTaskName, edgeRecordingBadge}, {&State::isWorkbenchPresented, workbenchSidebar},
        {&State::isIntroductionPresented, introduction},  {&State::isPreparing, recordingPreparation},
        {&State::isWelcomeTourRequested, welcomeTour},
    };
    State state;
    for (const auto& [claim, surface] : claims) {
        state.*claim = true;
        presence.update(state);
        EXPECT_EQ(presence.surface(), surface);
    }
    presence.update({});
    EXPECT_EQ(presence.surface(), desktopCompanion);
}

TEST(OrvelPresenceCoordinator, TellsOnlyRealChanges) {
    OrvelPresenceCoordinator presence;
    int changes = 0;
    QObject::connect(&presence, &OrvelPresenceCoordinator::surfaceChanged, [&] { ++changes; });
    presence.update({.isPackaging = true});
    presence.update({.isRecording = true});
    EXPECT_EQ(changes, 1);
}

#pragma once

#include "App/Delivery/VantleClipboardDeliveryState.h"
#include "Core/Models/Jobs/BackgroundWorkJob.h"
#include "Core/Models/Library/VantleTaskRecord.h"
#include "UI/OrvelWorkbenchNavigation.h"
#include "UI/Presence/OrvelWorkbenchMomentPresentation.h"

/// The one thing that the character beside the workbench has to say now.
struct OrvelWorkbenchMoment {
    enum class Kind {
        packaging,
        recording,
        newTaskNeedsName,
        settings,
        failed,
        needsPermission,
        completed,
        empty,
        waitingForSelection,
        needsName,  ///< the selected task was never given one by the user
        checking,
        upgradeRequired,
        blocked,
        clipboardReplaced,
        bundle,
    };

    /// What it follows from.
    struct Situation {
        bool isPackaging = false;  ///< in the foreground
        double packagingProgress = 0;
        bool isRecording = false;
        bool isAwaitingTaskName = false;
        std::optional<OrvelWorkbenchNavigation::OrvelSettingsSection> settings;  ///< while they are shown
        int missingPermissions = 0;                                              ///< of the three that one needs
        bool updatesItself = false;
        std::optional<QString> notice;                      ///< its title
        const BackgroundWorkJob* shownRecording = nullptr;  ///< in place of a task
        const VantleTaskRecord* selectedTask = nullptr;
        bool hasTasks = false;
        bool hasNewResult = false;
        VantleClipboardDeliveryState delivery;
    };
    static OrvelWorkbenchMoment of(const Situation& situation);

    OrvelWorkbenchMomentPresentation presentation() const;

    Kind kind{};
    QString detail;       ///< what has failed, what is missing, or the format to be upgraded
    double progress = 0;  ///< of the packaging
    OrvelWorkbenchNavigation::OrvelSettingsSection section{};
    int missingPermissions = 0;
    bool updatesItself = false;

    bool operator==(const OrvelWorkbenchMoment&) const = default;
};

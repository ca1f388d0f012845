#pragma once

#include "App/Delivery/VantleClipboardDeliveryState.h"
#include "Core/Models/Jobs/BackgroundWorkJob.h"
#include "Core/Models/Library/VantleTaskRecord.h"
#include "UI/OrvelWorkbenchNavigation.h"

namespace WorkbenchBubble {
Q_NAMESPACE
QML_ELEMENT
enum class Tint { Blue, Red, Orange, Green };
Q_ENUM_NS(Tint)
/// What a click on the bubble opens.
enum class Action { None, OpenNewTaskNaming, OpenRequiredSetup };
Q_ENUM_NS(Action)
}  // namespace WorkbenchBubble

/// How the character looks at a moment, and what it says in its speech bubble.
struct OrvelWorkbenchMomentPresentation {
    Q_GADGET
    Q_PROPERTY(QStringList assetCandidates MEMBER assetCandidates)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString message MEMBER message)
    Q_PROPERTY(QString symbol MEMBER symbol)
    Q_PROPERTY(WorkbenchBubble::Tint tint MEMBER tint)
    Q_PROPERTY(double progress MEMBER progress)
    Q_PROPERTY(WorkbenchBubble::Action action MEMBER action)
    Q_PROPERTY(QString accessibilityLabel MEMBER accessibilityLabel)

  public:
    QString title;
    QString message;
    QString symbol;
    WorkbenchBubble::Tint tint{};
    QStringList assetCandidates;  ///< the first one that exists is shown
    QString accessibilityLabel;
    WorkbenchBubble::Action action{};
    double progress = -1;  ///< from 0 to 1; -1 without one

    bool operator==(const OrvelWorkbenchMomentPresentation&) const = default;
};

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
        std::optional<QString> notice;                                           ///< its title
        const BackgroundWorkJob* shownRecording = nullptr;                       ///< in place of a task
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

    bool operator==(const OrvelWorkbenchMoment&) const = default;
};

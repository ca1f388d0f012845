#pragma once

#include "App/Delivery/VantleClipboardDeliveryState.h"
#include "Core/Models/Library/VantleTaskRecord.h"

#include <QVariant>

/// Something that a task lacks, and the text in which the user can add it.
struct TaskBundlePresentedReadinessIssue {
    Q_GADGET
    Q_PROPERTY(QString summary MEMBER summary)
    Q_PROPERTY(bool canBeRepaired READ canBeRepaired)
    Q_PROPERTY(bool isAboutSteps READ isAboutSteps)

  public:
    enum class RepairTarget { none, taskInstruction, workflow };

    static TaskBundlePresentedReadinessIssue of(const VantleSinglePasteContentReadiness::Issue& issue);

    QString summary;
    RepairTarget repairTarget{};

    bool canBeRepaired() const { return repairTarget != RepairTarget::none; }
    bool isAboutSteps() const { return repairTarget == RepairTarget::workflow; }
};

/// What the user has to do before a task can be handed over. There is nothing to show when `title` is empty.
struct TaskBundleReadinessPresentation {
    Q_GADGET
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString message MEMBER message)
    Q_PROPERTY(QString symbol MEMBER symbol)
    Q_PROPERTY(QVariantList issues MEMBER issues)
    Q_PROPERTY(bool isFailure MEMBER isFailure)
    Q_PROPERTY(bool needsName MEMBER needsName)
    Q_PROPERTY(bool needsUpgrade MEMBER needsUpgrade)
    Q_PROPERTY(bool isFromElsewhere MEMBER isFromElsewhere)
    Q_PROPERTY(bool needsAnotherLook MEMBER needsAnotherLook)

  public:
    static TaskBundleReadinessPresentation of(const VantleTaskRecord& task,
                                              const VantleClipboardDeliveryState& delivery);

    QString title;
    QString message;
    QString symbol;
    QVariantList issues;  ///< each a TaskBundlePresentedReadinessIssue
    bool isFailure = false;
    bool needsName = false;
    bool needsUpgrade = false;
    bool isFromElsewhere = false;   ///< that is why it needs an upgrade
    bool needsAnotherLook = false;  ///< the page shows what was in the file before
};

#pragma once

#include "Bundle/Readiness/VantleSinglePasteContentReadiness.h"

#include <QObject>
#include <QUuid>

/// How far the selected task is on its way to an agent.
struct VantleClipboardDeliveryState {
    Q_GADGET
    Q_PROPERTY(QUuid taskID MEMBER taskID)
    Q_PROPERTY(bool isVerifying READ isVerifying)
    Q_PROPERTY(bool isReplaced READ isReplaced)
    Q_PROPERTY(bool isSourceChanged READ isSourceChanged)

  public:
    enum class Kind {
        idle,
        verifying,
        qualified,  ///< the user may choose an agent
        ready,      ///< the request is on the clipboard
        upgradeRequired,
        contentNotReady,
        replaced,       ///< the user has copied something else
        sourceChanged,  ///< the ZIP is no longer the one that was qualified
        failed,
    };

    Kind kind{};
    QUuid taskID;    ///< null when idle
    QString detail;  ///< the format to be upgraded, which a bundle from elsewhere lacks; or what has failed
    std::optional<VantleSinglePasteContentReadiness> readiness;  ///< what the content lacks

    /// What `failed` means, whether anybody has copied something or the task was only opened.
    static QString cannotBeHandedOver();
    /// What was found wrong with the work bundle, or what has failed; empty for other states.
    QString obstacle() const;
    bool isVerifying() const { return kind == Kind::verifying; }
    bool isReplaced() const { return kind == Kind::replaced; }
    bool isSourceChanged() const { return kind == Kind::sourceChanged; }
    bool operator==(const VantleClipboardDeliveryState&) const = default;
};

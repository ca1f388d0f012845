#pragma once

#include "Agents/AgentDispatchService.h"
#include "Agents/SinglePasteHandOff.h"
#include "App/Activity.h"
#include "App/Delivery/InstalledAgents.h"
#include "App/Delivery/VantleClipboardDeliveryState.h"
#include "App/Library/WorkbenchSelection.h"
#include "Core/Async/AsyncScope.h"
#include "Platform/DesktopWindow.h"

#include <functional>

/// Tells the user, over the agent's window, to paste.
struct AgentManualPasteHintClient {
    /// Takes the agent's name and its window, and what shows the user the ZIP, for an agent that needs the file itself.
    /// Only an agent that is in front gets the hint; false when it is not.
    std::function<bool(const QString&, const DesktopWindow&, const std::function<void()>&)> show;
    std::function<void()> dismiss;
};

/// Hands the selected task to an agent: its ZIP is proven to be fit, the request goes to the clipboard, the agent
/// opens, and the user pastes. As long as the request is on the clipboard, it is watched: it goes when the ZIP changes,
/// when another task is selected and when the application ends.
///
/// There is one operation at a time, and each begins by ending the last one. For the interface thread.
class DeliveryFlow : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("AppModel has it.")
    Q_PROPERTY(VantleClipboardDeliveryState state READ clipboardDeliveryState NOTIFY changed)
    Q_PROPERTY(bool isDispatching READ isDispatching NOTIFY changed)
    Q_PROPERTY(QString dispatchMessage READ dispatchMessage NOTIFY changed)
    /// Why the selected task can't be handed over; empty when it can, and before that is known.
    Q_PROPERTY(QString unavailableReason READ unavailableReason NOTIFY changed)
    /// Whether the user will be asked, because the selected task has no narration.
    Q_PROPERTY(bool requiresNoNarrationConfirmation READ requiresNoNarrationConfirmation NOTIFY changed)
    /// Whether the user is being asked that.
    Q_PROPERTY(bool isConfirmingNoNarrationCopy READ isConfirmingNoNarrationCopy NOTIFY changed)

  public:
    DeliveryFlow(Clock& clock, Activity& activity, WorkbenchSelection& selection, const TaskLibraryStore& library,
                 const InstalledAgents& agents, AgentManualPasteHintClient manualPasteHint, QString temporaryFolder);
    /// Who copies something and quits pastes it afterwards.
    ~DeliveryFlow() override;

    /// Ends any delivery and finds out whether the selected task can be handed over. To be called whenever its ZIP has
    /// become another one.
    void prepareClipboardForCurrentSelection();

    /// Copies the request and opens the agent. Does nothing while the task can't be handed over.
    Q_INVOKABLE void beginManualDelivery(const QUuid& taskID, const QString& agentID);
    /// Only copies the request.
    Q_INVOKABLE void copyDispatchRequest(const QUuid& taskID) { begin(taskID, {}); }
    Q_INVOKABLE void cancelManualDelivery(const QUuid& taskID);
    Q_INVOKABLE void answerNoNarrationCopy(bool copies);

    /// What the task's page says: it can't be handed over as it is now.
    Q_INVOKABLE void updateDeliveryAvailability(const QUuid& taskID, bool isBlocked);
    /// The selected task is new, and holds what the user has just changed.
    void announceSavedChanges();
    /// What the user must add before an agent can follow the task; empty when nothing is missing.
    Async<QString> gapIn(QUuid taskID);
    /// These tasks leave the library.
    void invalidateDeliveryForLibraryRemoval(const std::set<QUuid>& taskIDs);

    /// It may name the character that has just been replaced.
    void clearMessage() { publish(state_); }

    const VantleClipboardDeliveryState& clipboardDeliveryState() const { return state_; }
    bool isDispatching() const { return isDispatching_; }
    const QString& dispatchMessage() const { return dispatchMessage_; }
    const QString& unavailableReason() const { return unavailableReason_; }
    bool requiresNoNarrationConfirmation() const { return requiresNoNarrationConfirmation_; }
    bool isConfirmingNoNarrationCopy() const { return noNarrationAnswer_.has_value(); }

  Q_SIGNALS:
    void changed();
    void archiveWanted(const QUuid& taskID);  ///< the user wants to see the ZIP, to give it to the agent

  private:
    using State = VantleClipboardDeliveryState;

    void followSelection();
    void reopenChangedTask();
    void invalidateDeliveryOperation();
    void begin(const QUuid& taskID, const std::optional<AgentDescriptor>& agent);
    Async<> prepare(QUuid taskID);
    Async<> deliver(QUuid taskID, std::optional<AgentDescriptor> agent, qint64 clipboardChangeCount);
    Async<bool> confirmNoNarrationCopy();
    Async<> watchClipboard(QUuid taskID);
    void publishQualification(const VantleSinglePasteQualification& qualification, const QUuid& taskID);
    void publish(State state, const QString& message = {});

    Clock& clock_;
    Activity& activity_;
    WorkbenchSelection& selection_;
    const InstalledAgents& agents_;
    const AgentManualPasteHintClient manualPasteHint_;
    SinglePasteHandOff handOff_;

    QSet<QUuid> selectedTaskIDs_;
    bool isTaskShown_ = false;
    std::set<QUuid> deliveryBlockedTaskIDs_;
    State state_;
    bool isDispatching_ = false;
    QString dispatchMessage_;
    QString unavailableReason_;
    bool requiresNoNarrationConfirmation_ = false;
    std::optional<Promise<bool>> noNarrationAnswer_;

    std::unique_ptr<Clipboard> clipboard_;  ///< since the first delivery
    qint32 hintedProcess_ = 0;              ///< the agent that the user shall paste into
    std::unique_ptr<AgentValidatedClipboardRecommit> authorization_;
    AsyncScope operation_;
};

#include "App/Delivery/DeliveryFlow.h"

#include "Agents/AgentDispatchClipboardError.h"
#include "Core/Text/AppText.h"

using Kind = VantleClipboardDeliveryState::Kind;
using Qualification = VantleSinglePasteQualification;

namespace {

VantleClipboardDeliveryState stateOf(const Qualification& qualification, const QUuid& taskID) {
    switch (qualification.kind) {
        case Qualification::Kind::eligible:
            return {.kind = Kind::qualified, .taskID = taskID};
        case Qualification::Kind::upgradeRequired:
            return {.kind = Kind::upgradeRequired, .taskID = taskID, .detail = qualification.detail};
        case Qualification::Kind::contentNotReady:
            return {.kind = Kind::contentNotReady, .taskID = taskID, .readiness = qualification.readiness};
        case Qualification::Kind::invalid:
            return {.kind = Kind::failed,
                    .taskID = taskID,
                    .detail = AppText::bilingual(u"工作包检查未通过：%1", u"Work bundle validation failed: %1",
                                                 {qualification.detail})};
    }
    Q_UNREACHABLE();
}

/// The user looks at the buttons, from where the top of the page may be out of sight.
QString whyNothingWasCopied(const VantleClipboardDeliveryState& state) {
    if (state.kind != Kind::failed) return state.obstacle();
    return AppText::bilingual(u"没有复制。原因写在本页顶部。", u"Nothing was copied. The top of this page says why.");
}

VantleClipboardDeliveryState stateAfter(const AgentDispatchResult& result, const QUuid& taskID) {
    if (result.clipboardCopied) return {.kind = Kind::ready, .taskID = taskID};
    if (result.invalidation == AgentClipboardInvalidation::clipboardReplaced) {
        return {.kind = Kind::replaced, .taskID = taskID};
    }
    if (result.invalidation == AgentClipboardInvalidation::sourceChanged) {
        return {.kind = Kind::sourceChanged, .taskID = taskID};
    }
    return {.kind = Kind::failed, .taskID = taskID, .detail = result.message};
}

}  // namespace

DeliveryFlow::DeliveryFlow(Clock& clock, Activity& activity, WorkbenchSelection& selection,
                           const TaskLibraryStore& library, const InstalledAgents& agents,
                           AgentManualPasteHintClient manualPasteHint, QString temporaryFolder)
    : clock_(clock),
      activity_(activity),
      selection_(selection),
      agents_(agents),
      manualPasteHint_(std::move(manualPasteHint)),
      handOff_(library, std::move(temporaryFolder)) {
    connect(&selection, &WorkbenchSelection::changed, this, &DeliveryFlow::followSelection);
    connect(&selection, &WorkbenchSelection::chosenAgain, this, &DeliveryFlow::reopenChangedTask);
}

DeliveryFlow::~DeliveryFlow() {
    if (authorization_) authorization_->leave();
}

void DeliveryFlow::followSelection() {
    const bool wasTaskShown = std::exchange(isTaskShown_, selection_.isShowingTask());
    // Back from a recording, its page reads the file anew. A request on the clipboard is still the right one.
    const bool isReopened = isTaskShown_ && !wasTaskShown && state_.kind != Kind::ready;
    if (selectedTaskIDs_ == selection_.selectedTaskIDs() && !isReopened) return;
    selectedTaskIDs_ = selection_.selectedTaskIDs();
    unavailableReason_.clear();
    requiresNoNarrationConfirmation_ = false;
    prepareClipboardForCurrentSelection();
}

/// Its page shows the old content, too, until it is opened anew.
void DeliveryFlow::reopenChangedTask() {
    const auto reopen = [this, taskIDs = selection_.selectedTaskIDs()] {
        if (selection_.selectedTaskIDs() != taskIDs) return;  // the user has saved, and sees the new task
        selection_.select({});
        selection_.select(taskIDs);
    };
    // Whoever was told that the file is damaged may have put a good one in its place.
    const bool isDamaged = state_.kind == Kind::failed && !unavailableReason_.isEmpty();
    if ((state_.isSourceChanged() || isDamaged) && selection_.canLeaveCurrentDetail(reopen)) reopen();
}

void DeliveryFlow::prepareClipboardForCurrentSelection() {
    invalidateDeliveryOperation();
    const auto taskID = selection_.selectedTaskID();
    if (taskID) operation_.start(prepare(*taskID));
    publish(taskID ? State{.kind = Kind::verifying, .taskID = *taskID} : State());
}

Async<> DeliveryFlow::prepare(QUuid taskID) {
    publishQualification(co_await handOff_.singlePasteQualification(taskID), taskID);
}

Async<QString> DeliveryFlow::gapIn(QUuid taskID) {
    const Qualification qualification = co_await handOff_.singlePasteQualification(taskID);
    if (qualification.archive && qualification.archive->requiresNoNarrationConfirmation) {
        co_return AppText::bilingual(u"没有得到讲解的文字。请自己写下任务和步骤。",
                                     u"Your narration is not there in writing. Write down the task and its steps.");
    }
    const bool isIncomplete = qualification.kind == Qualification::Kind::contentNotReady;
    co_return isIncomplete ? stateOf(qualification, taskID).obstacle() : QString();
}

void DeliveryFlow::publishQualification(const Qualification& qualification, const QUuid& taskID) {
    const State state = stateOf(qualification, taskID);
    unavailableReason_ = state.obstacle();
    requiresNoNarrationConfirmation_ = qualification.archive && qualification.archive->requiresNoNarrationConfirmation;
    publish(state, dispatchMessage_);
}

void DeliveryFlow::publish(State state, const QString& message) {
    state_ = std::move(state);
    dispatchMessage_ = message;
    Q_EMIT changed();
}

void DeliveryFlow::invalidateDeliveryOperation() {
    operation_.endAll();
    if (authorization_ && activity_.isTerminating()) authorization_->leave();
    authorization_.reset();
    noNarrationAnswer_.reset();
    isDispatching_ = false;
    manualPasteHint_.dismiss();
}

void DeliveryFlow::beginManualDelivery(const QUuid& taskID, const QString& agentID) {
    if (const auto agent = agents_.find(agentID)) begin(taskID, agent);
}

void DeliveryFlow::begin(const QUuid& taskID, const std::optional<AgentDescriptor>& agent) {
    const bool isChanged = state_.isSourceChanged() && state_.taskID == taskID;
    const bool isBlocked = deliveryBlockedTaskIDs_.contains(taskID) || !activity_.canDeliverTasks();
    if (selection_.selectedTaskID() != taskID || isChanged || isBlocked) return;
    invalidateDeliveryOperation();
    if (!clipboard_) {
        clipboard_ = std::make_unique<Clipboard>();
        connect(clipboard_.get(), &Clipboard::wasRead, this, [this](qint32 process) {
            if (process == hintedProcess_) manualPasteHint_.dismiss();
        });
    }
    isDispatching_ = true;
    operation_.start(deliver(taskID, agent, clipboard_->changeCount()));
    publish({.kind = Kind::verifying, .taskID = taskID});
}

Async<> DeliveryFlow::deliver(QUuid taskID, std::optional<AgentDescriptor> agent, qint64 clipboardChangeCount) {
    // What is published last may end this operation at once, and begin another.
    const auto end = [this](const State& state, const QString& message) {
        isDispatching_ = false;
        publish(state, message);
    };
    const Qualification qualification = co_await handOff_.singlePasteQualification(taskID);
    if (!qualification.archive) {
        isDispatching_ = false;
        dispatchMessage_ = whyNothingWasCopied(stateOf(qualification, taskID));
        publishQualification(qualification, taskID);
        co_return;
    }
    const State qualified{.kind = Kind::qualified, .taskID = taskID};
    if (qualification.archive->requiresNoNarrationConfirmation && !co_await confirmNoNarrationCopy()) {
        end(qualified, AppText::bilingual(u"已取消复制。", u"Copy cancelled."));
        co_return;
    }
    std::unique_ptr<const DesktopAgentAdapter> adapter;
    if (agent) {
        const auto application = agents_.application(*agent);
        if (!application) {
            end(qualified, AppText::bilingual(u"没有找到这个应用，请刷新或重新添加。",
                                              u"This app was not found. Refresh or add it again."));
            co_return;
        }
        adapter = std::make_unique<DesktopAgentAdapter>(clock_, *agent, *application);
    }
    authorization_ = std::make_unique<AgentValidatedClipboardRecommit>(*clipboard_, [=, this] {
        return handOff_.copyToPasteboard(taskID, *qualification.archive, *clipboard_, clipboardChangeCount);
    });
    const AgentDispatchResult result = co_await AgentDispatchService::copyAndOpen(adapter.get(), *authorization_);
    if (result.clipboardCopied) operation_.start(watchClipboard(taskID));
    hintedProcess_ = result.window ? result.window->processIdentifier : 0;
    const auto showArchive =
        result.needsFile ? std::function([this, taskID] { Q_EMIT archiveWanted(taskID); }) : std::function<void()>();
    const bool isHintShown =
        agent && result.window && manualPasteHint_.show(agent->displayName, *result.window, showArchive);
    // Who has turned to the file manager has no hint any more.
    end(stateAfter(result, taskID), isHintShown && !result.needsFile ? QString() : result.message);
}

Async<bool> DeliveryFlow::confirmNoNarrationCopy() {
    Async<bool> answer = noNarrationAnswer_.emplace().future();
    Q_EMIT changed();
    co_return co_await std::move(answer);
}

void DeliveryFlow::answerNoNarrationCopy(bool copies) {
    const auto answer = std::exchange(noNarrationAnswer_, {});
    if (!answer) return;  // the question closes after each answer, and tells that, too
    Q_EMIT changed();
    answer->resolve(copies);
}

Async<> DeliveryFlow::watchClipboard(QUuid taskID) {
    State state{.kind = Kind::ready, .taskID = taskID};
    while (state.kind == Kind::ready) {
        co_await clock_.sleep(std::chrono::milliseconds(500));
        try {
            co_await authorization_->validateForPromptPaste();
        } catch (const AgentDispatchClipboardError& error) {
            const bool isSourceChanged = error.kind() == AgentDispatchClipboardError::Kind::sourceChanged;
            state.kind = isSourceChanged ? Kind::sourceChanged : Kind::replaced;
        }
    }
    manualPasteHint_.dismiss();
    publish(state);
}

void DeliveryFlow::cancelManualDelivery(const QUuid& taskID) {
    if (selection_.selectedTaskID() != taskID) return;
    prepareClipboardForCurrentSelection();
    publish(state_, AppText::bilingual(u"已取消交付。", u"Cancelled. Nothing was handed over."));
}

void DeliveryFlow::updateDeliveryAvailability(const QUuid& taskID, bool isBlocked) {
    if (!isBlocked) {
        deliveryBlockedTaskIDs_.erase(taskID);
    } else if (deliveryBlockedTaskIDs_.insert(taskID).second && selection_.selectedTaskID() == taskID) {
        prepareClipboardForCurrentSelection();
    }
}

void DeliveryFlow::announceSavedChanges() {
    publish(state_,
            AppText::bilingual(u"改动已保存，可以交给 AI 了。", u"Changes saved. You can now hand this to AI."));
}

void DeliveryFlow::invalidateDeliveryForLibraryRemoval(const std::set<QUuid>& taskIDs) {
    if (!taskIDs.contains(state_.taskID)) return;
    invalidateDeliveryOperation();
    publish({});
}

#pragma once

#include "Agents/AgentValidatedClipboardRecommit.h"
#include "Agents/DesktopAgentAdapter.h"
#include "Platform/DesktopWindow.h"

#include <optional>

/// What is known of a delivery beyond what was asked for.
struct AgentDeliveryEvidence {
    enum class State { notRequested, verified, unverified, failed };

    State clipboardFile{};                          ///< other programs paste the request
    State targetApplication{};                      ///< the agent came to the front
    std::optional<QString> activeBundleIdentifier;  ///< of the program in front at the last look

    bool operator==(const AgentDeliveryEvidence&) const = default;
};

/// Why a delivery has lost its place on the clipboard.
enum class AgentClipboardInvalidation { sourceChanged, clipboardReplaced };

/// How it went to copy a request and to open the agent.
struct AgentDispatchResult {
    bool clipboardCopied = false;  ///< the request is there to be pasted
    bool launched = false;
    bool requiresManualPaste = false;     ///< nothing is left but to paste
    std::optional<DesktopWindow> window;  ///< the agent's in front, when there the user pastes
    bool needsFile = false;               ///< the user has to give the agent the ZIP itself, too
    QString message;                      ///< for the user
    AgentDeliveryEvidence evidence;
    std::optional<AgentClipboardInvalidation> invalidation;
};

/// The last stretch of a delivery: the request goes to the clipboard, the agent comes to the front, and the user
/// pastes.
namespace AgentDispatchService {

/// Without an agent the request is only copied. Never throws: every failure is a result. A request that can't be
/// proven any more does not stay on the clipboard. Both arguments outlive the work.
Async<AgentDispatchResult> copyAndOpen(const DesktopAgentAdapter* adapter, AgentValidatedClipboardRecommit& clipboard);

}  // namespace AgentDispatchService

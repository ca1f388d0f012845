#pragma once

#include "Agents/AgentDispatchResult.h"
#include "Agents/AgentValidatedClipboardRecommit.h"
#include "Agents/DesktopAgentAdapter.h"

/// The last stretch of a delivery: the request goes to the clipboard, the agent comes to the front, and the user
/// pastes.
namespace AgentDispatchService {

/// Without an agent the request is only copied. Never throws: every failure is a result. A request that can't be
/// proven any more does not stay on the clipboard. Both arguments outlive the work.
Async<AgentDispatchResult> copyAndOpen(const DesktopAgentAdapter* adapter, AgentValidatedClipboardRecommit& clipboard);

}  // namespace AgentDispatchService

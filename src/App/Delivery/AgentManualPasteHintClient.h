#pragma once

#include "Platform/DesktopWindow.h"

#include <functional>

/// Tells the user, over the agent's window, to paste.
struct AgentManualPasteHintClient {
    /// Takes the agent's name and its window. Only an agent that is in front gets the hint; false when it is not.
    std::function<bool(const QString&, const DesktopWindow&)> show;
    std::function<void()> dismiss;
};

#pragma once

#include <QStringList>

#include <functional>

/// Tells the user, over the agent's window, to paste.
struct AgentManualPasteHintClient {
    /// Takes the agent's name and the identifiers that its application may have. Only an agent that is in front gets
    /// the hint; false when it is not.
    std::function<bool(const QString&, const QStringList&)> show;
    std::function<void()> dismiss;
};

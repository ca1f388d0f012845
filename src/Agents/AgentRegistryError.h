#pragma once

#include "Core/Error.h"

/// An application can't be added to the agents, or an agent can't be removed.
class AgentRegistryError final : public Error {
  public:
    enum class Kind { notApplication, missingBundleIdentifier, agentNotFound };

    static AgentRegistryError notApplication(const QString& path);
    static AgentRegistryError missingBundleIdentifier(const QString& path);
    static AgentRegistryError agentNotFound(const QString& id);

    Kind kind() const { return kind_; }

  private:
    AgentRegistryError(Kind kind, const QString& message) : Error(message), kind_(kind) {}

    Kind kind_;
};

#pragma once

#include "Core/Error.h"
#include "Core/Models/Library/AgentDescriptor.h"
#include "Platform/InstalledApplications.h"
#include "Platform/Settings.h"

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

/// The desktop AI agents that can be given a work bundle: the known ones, and those that the user has added.
///
/// Every question looks at the disk again, so an agent that was installed or removed a moment ago is noticed. For the
/// interface thread.
class AgentRegistry {
  public:
    /// Added agents that can't be read are passed over, and replaced when the user adds another one.
    explicit AgentRegistry(Settings& settings);

    /// Those whose application exists, by name. An application is listed once.
    std::vector<AgentDescriptor> installedAgents() const;
    /// Nothing when the agent is not installed.
    std::optional<InstalledApplication> application(const AgentDescriptor& agent) const;

    /// Adds the application that a desktop entry describes; one that is there already stays as it is. Without a name
    /// it gets its own. Throws AgentRegistryError.
    AgentDescriptor addCustomApplication(const QString& entryPath, const QString& displayName = {});
    /// Throws AgentRegistryError.
    void removeCustomAgent(const QString& id);

  private:
    struct CustomRegistration {
        AgentDescriptor descriptor;
        QString applicationPath;  ///< of its desktop entry

        void describe(JsonMembers& json);
    };

    void store(std::vector<CustomRegistration> registrations);

    Settings& settings_;
    std::vector<CustomRegistration> customRegistrations_;
};

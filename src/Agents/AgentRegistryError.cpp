#include "Agents/AgentRegistryError.h"

#include "Core/Text/AppText.h"

AgentRegistryError AgentRegistryError::notApplication(const QString& path) {
    return {Kind::notApplication, AppText::inSystemWords(u"Select a macOS .app application: %1", {path})};
}

AgentRegistryError AgentRegistryError::missingBundleIdentifier(const QString& path) {
    return {Kind::missingBundleIdentifier,
            AppText::inSystemWords(u"The selected application has no bundle identifier: %1", {path})};
}

AgentRegistryError AgentRegistryError::agentNotFound(const QString& id) {
    return {Kind::agentNotFound, AppText::inSystemWords(u"Agent not found: %1", {id})};
}

#include "Agents/AgentRegistryError.h"

#include "Core/Text/AppText.h"

AgentRegistryError AgentRegistryError::notApplication(const QString& path) {
    return {Kind::notApplication,
            AppText::bilingual(u"请选择一个 .app 应用：%1", u"Select a macOS .app application: %1", {path})};
}

AgentRegistryError AgentRegistryError::missingBundleIdentifier(const QString& path) {
    return {Kind::missingBundleIdentifier,
            AppText::bilingual(u"所选应用没有标识，无法添加：%1",
                               u"The selected application has no bundle identifier: %1", {path})};
}

AgentRegistryError AgentRegistryError::agentNotFound(const QString& id) {
    return {Kind::agentNotFound, AppText::bilingual(u"找不到这个 Agent：%1", u"Agent not found: %1", {id})};
}

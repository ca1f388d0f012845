#include "Agents/AgentRegistry.h"

#include "Agents/KnownAgents.h"
#include "Core/Files/Paths.h"
#include "Core/Files/VantleFileHash.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Text/AppText.h"

#include <QCollator>
#include <QFileInfo>
#include <QSet>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

const QString customDefaultsKey = u"brivanta.customAgents.v1"_s;

/// Always the same for the same path, so that an agent that is added again gets its old one back.
QString stableIdentifier(const QString& path) {
    constexpr qsizetype length = 20;
    return VantleFileHash::hexDigest(path.toUtf8()).first(length);
}

/// As people sort names, with numbers by their value. Names that only look alike keep their order: comparing them
/// by identifier in one case and not in the other is no order that the standard algorithms could sort by.
void sortByName(std::vector<AgentDescriptor>& agents) {
    // Without a language there is no such order.
    const QString language = AppText::preferredLanguage();
    QCollator collator{QLocale(language.isEmpty() ? u"en"_s : language)};
    collator.setNumericMode(true);
    collator.setCaseSensitivity(Qt::CaseInsensitive);
    const auto isBefore = [&](const AgentDescriptor& a, const AgentDescriptor& b) {
        return a.displayName == b.displayName ? a.id < b.id : collator.compare(a.displayName, b.displayName) < 0;
    };
    for (auto agent = agents.begin(); agent != agents.end(); ++agent) {
        auto place = agent;
        while (place != agents.begin() && isBefore(*agent, *std::prev(place))) --place;
        std::rotate(place, agent, std::next(agent));
    }
}

}  // namespace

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

void AgentRegistry::CustomRegistration::describe(JsonMembers& json) {
    json.member("descriptor", descriptor);
    json.member("applicationPath", applicationPath);
}

AgentRegistry::AgentRegistry(Settings& settings) : settings_(settings) {
    const auto stored = settings_.value<QByteArray>(customDefaultsKey);
    if (!stored) return;
    ignoringErrors([&] { customRegistrations_ = fromJson<std::vector<CustomRegistration>>(*stored); });
}

std::vector<AgentDescriptor> AgentRegistry::installedAgents() const {
    std::vector<AgentDescriptor> candidates = knownAgents();
    for (const auto& registration : customRegistrations_) candidates.push_back(registration.descriptor);

    std::vector<AgentDescriptor> agents;
    std::map<QString, std::size_t> places;  // by application
    for (const AgentDescriptor& candidate : candidates) {
        const auto installed = application(candidate);
        if (!installed) continue;
        const auto [place, isNew] = places.emplace(QFileInfo(installed->entryPath).canonicalFilePath(), agents.size());
        if (isNew) {
            agents.push_back(candidate);
        } else if (AgentDescriptor& first = agents[place->second];
                   first.id == u"openai.codex" && candidate.id == u"openai.chatgpt") {
            first.displayName = u"Codex / ChatGPT"_s;
            first.capability = AgentDescriptor::Capability::genericLaunch;
            first.targetMode.reset();
        }
    }
    sortByName(agents);
    return agents;
}

std::optional<InstalledApplication> AgentRegistry::application(const AgentDescriptor& agent) const {
    if (agent.isCustom) {
        const auto sameID = [&](const CustomRegistration& one) { return one.descriptor.id == agent.id; };
        const auto found = std::ranges::find_if(customRegistrations_, sameID);
        return found == customRegistrations_.end() ? std::nullopt
                                                   : InstalledApplications::inFile(found->applicationPath);
    }
    if (auto found = InstalledApplications::find(agent.bundleIdentifier)) return found;
    for (const QString& identifier : agent.alternateBundleIdentifiers) {
        if (auto found = InstalledApplications::find(identifier)) return found;
    }
    return std::nullopt;
}

AgentDescriptor AgentRegistry::addCustomApplication(const QString& entryPath, const QString& displayName) {
    const QString path = Paths::clean(entryPath);
    const auto application = InstalledApplications::inFile(path);
    if (!application) throw AgentRegistryError::notApplication(entryPath);
    if (application->identifier.isEmpty()) throw AgentRegistryError::missingBundleIdentifier(entryPath);
    const auto known = std::ranges::find(customRegistrations_, path, &CustomRegistration::applicationPath);
    if (known != customRegistrations_.end()) return known->descriptor;

    const QString name = displayName.trimmed();
    AgentDescriptor agent{.id = u"custom."_s + stableIdentifier(path),
                          .displayName = name.isEmpty() ? application->name : name,
                          .bundleIdentifier = application->identifier,
                          .capability = AgentDescriptor::Capability::genericLaunch,
                          .isCustom = true};
    auto registrations = customRegistrations_;
    registrations.push_back({agent, path});
    store(std::move(registrations));
    return agent;
}

void AgentRegistry::removeCustomAgent(const QString& id) {
    auto registrations = customRegistrations_;
    if (std::erase_if(registrations, [&](const auto& one) { return one.descriptor.id == id; }) == 0) {
        throw AgentRegistryError::agentNotFound(id);
    }
    store(std::move(registrations));
}

void AgentRegistry::store(std::vector<CustomRegistration> registrations) {
    settings_.set(customDefaultsKey, writeJson(toJson(registrations)));
    customRegistrations_ = std::move(registrations);
}

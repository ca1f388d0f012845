#include "App/Delivery/InstalledAgents.h"

#include "Agents/DesktopAgentAdapter.h"
#include "Core/Text/AppText.h"
#include "Platform/SelfCaptureExclusion.h"

#include <QCollator>

#include <algorithm>
#include <set>

InstalledAgents::InstalledAgents(Clock& clock, Notices& notices, Settings& settings)
    : clock_(clock), notices_(notices), registry_(settings) {
    refresh();
}

void InstalledAgents::refresh() {
    std::vector<InstalledAgent> agents;
    for (AgentDescriptor& agent : registry_.installedAgents()) {
        const auto application = registry_.application(agent);
        agents.push_back({std::move(agent), application ? application->icon : QString()});
    }
    if (agents == agents_) return;
    agents_ = std::move(agents);
    Q_EMIT changed();
}

QVariantList InstalledAgents::all() const {
    QVariantList list;
    for (const InstalledAgent& agent : agents_) list.append(QVariant::fromValue(agent));
    return list;
}

QVariantList InstalledAgents::addableApplications() const {
    std::set<QString> agentEntries;
    for (const InstalledAgent& agent : agents_) {
        if (const auto application = registry_.application(agent.descriptor))
            agentEntries.insert(application->entryPath);
    }
    std::vector<AddableApplication> applications;
    for (const InstalledApplication& one : InstalledApplications::all()) {
        const bool isOwn = SelfCaptureExclusion::isOrvelBundleIdentifier(one.identifier);
        if (!one.isListed || one.runsInTerminal || isOwn || agentEntries.contains(one.entryPath)) continue;
        applications.push_back({one.name, one.icon, one.entryPath});
    }
    const QString language = AppText::preferredLanguage();
    QCollator order{QLocale(language.isEmpty() ? QStringLiteral("en") : language)};
    order.setCaseSensitivity(Qt::CaseInsensitive);
    std::ranges::stable_sort(applications, [&](const AddableApplication& a, const AddableApplication& b) {
        return order.compare(a.name, b.name) < 0;
    });
    QVariantList list;
    for (const AddableApplication& application : applications) list.append(QVariant::fromValue(application));
    return list;
}

std::optional<AgentDescriptor> InstalledAgents::find(const QString& id) const {
    const auto found = std::ranges::find(agents_, id, &InstalledAgent::id);
    return found == agents_.end() ? std::nullopt : std::optional(found->descriptor);
}

void InstalledAgents::openInstalledAgent(const QString& id) {
    const auto agent = find(id);
    if (!agent || !openingAgentID_.isEmpty()) return;
    setOpeningAgentID(id);
    work_.start(open(*agent));
}

Async<> InstalledAgents::open(AgentDescriptor agent) {
    const QString title = AppText::bilingual(u"无法打开“%1”", u"Could Not Open %1", {agent.displayName});
    if (const auto application = registry_.application(agent)) {
        const DesktopAgentAdapter adapter(clock_, agent, *application);
        if ((co_await adapter.activate().result()).error()) {
            notices_.post(title, AppText::bilingual(
                                     u"系统没有成功启动这个 Agent。请确认它仍能从“应用程序”正常打开，然后重试。",
                                     u"The system could not launch this Agent. Confirm that it still opens normally "
                                     u"from Applications, then try again."));
        }
    } else {
        notices_.post(title, AppText::bilingual(
                                 u"岚序找不到这个 Agent 的本机安装位置。请确认它仍已安装，然后刷新设置页再试。",
                                 u"Pemble could not find this Agent's local installation. Confirm that it is still "
                                 u"installed, then refresh Settings and try again."));
    }
    setOpeningAgentID({});
}

void InstalledAgents::addCustomApplication(const QString& entryPath) {
    try {
        const QString name = registry_.addCustomApplication(entryPath).displayName;
        refresh();
        Q_EMIT added(name);
    } catch (const std::exception&) {
        notices_.present(std::current_exception(), AppText::bilingual(u"无法添加 Agent", u"Could Not Add Agent"));
    }
}

void InstalledAgents::removeCustomAgent(const QString& id) {
    try {
        const auto agent = find(id);
        registry_.removeCustomAgent(id);
        refresh();
        if (agent) Q_EMIT removed(agent->displayName);
    } catch (const std::exception&) {
        notices_.present(std::current_exception(), AppText::bilingual(u"无法移除 Agent", u"Could Not Remove Agent"));
    }
}

void InstalledAgents::setOpeningAgentID(const QString& id) {
    openingAgentID_ = id;
    Q_EMIT openingAgentIDChanged();
}

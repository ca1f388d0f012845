#include "Agents/AgentRegistry.h"
#include "Core/Files/Paths.h"
#include "Support/EventLoop.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;

namespace {

/// The applications of one computer. The system looks only once where they lie.
class AgentRegistryTest : public testing::Test {
  protected:
    static void SetUpTestSuite() {
        qputenv("XDG_DATA_HOME", applications().path("user").toUtf8());
        qputenv("XDG_DATA_DIRS",
                applications().path("flatpak").toUtf8() + ':' + applications().path("system").toUtf8());
        install("system/applications/com.anthropic.Claude", "Claude");
        install("flatpak/applications/com.visualstudio.code", "Visual Studio Code");
        install("system/applications/chatgpt", "ChatGPT");
        install("system/applications/editor", "Editor");
    }
    static const TemporaryFolder& applications() {
        static const TemporaryFolder folder;
        return folder;
    }
    /// Gives the path of the desktop entry.
    static QString install(const QByteArray& entry, const QByteArray& name) {
        return applications().write(entry + ".desktop",
                                    "[Desktop Entry]\nType=Application\nExec=sh\nName=" + name + '\n');
    }

    static QStringList listed(const AgentRegistry& registry) {
        QStringList names;
        for (const AgentDescriptor& agent : registry.installedAgents()) names.append(agent.displayName);
        return names;
    }
    static std::optional<AgentRegistryError::Kind> failureOf(const std::function<void()>& work) {
        try {
            work();
            return std::nullopt;
        } catch (const AgentRegistryError& error) {
            return error.kind();
        }
    }

    const TemporaryFolder folder;
    Settings settings{folder.path("settings.json")};
};

}  // namespace

TEST_F(AgentRegistryTest, ListsEachInstalledAgentOnceByName) {
    AgentRegistry registry(settings);
    EXPECT_THAT(listed(registry), ElementsAre(u"Claude"_s, u"Codex / ChatGPT"_s, u"VS Code / Copilot"_s));
    const AgentDescriptor merged = registry.installedAgents().at(1);
    EXPECT_EQ(merged.id, u"openai.codex"_s);
    EXPECT_EQ(merged.capability, AgentDescriptor::Capability::genericLaunch);
    EXPECT_EQ(merged.targetMode, std::nullopt);
    EXPECT_EQ(registry.application(merged).value().name, u"ChatGPT"_s);

    // An agent that is known anyway is not listed again, whatever the user calls it.
    registry.addCustomApplication(applications().path("system/applications/chatgpt.desktop"), u"Mine"_s);
    EXPECT_FALSE(listed(registry).contains(u"Mine"_s));

    const char* const names[] = {"Agent 10", "agent 2", "Agent 2"};
    for (const char* const name : names) registry.addCustomApplication(install(QByteArray("elsewhere/") + name, name));
    EXPECT_THAT(listed(registry).first(3), ElementsAre(u"agent 2"_s, u"Agent 2"_s, u"Agent 10"_s));
}

TEST_F(AgentRegistryTest, KeepsWhatTheUserAdds) {
    const QString entry = applications().path("system/applications/editor.desktop");
    AgentRegistry registry(settings);
    const AgentDescriptor added = registry.addCustomApplication(entry, u" \n"_s);
    EXPECT_EQ(added.displayName, u"Editor"_s);
    EXPECT_EQ(added.bundleIdentifier, u"editor"_s);
    EXPECT_EQ(registry.addCustomApplication(entry, u"Another name"_s), added);
    EXPECT_EQ(AgentRegistry(settings).application(added).value().entryPath, entry) << "also after a restart";

    using Kind = AgentRegistryError::Kind;
    const QString text = folder.write("text.txt", "text");
    const QString nameless = install("elsewhere/", "Nameless");
    EXPECT_EQ(failureOf([&] { registry.addCustomApplication(text); }), Kind::notApplication);
    EXPECT_EQ(failureOf([&] { registry.addCustomApplication(entry + u"x"_s); }), Kind::notApplication);
    EXPECT_EQ(failureOf([&] { registry.addCustomApplication(nameless); }), Kind::missingBundleIdentifier);
    EXPECT_EQ(failureOf([&] { registry.removeCustomAgent(u"openai.codex"_s); }), Kind::agentNotFound);

    registry.removeCustomAgent(added.id);
    EXPECT_FALSE(registry.application(added));
    EXPECT_EQ(registry.addCustomApplication(entry).id, added.id) << "it gets its old place back";

    settings.set(u"brivanta.customAgents.v1"_s, QByteArray("[{}]"));
    EXPECT_FALSE(AgentRegistry(settings).application(added));
}

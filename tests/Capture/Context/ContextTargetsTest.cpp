#include "Capture/Context/ContextTargets.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;

TEST(ContextTargets, KnowThePathOfALocalDocument) {
    const struct {
        QString document;
        std::optional<QString> path;
    } cases[] = {
        {u"file:///home/me/my%20notes.txt"_s, u"/home/me/my notes.txt"_s},
        {u"/home/me/drafts/../a.txt"_s, u"/home/me/a.txt"_s},
        {u"notes/a.txt"_s, std::nullopt},
        {u"ftp://example.com/a.txt"_s, std::nullopt},
        {QString(), std::nullopt},
    };
    for (const auto& one : cases) {
        EXPECT_EQ(ContextTargets::documentPath(one.document), one.path) << one.document.toStdString();
    }
}

TEST(ContextTargets, FindTheNearestProjectAboveADocument) {
    const TemporaryFolder folder;
    folder.makeFolder(u"work/.git");
    folder.write(u"work/app/Package.swift");
    const QString document = folder.write(u"work/app/src/main/a.swift");
    const auto rootOf = [](const QString& path) { return ContextTargets::findDocument(path).workspaceRoot; };
    EXPECT_EQ(rootOf(document), folder.path(u"work/app"));
    EXPECT_EQ(rootOf(folder.path(u"work/app")), folder.path(u"work/app"));
    EXPECT_EQ(rootOf(folder.path(u"work/missing/b.txt")), folder.path(u"work"));
    EXPECT_EQ(rootOf(folder.path(u"other.txt")), std::nullopt);
    EXPECT_EQ(rootOf(folder.path(u"work/"_s + u"x/"_s.repeated(15) + u"a.txt"_s)), folder.path(u"work"));
    EXPECT_EQ(rootOf(folder.path(u"work/"_s + u"x/"_s.repeated(16) + u"a.txt"_s)), std::nullopt) << "too far away";
    EXPECT_TRUE(ContextTargets::findDocument(document).exists.value());
    EXPECT_FALSE(ContextTargets::findDocument(folder.path(u"work/missing/b.txt")).exists.value());
}

TEST(ContextTargets, StartWithTheSurest) {
    const ContextSnapshot local{.bundleIdentifier = u"org.example.editor"_s,
                                .windowTitle = u"a.txt"_s,
                                .documentPath = u"/home/me/project/a.txt"_s,
                                .workspacePath = u"/home/me/project"_s};
    const auto locators = ContextTargets::targetLocators(local, false);
    std::vector<std::array<QString, 3>> found;
    for (const TargetLocator& one : locators) {
        const QString& strength = *valueIn(one.attributes, u"strength"_s).string();
        found.push_back({one.kind, one.displayName.value_or(u"-"_s), strength});
    }
    const std::vector<std::array<QString, 3>> expected{
        {u"workspace-path"_s, u"project"_s, u"strong"_s},
        {u"file-path"_s, u"a.txt"_s, u"strong"_s},
        {u"app-bundle"_s, u"-"_s, u"scope"_s},
        {u"window-title"_s, u"a.txt"_s, u"weak"_s},
    };
    EXPECT_EQ(found, expected);
    EXPECT_EQ(valueIn(locators[0].attributes, u"existsAtCapture"_s), JSONValue(true));
    EXPECT_EQ(valueIn(locators[1].attributes, u"existsAtCapture"_s), JSONValue(false));

    const ContextSnapshot web{.windowTitle = QString(), .url = u"https://example.com/a?b"_s};
    const auto addresses = ContextTargets::targetLocators(web, std::nullopt);
    ASSERT_EQ(addresses.size(), 1u);
    EXPECT_EQ(addresses[0].displayName, u"example.com");
    // Computed by: printf 'url\0https://example.com/a?b' | sha256sum
    EXPECT_EQ(addresses[0].id, u"target-933f7a47a6313fc76696");
}

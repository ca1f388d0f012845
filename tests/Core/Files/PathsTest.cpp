#include "Core/Files/FileUrl.h"
#include "Core/Files/Paths.h"
#include "Support/FileFailure.h"
#include "Support/TemporaryFolder.h"

#include <QSysInfo>

#include <gtest/gtest.h>

namespace {

QString text(const char* utf8) { return QString::fromUtf8(utf8); }

}  // namespace

TEST(Paths, TakesPathsApart) {
    struct Case {
        const char *path, *parent, *name, *extension;
    };
    for (const auto& [path, parent, name, extension] : std::initializer_list<Case>{
             {"/a/b.tar.gz", "/a", "b.tar.gz", "gz"},
             {"/a.b/c/", "/a.b", "c", ""},
             {"/.hidden", "/", ".hidden", ""},
             {"/a/./b/../名.PNG", "/a", "名.PNG", "PNG"},
             {"/a.", "/", "a.", ""},
             {"/../..", "/", "", ""},
             {"report.pdf", ".", "report.pdf", "pdf"},
         }) {
        EXPECT_EQ(Paths::parent(text(path)), text(parent)) << path;
        EXPECT_EQ(Paths::fileName(text(path)), text(name)) << path;
        EXPECT_EQ(Paths::extension(text(path)), text(extension)) << path;
    }
}

TEST(Paths, KnowsWhatLiesInside) {
    EXPECT_TRUE(Paths::isInside(text("/A/B/../C"), text("/A/")));
    EXPECT_TRUE(Paths::isInside(text("/A"), text("/A")));
    EXPECT_TRUE(Paths::isInside(text("/A"), text("/")));
    EXPECT_FALSE(Paths::isInside(text("/AB"), text("/A")));
    EXPECT_FALSE(Paths::isInside(text("/A/../B"), text("/A")));

    const TemporaryFolder folder;
    const QString root = folder.makeFolder("root");
    const QString outside = folder.makeFolder("outside");
    folder.makeLink("root/out", outside);
    folder.makeLink("in", root);
    EXPECT_TRUE(Paths::isInside(folder.path("root/out/x"), root));
    EXPECT_FALSE(Paths::isInsideResolved(folder.path("root/out/x"), root));
    EXPECT_TRUE(Paths::isInsideResolved(folder.path("in/missing/x"), root));
    EXPECT_FALSE(Paths::isStrictlyInside(folder.path("in/missing/x"), root));
    EXPECT_TRUE(Paths::isStrictlyInside(folder.path("in/missing/x"), folder.path("in")));
    EXPECT_FALSE(Paths::isStrictlyInside(root, root));

    folder.makeLink("root/deep link", folder.makeFolder("root/a/b"));
    EXPECT_TRUE(Paths::isDirectlyInside(folder.path("in/a"), folder.path("in/")));
    EXPECT_FALSE(Paths::isDirectlyInside(folder.path("root/a/b"), root));
    EXPECT_FALSE(Paths::isDirectlyInside(folder.path("root/deep link"), root));
    EXPECT_FALSE(Paths::isDirectlyInside(text("/"), text("/")));

    // Nothing that can't be followed may look like a place inside something.
    folder.makeLink("root/broken", folder.path("missing"));
    folder.makeLink("root/loop", folder.path("root/loop"));
    for (const QString& path : {QString(), text("relative"), folder.path("root/broken/x"), folder.path("root/loop")}) {
        EXPECT_NE(fileFailureOf([&] { Paths::isInsideResolved(path, root); }), std::nullopt) << path.toStdString();
    }
}

TEST(Paths, AcceptsOnlyEntriesThatStayBelowTheirFolder) {
    EXPECT_EQ(Paths::contained(text("assets/a..b/名 1.png"), text("/root/")), text("/root/assets/a..b/名 1.png"));
    for (const char* path : {"", "/a", "a/", "a//b", ".", "./a", "a/..", "../a", "a\\b", "a\tb", "a\x7F"}) {
        EXPECT_EQ(Paths::contained(text(path), text("/root")), std::nullopt) << path;
    }
    EXPECT_FALSE(Paths::isEntryPath(text("a") + QChar(0) + text("b")));
}

TEST(Paths, ShortensNamesBetweenCharacters) {
    const QString family = text("👨‍👩‍👧");  // one character of 18 bytes
    EXPECT_EQ(Paths::shortenedFileName(family + text(".txt"), 22), family + text(".txt"));
    EXPECT_EQ(Paths::shortenedFileName(text("报") + family + text(".txt"), 22), text("报.txt"));
    const QString shortened = Paths::shortenedFileName(QString(300, QChar(0x62A5)) + text(".pdf"));
    EXPECT_EQ(shortened, QString(83, QChar(0x62A5)) + text(".pdf"));
    EXPECT_EQ(Paths::shortenedFileName(text("a.") + QString(300, u'b')).size(), 255);
}

TEST(FileUrl, NamesLocalFilesOnly) {
    const QString path = text("/home/我/My notes 100%#?.zip");
    EXPECT_EQ(FileUrl::text(path), text("file:///home/%E6%88%91/My%20notes%20100%25%23%3F.zip"));
    EXPECT_EQ(FileUrl::path(FileUrl::text(path)), path);
    EXPECT_EQ(FileUrl::path(text("file://localhost/a/")), text("/a"));
    EXPECT_EQ(FileUrl::path(text("FILE://") + QSysInfo::machineHostName() + text("/a")), text("/a"));
    for (const char* other :
         {"", "/a", "file:a", "file://server/a", "https://localhost/a", "file:///a%00b", "file:///a#b"}) {
        EXPECT_EQ(FileUrl::path(text(other)), std::nullopt) << other;
    }
}

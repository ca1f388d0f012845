#include "Core/Files/Folders.h"
#include "Core/Files/ScratchFolder.h"
#include "Support/FileFailure.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

using Kind = FileError::Kind;

namespace {

unsigned permissions(const QString& path) {
    struct stat status;
    ::stat(path.toUtf8().constData(), &status);
    return status.st_mode & 07777;
}

}  // namespace

TEST(Folders, AreMadeForTheirOwnerAlone) {
    const TemporaryFolder folder;
    const QString deep = folder.path("a/b/c");
    EXPECT_EQ(fileFailureOf([&] { Files::createFolder(deep); }), Kind::missing);
    Files::ensureFolder(deep);
    Files::ensureFolder(deep + u'/');
    EXPECT_EQ(permissions(folder.path("a")), 0700);
    EXPECT_EQ(permissions(deep), 0700);
    EXPECT_EQ(fileFailureOf([&] { Files::createFolder(deep); }), Kind::exists);

    for (const unsigned open : {0755U, 0750U, 0701U}) {
        ::chmod(deep.toUtf8().constData(), open);
        Files::ensureFolder(deep);
        EXPECT_EQ(permissions(deep), open);
        Files::ensurePrivateFolder(deep);
        EXPECT_EQ(permissions(deep), 0700);
    }

    const QString link = folder.makeLink("link", deep);
    for (const QString& path : {link, link + u'/', folder.write("file"), folder.makeLink("broken", folder.path("x"))}) {
        EXPECT_EQ(fileFailureOf([&] { Files::ensureFolder(path); }), Kind::unsafe) << path.toStdString();
        EXPECT_EQ(fileFailureOf([&] { Files::ensurePrivateFolder(path); }), Kind::unsafe) << path.toStdString();
    }
}

TEST(Folders, ListTheirContentsInAStableOrder) {
    const TemporaryFolder folder;
    folder.write("b/z");
    folder.write("b/.hidden");
    folder.write("b-a");
    folder.write("\U0001F600");  // sorts before U+FF21 where texts are compared as UTF-16
    folder.write("\uFF21");
    folder.makeLink("c", folder.path("b"));
    const auto entry = [](const char* path, FileKind kind) { return FolderEntry{QString::fromUtf8(path), kind}; };
    EXPECT_EQ(Files::contents(folder.path()),
              (std::vector{entry("b", FileKind::folder), entry("b-a", FileKind::file),
                           entry("b/.hidden", FileKind::file), entry("b/z", FileKind::file), entry("c", FileKind::link),
                           entry("\uFF21", FileKind::file), entry("\U0001F600", FileKind::file)}));
    EXPECT_EQ(Files::entries(folder.path("b/")),
              (std::vector{entry(".hidden", FileKind::file), entry("z", FileKind::file)}));
    EXPECT_EQ(fileFailureOf([&] { Files::entries(folder.path("c")); }), Kind::unsafe);
    EXPECT_EQ(fileFailureOf([&] { Files::contents(folder.path("missing")); }), Kind::missing);
}

TEST(Folders, AreRemovedWithoutFollowingLinks) {
    const TemporaryFolder folder;
    const QString root = folder.makeFolder("root");
    folder.write("outside/kept", "kept");
    const QString linkedFolder = folder.makeLink("root/link", folder.path("outside"));
    const auto before = folder.snapshot();
    for (const QString& path :
         {root, folder.path("outside"), root + QStringLiteral("/../outside"), linkedFolder, folder.path()}) {
        EXPECT_EQ(fileFailureOf([&] { Files::removeFolder(path, root); }), Kind::unsafe) << path.toStdString();
    }
    EXPECT_EQ(folder.snapshot(), before);

    folder.write("root/session/deep/file");
    folder.makeLink("root/session/deep/link", folder.path("outside"));
    folder.makeLink("root/session/kept", folder.path("outside/kept"));
    Files::removeFolder(folder.path("root/session"), root);
    Files::removeFolder(folder.path("root/session"), root);
    EXPECT_EQ(folder.snapshot(), before);
}

TEST(Folders, ScratchWorkVanishesUnlessItIsKept) {
    const TemporaryFolder folder;
    {
        const ScratchFolder dropped(folder.path("dropped"));
        folder.write("dropped/file");
        ScratchFolder kept(folder.path("scratch"));
        folder.write("scratch/file", "kept");
        EXPECT_EQ(fileFailureOf([&] { ScratchFolder(folder.path("scratch")); }), Kind::exists);
        EXPECT_EQ(fileFailureOf([&] { kept.keepAs(folder.path("dropped")); }), Kind::exists);
        kept.keepAs(folder.path("kept"));
    }
    EXPECT_EQ(folder.snapshot(),
              (std::map<QString, QByteArray>{{QStringLiteral("kept"), "/"}, {QStringLiteral("kept/file"), "kept"}}));
}

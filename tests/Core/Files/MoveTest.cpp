#include "Core/Files/Move.h"
#include "Support/FailingCall.h"
#include "Support/FileFailure.h"
#include "Support/Flushes.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

using Kind = FileError::Kind;

namespace {

void expectNothingIsReplaced() {
    const TemporaryFolder folder;
    const QString file = folder.write("file", "content");
    const QString full = folder.path("full");
    folder.write("full/a", "a");
    const QString empty = folder.makeFolder("empty");
    const QString link = folder.makeLink("link", folder.path("missing"));
    const auto before = folder.snapshot();
    for (const QString& from : {file, full, link}) {
        for (const QString& to : {file, full, empty, link}) {
            if (from == to) continue;
            EXPECT_EQ(fileFailureOf([&] { Files::move(from, to); }), Kind::exists)
                << from.toStdString() << " to " << to.toStdString();
        }
    }
    EXPECT_EQ(fileFailureOf([&] { Files::move(folder.path("nothing"), folder.path("new")); }), Kind::missing);
    EXPECT_EQ(fileFailureOf([&] { Files::move(full, folder.path("no folder/new")); }), Kind::missing);
    EXPECT_EQ(folder.snapshot(), before);

    Files::move(file, folder.path("empty/file"));
    Files::move(full, folder.path("empty/full"));
    EXPECT_EQ(folder.snapshot(),
              (std::map<QString, QByteArray>{{QStringLiteral("empty"), "/"},
                                             {QStringLiteral("empty/file"), "content"},
                                             {QStringLiteral("empty/full"), "/"},
                                             {QStringLiteral("empty/full/a"), "a"},
                                             {QStringLiteral("link"), before.at(QStringLiteral("link"))}}));
}

}  // namespace

TEST(Move, NeverReplacesAnything) { expectNothingIsReplaced(); }

TEST(Move, NeverReplacesAnythingOnOldFileSystems) { withFailingCall(SYS_renameat2, EINVAL, expectNothingIsReplaced); }

TEST(Move, NeverReplacesAnythingWhereFilesHaveOneNameOnly) {
    withFailingCall(SYS_renameat2, EINVAL, [] { withFailingCall(SYS_link, EPERM, expectNothingIsReplaced); });
}

TEST(Move, LeavesNothingAtTheNewPlaceWhenAnOldFileSystemRefuses) {
    const TemporaryFolder folder;
    folder.write("task/a", "content");
    const auto before = folder.snapshot();
    withFailingCall(SYS_renameat2, EINVAL, [&] {
        withFailingCall(SYS_rename, EXDEV, [&] {
            EXPECT_EQ(fileFailureOf([&] { Files::move(folder.path("task"), folder.path("new")); }), Kind::system);
        });
    });
    EXPECT_EQ(folder.snapshot(), before);
}

TEST(Move, IsNotUndoneByAPowerFailure) {
    const TemporaryFolder folder;
    const QString from = folder.write("from/a");
    const QString to = folder.makeFolder("to") + QStringLiteral("/a");
    QStringList flushed;
    watchFlushes(
        [&](const QString& path) {
            EXPECT_TRUE(QFile::exists(to));
            flushed.append(path);
        },
        [&] { Files::move(from, to); });
    EXPECT_EQ(flushed, QStringList({folder.path("to"), folder.path("from")})) << "never without a name";
}

#include "Core/Files/Copy.h"
#include "Core/Files/VantleFileHash.h"
#include "Support/FailingCall.h"
#include "Support/FileFailure.h"
#include "Support/Flushes.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

using Kind = FileError::Kind;

TEST(Copy, CopiesEveryByteAndTellsWhatItCopied) {
    const TemporaryFolder folder;
    for (const int size : {0, 5, (2 << 20) + 7}) {
        const QByteArray content(size, 'x');
        const QString source = folder.write("source", content);
        ::chmod(source.toUtf8().constData(), 0444);

        const CopiedFile copied = Files::copyAndHash(source, folder.path("hashed"));
        EXPECT_EQ(copied.byteSize, size);
        EXPECT_EQ(copied.sha256, VantleFileHash::hexDigest(content));
        EXPECT_EQ(folder.read("hashed"), content);

        Files::copy(source, folder.path("plain"));
        EXPECT_EQ(folder.read("plain"), content);
        withFailingCall(SYS_copy_file_range, EXDEV, [&] { Files::copy(source, folder.path("old system")); });
        EXPECT_EQ(folder.read("old system"), content);

        struct stat status;
        ::stat(folder.path("plain").toUtf8().constData(), &status);
        EXPECT_EQ(status.st_mode & 07777, 0600);
        for (const char* name : {"source", "hashed", "plain", "old system"}) QFile::remove(folder.path(name));
    }
}

TEST(Copy, NeedsNoRoomWhereAFileCanHaveTwoNames) {
    const TemporaryFolder folder;
    const QString source = folder.write("source/a", "content");
    Files::linkOrCopyFolder(folder.path("source"), folder.path("linked"));
    EXPECT_TRUE(Files::isSame(source, folder.path("linked/a")));
    QStringList flushed;
    watchFlushes([&](const QString& path) { flushed.append(path); },
                 [&] { Files::linkOrCopy(source, folder.path("linked/b")); });
    EXPECT_EQ(flushed, QStringList(folder.path("linked"))) << "or the new name may be lost";
    withFailingCall(SYS_linkat, EXDEV, [&] { Files::linkOrCopyFolder(folder.path("source"), folder.path("copied")); });
    EXPECT_FALSE(Files::isSame(source, folder.path("copied/a")));
    EXPECT_EQ(folder.read("copied/a"), "content");

    EXPECT_EQ(fileFailureOf([&] { Files::linkOrCopy(source, folder.path("copied/a")); }), Kind::exists);
    EXPECT_EQ(fileFailureOf([&] { Files::linkOrCopy(folder.makeLink("link", source), folder.path("new")); }),
              Kind::unsafe);
}

TEST(Copy, FailuresLeaveNothingBehind) {
    const TemporaryFolder folder;
    const QString source = folder.write("source", QByteArray(3 << 20, 'x'));
    const QString taken = folder.write("taken", "mine");
    const QString link = folder.makeLink("link", source);
    const auto before = folder.snapshot();

    EXPECT_EQ(fileFailureOf([&] { Files::copy(source, taken); }), Kind::exists);
    EXPECT_EQ(fileFailureOf([&] { Files::copyAndHash(source, taken); }), Kind::exists);
    EXPECT_EQ(fileFailureOf([&] { Files::copy(link, folder.path("new")); }), Kind::unsafe);

    int asked = 0;
    const auto stopAtSecondPiece = [&] {
        if (++asked == 2) throw CancelledError();
    };
    EXPECT_THROW(Files::copyAndHash(source, folder.path("new"), stopAtSecondPiece), CancelledError);
    asked = 0;
    EXPECT_THROW(Files::copy(source, folder.path("new"), stopAtSecondPiece), CancelledError);
    EXPECT_EQ(folder.snapshot(), before);

    const TemporaryFolder files;
    files.write("all/a", "content");
    withFailingCall(SYS_syncfs, EIO, [&] {
        EXPECT_EQ(fileFailureOf([&] { Files::copyFolder(files.path("all"), folder.path("new")); }), Kind::system)
            << "after a power failure the files would be empty";
    });
    EXPECT_EQ(folder.snapshot(), before);
}

TEST(Copy, CopiesWholeFolders) {
    const TemporaryFolder folder;
    folder.write("source/assets/audio/a.m4a", "sound");
    folder.write("source/.hidden", "x");
    folder.makeFolder("source/empty");
    Files::copyFolder(folder.path("source"), folder.path("copy"));
    auto copy = folder.snapshot();
    EXPECT_EQ(copy.size(), 12);
    for (const auto& [name, content] : folder.snapshot()) {
        if (name.startsWith(QStringLiteral("source"))) {
            EXPECT_EQ(copy[QStringLiteral("copy") + name.mid(6)], content) << name.toStdString();
        }
    }

    EXPECT_EQ(fileFailureOf([&] { Files::copyFolder(folder.path("source"), folder.path("copy")); }), Kind::exists);
    folder.makeLink("source/assets/link", folder.path("copy"));
    const auto before = folder.snapshot();
    EXPECT_EQ(fileFailureOf([&] { Files::copyFolder(folder.path("source"), folder.path("new")); }), Kind::unsafe);
    EXPECT_EQ(folder.snapshot(), before);
}

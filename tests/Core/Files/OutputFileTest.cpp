#include "Core/Files/OutputFile.h"
#include "Support/FailingCall.h"
#include "Support/FileFailure.h"
#include "Support/Flushes.h"
#include "Support/FullDisk.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

using Kind = FileError::Kind;

TEST(OutputFile, ReplacesAFileAsAWhole) {
    const TemporaryFolder folder;
    const QString path = folder.write("a.json", "old");
    ::chmod(path.toUtf8().constData(), 0444);
    Files::write(path, "new");
    EXPECT_EQ(folder.read("a.json"), "new");
    EXPECT_EQ(folder.snapshot().size(), 1);

    struct stat status;
    ::stat(path.toUtf8().constData(), &status);
    EXPECT_EQ(status.st_mode & 07777, 0600);
}

TEST(OutputFile, RefusesWhatItMustNotReplace) {
    const TemporaryFolder folder;
    const QString file = folder.write("file", "content");
    const QString link = folder.makeLink("link", file);
    const QString brokenLink = folder.makeLink("broken link", folder.path("missing"));
    const QString emptyFolder = folder.makeFolder("folder");
    const auto before = folder.snapshot();

    for (const QString& path : {link, brokenLink, emptyFolder}) {
        EXPECT_EQ(fileFailureOf([&] { Files::write(path, "x"); }), Kind::unsafe) << path.toStdString();
    }
    for (const QString& path : {file, link, brokenLink, emptyFolder}) {
        EXPECT_EQ(fileFailureOf([&] { Files::writeNew(path, "x"); }), Kind::exists) << path.toStdString();
    }
    EXPECT_EQ(fileFailureOf([&] { Files::write(folder.path("missing/a"), "x"); }), Kind::missing);
    EXPECT_EQ(folder.snapshot(), before);
}

TEST(OutputFile, RefusesANameThatIsTakenMeanwhile) {
    const TemporaryFolder folder;
    {
        OutputFile file(folder.path("a"));
        file.write("mine");
        folder.write("a", "another's");
        EXPECT_EQ(fileFailureOf([&] { file.finish(); }), Kind::exists);
    }
    EXPECT_EQ(folder.snapshot(), (std::map<QString, QByteArray>{{QStringLiteral("a"), "another's"}}));
}

TEST(OutputFile, OutlivesAPowerFailureAtAnyMoment) {
    const TemporaryFolder folder;
    const QString path = folder.write("a", "old");
    std::vector<std::pair<bool, QByteArray>> flushes;  // whether the folder, and what the name stands for by then
    watchFlushes([&](const QString& flushed) { flushes.emplace_back(flushed == folder.path(), folder.read("a")); },
                 [&] { Files::write(path, "new"); });
    EXPECT_EQ(flushes, (std::vector<std::pair<bool, QByteArray>>{{false, "old"}, {true, "new"}}));
}

TEST(OutputFile, AFullDiskLeavesTheOldContentAndNothingElse) {
    const TemporaryFolder folder;
    const QString path = folder.write("任务.txt", "old");
    const auto before = folder.snapshot();
    for (const auto& [call, code] : {std::pair(SYS_fsync, ENOSPC), {SYS_rename, ENOSPC}, {SYS_fsync, EDQUOT}}) {
        withFailingCall(call, code, [&] {
            try {
                Files::write(path, "new");
                ADD_FAILURE() << "no failure";
            } catch (const FileError& error) {
                EXPECT_TRUE(lacksRoom(std::current_exception())) << code;
                EXPECT_EQ(error.path(), path);
                EXPECT_EQ(error.message(), QStringLiteral("“任务.txt” could not be saved: the disk is full."));
            }
        });
        EXPECT_EQ(folder.snapshot(), before);
    }
}

TEST(OutputFile, WritesThatEndHalfWayAreFailures) {
    const TemporaryFolder folder;
    withFilesLimitedTo(1000, [&] {
        EXPECT_EQ(fileFailureOf([&] { Files::write(folder.path("a"), QByteArray(1001, 'x')); }), Kind::system);
    });
    EXPECT_TRUE(folder.snapshot().empty());
}

#include "Core/Files/FileStatus.h"
#include "Core/Files/OutputFile.h"
#include "Core/Files/Paths.h"
#include "Platform/DataFolderLock.h"
#include "Support/FailureText.h"
#include "Support/TemporaryFolder.h"

#include <QProcess>

#include <gtest/gtest.h>
#include <optional>

TEST(DataFolderLock, GivesTheFolderToOneAtATime) {
    const TemporaryFolder folder;
    std::optional<DataFolderLock> first(folder.path());
    EXPECT_THROW(DataFolderLock second(folder.path()), DataFolderInUseError);
    first.reset();
    EXPECT_NO_THROW(DataFolderLock third(folder.path()));
}

TEST(DataFolderLock, IsNotKeptByAProgramThatOutlivesTheApplication) {
    const TemporaryFolder folder;
    std::optional<DataFolderLock> lock(folder.path());
    QProcess helper;
    helper.start(QStringLiteral("cat"), {});
    ASSERT_TRUE(helper.waitForStarted());
    lock.reset();
    EXPECT_NO_THROW(DataFolderLock next(folder.path()));
    helper.closeWriteChannel();
    helper.waitForFinished();
}

TEST(DataFolderLock, RemovesWhatAKilledProcessWasWriting) {
    const TemporaryFolder folder;
    folder.write("settings.json", "{}");
    const QString unfinished = Paths::unfinished(folder.path("settings.json"));
    Files::writeNew(unfinished, "{");
    {
        const DataFolderLock lock(folder.path());
        EXPECT_FALSE(Files::exists(unfinished));
        EXPECT_TRUE(Files::exists(folder.path("settings.json")));
        // Whoever is refused removes nothing: it may be what the other process is writing.
        Files::writeNew(unfinished, "{");
        EXPECT_THROW(DataFolderLock second(folder.path()), DataFolderInUseError);
        EXPECT_TRUE(Files::exists(unfinished));
    }
}

TEST(DataFolderLock, FollowsNoLink) {
    const TemporaryFolder folder;
    folder.makeLink("data/.lock", folder.path("elsewhere"));
    EXPECT_NE(failureTextOf([&] { DataFolderLock lock(folder.path("data")); }), QString());
    EXPECT_EQ(folder.snapshot().count(QStringLiteral("elsewhere")), 0U);
}

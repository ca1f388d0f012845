#include "Core/Files/FileStatus.h"
#include "Platform/ApplicationFolders.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

TEST(ApplicationFolders, LieInThePrivateDataFolderBehindALinkedHome) {
    const TemporaryFolder disk;
    disk.makeFolder("real home");
    qputenv("XDG_DATA_HOME", (disk.makeLink("home", disk.path("real home")) + QStringLiteral("/share")).toUtf8());

    const ApplicationFolders folders;
    EXPECT_EQ(folders.data(), disk.path("real home/share/Orvel Rududizir"));
    EXPECT_EQ(folders.taskLibrary(), disk.path("real home/share/Orvel Rududizir/Task Library"));
    struct stat status;
    ::stat(folders.data().toUtf8().constData(), &status);
    EXPECT_EQ(status.st_mode & 07777, 0700);
}

TEST(ApplicationFolders, TemporaryWorkEndsWithItsProcess) {
    const TemporaryFolder home;
    qputenv("XDG_DATA_HOME", home.path().toUtf8());
    const ApplicationFolders living;
    home.write("Orvel Rududizir/Temporary/killed/deep/file");
    QString ended;
    {
        const ApplicationFolders other;
        ended = other.temporary();
        EXPECT_TRUE(Files::isFolder(ended));
        EXPECT_TRUE(Files::isFolder(living.temporary()));
    }
    EXPECT_FALSE(Files::exists(ended));
    EXPECT_FALSE(Files::exists(home.path("Orvel Rududizir/Temporary/killed")));
}

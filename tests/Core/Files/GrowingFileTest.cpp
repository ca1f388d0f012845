#include "Core/Files/GrowingFile.h"
#include "Support/FileFailure.h"
#include "Support/FullDisk.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

TEST(GrowingFile, CanBeReadMeanwhileByItsOwnerAlone) {
    const TemporaryFolder folder;
    const QString path = folder.path("a");
    GrowingFile file(path);
    file.append("one");
    EXPECT_EQ(folder.read("a"), "one");
    file.append("two");
    EXPECT_EQ(folder.read("a"), "onetwo");

    struct stat status;
    ::stat(path.toUtf8().constData(), &status);
    EXPECT_EQ(status.st_mode & 07777, 0600);
    EXPECT_EQ(fileFailureOf([&] { GrowingFile again(path); }), FileError::Kind::exists);
}

TEST(GrowingFile, HasNoHoleAfterTheDiskWasFull) {
    const TemporaryFolder folder;
    GrowingFile file(folder.path("a"));
    withFilesLimitedTo(5, [&] {
        EXPECT_TRUE(fileFailureOf([&] { file.append("12345678"); }));
        EXPECT_TRUE(fileFailureOf([&] { file.append("9"); }));
    });
    file.append("0");
    EXPECT_EQ(folder.read("a"), "1234567890");
}

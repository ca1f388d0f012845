#include "Bundle/Library/VantleExportedArchive.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

TEST(VantleExportedArchive, MatchesOnlyTheVeryFilesThatWereExported) {
    const TemporaryFolder folder;
    const auto exported = [&] {
        VantleExportedArchive archive;
        archive.sourcePath = folder.write("source.zip", "PK");
        archive.exportPath = folder.write("export.zip", "PK");
        archive.sourceIdentity = Files::identity(archive.sourcePath).value();
        archive.exportIdentity = Files::identity(archive.exportPath).value();
        EXPECT_TRUE(archive.identitiesMatch());
        return archive;
    };
    for (const auto& changedPath : {&VantleExportedArchive::sourcePath, &VantleExportedArchive::exportPath}) {
        VantleExportedArchive archive = exported();
        const QString path = archive.*changedPath;
        QFile::rename(path, folder.path("same"));
        EXPECT_FALSE(archive.identitiesMatch()) << "missing";
        QFile::link(folder.path("same"), path);
        EXPECT_FALSE(archive.identitiesMatch()) << "a link to the same file";
        QFile::remove(path);
        QFile::copy(folder.path("same"), path);
        EXPECT_FALSE(archive.identitiesMatch()) << "other file, same bytes";
        QFile::remove(folder.path("same"));
    }
}

TEST(VantleExportedArchive, EndsTheAccessOnceWithItsLastCopy) {
    int ended = 0;
    VantleExportedArchive archive;
    archive.accessLease = std::make_shared<TaskBundleExportAccessLease>([&] { ++ended; });
    std::optional copy = archive;
    archive.accessLease = std::make_shared<TaskBundleExportAccessLease>();
    EXPECT_EQ(archive, *copy);
    EXPECT_EQ(ended, 0);
    copy.reset();
    EXPECT_EQ(ended, 1);
}

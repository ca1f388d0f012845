#include "Platform/DataFolderLock.h"
#include "Support/FailureText.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <optional>

TEST(DataFolderLock, GivesTheFolderToOneAtATime) {
    const TemporaryFolder folder;
    std::optional<DataFolderLock> first(folder.path());
    EXPECT_THROW(DataFolderLock second(folder.path()), DataFolderInUseError);
    first.reset();
    EXPECT_NO_THROW(DataFolderLock third(folder.path()));
}

TEST(DataFolderLock, FollowsNoLink) {
    const TemporaryFolder folder;
    folder.makeLink("data/.lock", folder.path("elsewhere"));
    EXPECT_NE(failureTextOf([&] { DataFolderLock lock(folder.path("data")); }), QString());
    EXPECT_EQ(folder.snapshot().count(QStringLiteral("elsewhere")), 0U);
}

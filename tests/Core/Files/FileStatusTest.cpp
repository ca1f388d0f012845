#include "Core/Files/FileStatus.h"
#include "Support/FileFailure.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

/// The clock of a file system may move in steps of some milliseconds.
void waitForNextTime(const TemporaryFolder& folder, const FileIdentity& known) {
    const auto time = [](const FileIdentity& file) {
        return std::pair(file.statusChangeSeconds, file.statusChangeNanoseconds);
    };
    while (time(*Files::identity(folder.write("clock"))) == time(known)) QFile::remove(folder.path("clock"));
}

}  // namespace

TEST(FileStatus, IdentityChangesWithEveryVersionAndName) {
    const TemporaryFolder folder;
    const QString path = folder.write("a", "same");
    auto known = Files::identity(path);
    EXPECT_EQ(known->byteSize, 4);
    EXPECT_EQ(Files::identity(path), known);

    const struct {
        const char* name;
        std::function<void()> change;
        bool keepsContent = false;
    } changes[] = {
        {"written", [&] { folder.write("a", "same"); }},
        {"protected", [&] { Files::makeReadOnly(path); }, true},
        {"dated", [&] { Files::setModificationDate(path, *dateFromSecondsSince1970(5)); }},
        {"renamed", [&] { QFile::rename(path, folder.path("b")), QFile::rename(folder.path("b"), path); }, true},
        {"replaced", [&] { QFile::remove(path), folder.write("a", "same"); }},
    };
    for (const auto& [name, change, keepsContent] : changes) {
        const auto before = known;
        waitForNextTime(folder, *before);
        change();
        known = Files::identity(path);
        EXPECT_NE(known, before) << name;
        EXPECT_EQ(known->hasSameContent(*before), keepsContent) << name;
    }
    EXPECT_EQ(Files::identity(folder.makeLink("link", path)), std::nullopt);
    EXPECT_EQ(Files::identity(folder.path()), std::nullopt);
}

TEST(FileStatus, TellsNamesOfOneFileFromCopies) {
    const TemporaryFolder folder;
    const QString path = folder.write("a");
    ::link(path.toUtf8().constData(), folder.path("second name").toUtf8().constData());
    EXPECT_TRUE(Files::isSame(path, folder.path("second name")));
    EXPECT_FALSE(Files::isSame(path, folder.write("copy")));
    EXPECT_FALSE(Files::isSame(path, folder.makeLink("link", path)));
    EXPECT_FALSE(Files::isSame(folder.path("missing"), folder.path("missing")));
}

TEST(FileStatus, KeepsDatesToTheNanosecond) {
    const TemporaryFolder folder;
    const QString path = folder.write("a");
    for (const auto time : {std::chrono::nanoseconds(1'700'000'000'123'456'789), std::chrono::nanoseconds(-1)}) {
        Files::setModificationDate(path, Date(time));
        EXPECT_EQ(Files::modificationDate(path), Date(time));
    }
    EXPECT_EQ(Files::modificationDate(folder.path("missing")), std::nullopt);
    EXPECT_EQ(fileFailureOf([&] { Files::setModificationDate(folder.path("missing"), Date()); }),
              FileError::Kind::missing);
}

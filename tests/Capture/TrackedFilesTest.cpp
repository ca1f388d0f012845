#include "Capture/TrackedFiles.h"
#include "Core/Time/Clock.h"
#include "Support/TemporaryFolder.h"

#include <QFile>

#include <gtest/gtest.h>
#include <thread>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

class TrackedFilesTest : public testing::Test {
  protected:
    TrackedFilesTest() {
        for (const auto& name : {"Done", "Old", "Old/Done", "Inbox"}) folder.makeFolder(name);
    }

    QString path(const QString& name) const { return folder.path(name); }
    std::optional<QString> newFolderOf(const TrackedFiles& files, Date since) const {
        return files.newFolder(since, folder.path());
    }

    const TemporaryFolder folder;
    const SystemClock clock;
    const QString letter = folder.write(u"Inbox/Letter.pdf", "for Anna");
};

}  // namespace

TEST_F(TrackedFilesTest, AreFoundWhereTheyWerePasted) {
    folder.write(u"Old/Letter.pdf", "for Anna");  // a copy from before
    const TrackedFiles copied({letter});
    const Date paste = clock.now() + 100ms;
    std::this_thread::sleep_until(paste);
    EXPECT_EQ(newFolderOf(copied, paste), std::nullopt);
    QFile::copy(letter, path(u"Old/Done/Letter.pdf"_s));
    EXPECT_EQ(newFolderOf(copied, paste), path(u"Old/Done"_s));
    EXPECT_EQ(newFolderOf(copied, clock.now() + 100ms), std::nullopt) << "the next paste led elsewhere";
    QFile::copy(letter, path(u"Done/Letter.pdf"_s));
    EXPECT_EQ(newFolderOf(copied, paste), std::nullopt) << "it may be either";
}

TEST_F(TrackedFilesTest, AreFoundWhereTheyWereMoved) {
    const TrackedFiles cut({letter, path(u"Old"_s)}), folderCut({path(u"Old"_s)});
    const Date paste = clock.now() + 100ms;
    std::this_thread::sleep_until(paste);
    QFile::rename(letter, path(u"Done/Letter.pdf"_s));
    EXPECT_EQ(newFolderOf(cut, paste), path(u"Done"_s));
    QFile::rename(path(u"Old"_s), path(u"Inbox/Old"_s));
    EXPECT_EQ(newFolderOf(folderCut, paste), path(u"Inbox"_s));
}

TEST_F(TrackedFilesTest, AreKnownAgainOnceTheyHaveMoved) {
    const QString other = folder.write(u"Inbox/Other.pdf", "for Ben");
    const TrackedFiles copied({letter, other});
    EXPECT_FALSE(copied.haveBecome({letter, other}, clock.now())) << "they were copied again";
    const QString moved = path(u"Done/Letter.pdf"_s), renamed = path(u"Inbox/Renamed.pdf"_s);
    QFile::rename(letter, moved);
    QFile::rename(other, renamed);
    EXPECT_TRUE(copied.haveBecome({moved, renamed}, clock.now()));
    EXPECT_FALSE(copied.haveBecome({moved, folder.write(u"Inbox/New.pdf", "")}, clock.now()));
    EXPECT_FALSE(copied.haveBecome({}, clock.now())) << "it is a text";
    EXPECT_FALSE(copied.haveBecome({moved, renamed}, clock.now() + 5s)) << "the user copies them there";
}

TEST_F(TrackedFilesTest, AreAlsoFoundByTheirNamesAlone) {
    folder.write(u"Old/Letter.pdf", "for Anna");
    std::this_thread::sleep_for(100ms);
    const Date drop = clock.now();
    EXPECT_EQ(folderOfNewcomer(u"Letter.pdf"_s, drop, folder.path()), std::nullopt) << "it was dropped where it lay";
    QFile::rename(letter, path(u"Old/Done/Letter.pdf"_s));
    EXPECT_EQ(folderOfNewcomer(u"Letter.pdf"_s, drop, folder.path()), path(u"Old/Done"_s));
    QFile::rename(path(u"Inbox"_s), path(u"Done/Inbox"_s));
    EXPECT_EQ(folderOfNewcomer(u"Inbox"_s, drop, folder.path()), path(u"Done"_s)) << "a folder";
}

#include "App/Packaging/PackagingArtifactCleanup.h"
#include "Core/Files/Folders.h"
#include "Core/Files/OutputFile.h"
#include "Core/Uuid.h"
#include "Support/Interruption.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using Recovery = PackagingBuiltZIPRecovery;

namespace {

class PackagingArtifactCleanupTest : public testing::Test {
  protected:
    PackagingArtifactCleanupTest() {
        folder.write(session + u"/audio/original.m4a"_s, "sound");
        folder.write(session + u"/pending-transcription.json"_s, "{}");
        folder.write("Captures/other/audio.m4a", "other sound");
        libraryZIP = folder.write("Task Library/1.brivanta.zip", "ZIP");
    }

    const TemporaryFolder folder;
    const QUuid id = QUuid::createUuid();
    const QString session = u"Captures/"_s + uuidText(id);
    const QString recovery = u"Packaging Recovery/"_s + uuidText(id);
    const PackagingArtifactCleanup::Folders folders{.captures = folder.path("Captures"),
                                                    .taskLibrary = folder.path("Task Library"),
                                                    .packagingRecovery = folder.path("Packaging Recovery")};
    QString libraryZIP;
    PackagingArtifactCleanup cleanup{folders, id};
};

}  // namespace

TEST(PackagingArtifactCleanup, NoInterruptionLosesOrDoublesARecording) {
    const QUuid id = QUuid::createUuid();
    const auto foldersIn = [](const QString& folder) {
        return PackagingArtifactCleanup::Folders{.captures = folder + u"/Captures"_s,
                                                 .taskLibrary = folder + u"/Task Library"_s,
                                                 .packagingRecovery = folder + u"/Packaging Recovery"_s};
    };
    const auto record = [=](const QString& folder) {
        const QString session = foldersIn(folder).captures + u'/' + uuidText(id);
        Files::ensureFolder(session + u"/audio"_s);
        Files::writeNew(session + u"/audio/original.m4a"_s, "sound");
        Files::writeNew(session + u"/picture.png"_s, "picture");
    };
    const auto whatIsThere = [](const QString& folder) {
        QStringList found;
        for (const FolderEntry& entry : Files::contents(folder)) {
            if (entry.kind == FileKind::file) found.append(entry.path);
        }
        return found.join(u'\n');
    };
    expectWholeOrNothing(
        {.prepare = record,
         .run = [=](const QString& folder) { PackagingArtifactCleanup(foldersIn(folder), id).preserveRawEvidence(); },
         .state = whatIsThere});
}

TEST_F(PackagingArtifactCleanupTest, AFailedAttemptLeavesEverythingForTheNext) {
    const QString zip = folder.write(session + u"/background-input.brivanta.zip"_s, "bundle");
    const auto before = folder.snapshot();

    const Recovery builtZIP = cleanup.preserveBuiltZIPReliably(zip);
    EXPECT_EQ(builtZIP, (Recovery{.kind = Recovery::Kind::durable,
                                  .path = folder.path(recovery + u"/built-background-input.brivanta.zip"_s)}));
    EXPECT_EQ(folder.read(recovery + u"/built-background-input.brivanta.zip"_s), "bundle");
    const QString evidence = folder.path(recovery + u"/raw-evidence"_s);
    EXPECT_EQ(cleanup.preserveRawEvidence(), evidence);
    EXPECT_FALSE(Files::exists(folder.path(session)));
    EXPECT_EQ(folder.read(recovery + u"/raw-evidence/audio/original.m4a"_s), "sound");

    PackagingArtifactCleanup next(folders, id);
    next.returnPreservedFiles();
    next.returnPreservedFiles();
    auto after = folder.snapshot();
    EXPECT_EQ(after.erase(u"Packaging Recovery"_s) + after.erase(recovery), 2);
    EXPECT_EQ(after, before);

    // What is left of the failed attempt must not take the recording away from the next.
    EXPECT_EQ(cleanup.preserveRawEvidence(), evidence);
    EXPECT_TRUE(Files::exists(folder.path(session)));
}

TEST_F(PackagingArtifactCleanupTest, WhatCanNotBeMovedStaysWhereItIs) {
    const auto expectUnmoved = [&] {
        const auto before = folder.snapshot();
        EXPECT_EQ(PackagingArtifactCleanup(folders, id).preserveRawEvidence(), folder.path(session));
        auto after = folder.snapshot();
        after.erase(u"Packaging Recovery"_s);
        after.erase(recovery);
        EXPECT_THAT(before, testing::IsSupersetOf(after));
    };
    const QString link = folder.makeLink(session + u"/audio/link"_s, libraryZIP);
    expectUnmoved();
    QFile::remove(link);
    folder.write(recovery + u"/raw-evidence/older"_s);
    expectUnmoved();

    EXPECT_EQ(cleanup.preserveBuiltZIPReliably(libraryZIP), (Recovery{Recovery::Kind::original, libraryZIP}));
    EXPECT_TRUE(Files::exists(libraryZIP));
    for (const QString& noFile : {folder.path("missing.zip"), folder.makeLink("link.zip", libraryZIP), folder.path()}) {
        EXPECT_EQ(cleanup.preserveBuiltZIPReliably(noFile).kind, Recovery::Kind::unavailable);
    }
    EXPECT_EQ(PackagingArtifactCleanup(folders, QUuid::createUuid()).preserveRawEvidence(), std::nullopt);
}

TEST_F(PackagingArtifactCleanupTest, TheRecordingGoesOnlyWhenTheLibraryHasItsBundle) {
    const QString temporaryZIP = folder.write("Temporary/built.zip");
    const auto before = folder.snapshot();
    for (const QString& notStored : {QString(), folder.path("Task Library/2.brivanta.zip"), temporaryZIP}) {
        cleanup.finishLibraryOwnership(temporaryZIP, notStored);
        EXPECT_EQ(folder.snapshot(), before);
    }

    const TemporaryFolder other;
    PackagingArtifactCleanup::Folders linked = folders;
    linked.taskLibrary = other.makeLink("Library", folders.taskLibrary);
    PackagingArtifactCleanup(linked, id).finishLibraryOwnership(temporaryZIP, libraryZIP);
    EXPECT_THAT(
        folder.snapshot(),
        testing::UnorderedElementsAre(testing::Key(u"Captures"_s), testing::Key(u"Captures/other"_s),
                                      testing::Key(u"Captures/other/audio.m4a"_s), testing::Key(u"Temporary"_s),
                                      testing::Key(u"Task Library"_s), testing::Key(u"Task Library/1.brivanta.zip"_s)));
}

TEST_F(PackagingArtifactCleanupTest, ALateBuildIsRemovedUnlessItIsKeptSomewhere) {
    const QString late = folder.write("Temporary/late.zip");
    const QString kept = folder.write(recovery + u"/built-1.zip"_s);
    for (const QString& path : {late, kept, libraryZIP}) cleanup.discardLateBuild({.zipPath = path});
    EXPECT_FALSE(Files::exists(late));
    EXPECT_TRUE(Files::exists(kept) && Files::exists(libraryZIP));
}

TEST_F(PackagingArtifactCleanupTest, FailedAttemptsAreKeptForSevenDays) {
    const Date now(std::chrono::hours(500'000));
    const auto preserved = [&](const QString& name, std::chrono::seconds age) {
        folder.write(name + u"/raw-evidence/audio.m4a"_s);
        Files::setModificationDate(folder.path(name), now - age);
        return folder.path(name);
    };
    const std::chrono::days week(7);
    const auto another = [] { return u"Packaging Recovery/"_s + uuidText(QUuid::createUuid()); };
    const QString expired = preserved(another(), week);
    const QString recent = preserved(another(), week - std::chrono::seconds(1));
    const QString needed = preserved(recovery, week);
    const QString notOurs = preserved(u"Packaging Recovery/letters"_s, week);
    const QString outside = preserved(u"outside"_s, week);
    const QString link = folder.makeLink(another(), outside);
    Files::setModificationDate(link, now - week);

    PackagingArtifactCleanup::pruneExpiredRecovery(folders.packagingRecovery, now, {id});
    EXPECT_FALSE(Files::exists(expired) || Files::exists(link));
    EXPECT_TRUE(Files::exists(recent) && Files::exists(needed) && Files::exists(notOurs));
    EXPECT_TRUE(Files::exists(outside + u"/raw-evidence/audio.m4a"_s));
}

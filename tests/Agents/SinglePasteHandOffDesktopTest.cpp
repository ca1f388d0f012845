#include "Agents/SinglePasteHandOff.h"
#include "Bundle/Build/VantleBundleBuilder.h"
#include "Bundle/Library/TaskLibraryError.h"
#include "Core/Files/VantleFileHash.h"
#include "Support/Demonstration.h"
#include "Support/FailureText.h"
#include "Support/LibraryTasks.h"
#include "Support/Programs.h"
#include "Support/RunAsync.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

using Kind = VantleSinglePasteQualification::Kind;

class SinglePasteHandOffTest : public testing::Test {
  protected:
    /// A recorded task, saved in the library; without a text nothing was said.
    QUuid recordTask(const QString& narration) {
        return save(VantleBundleBuilder(clock, folder.path()).build(recording(narration)));
    }
    VantleBundleBuildRequest recording(const QString& narration) const {
        Demonstration recording(folder, u"Stock report"_s, u"en_GB"_s);
        if (!narration.isEmpty()) recording.say(narration);
        recording.lookAt({.application = u"LibreOffice Calc"_s,
                          .bundleIdentifier = u"libreoffice-calc"_s,
                          .title = u"Stock.ods"_s,
                          .documentPath = u"/home/ada/Stock.ods"_s});
        recording.press(u"paste"_s);
        return recording.finish();
    }
    /// The same with every file compressed, so that the recording must be unpacked to measure it.
    QUuid recordCompressedTask(const QString& narration) {
        const VantleBundleResult bundle = VantleBundleBuilder(clock, folder.path()).build(recording(narration));
        const QString compressed = folder.path("compressed.zip");
        run(u"bsdtar"_s, {u"--create"_s, u"--format"_s, u"zip"_s, u"--file"_s, compressed, u'@' + bundle.zipPath});
        QFile::remove(bundle.zipPath);
        QFile::rename(compressed, bundle.zipPath);
        return save(bundle);
    }
    QUuid save(const VantleBundleResult& bundle) {
        return runAsync(library.saveBuiltBundle(bundle, u"Stock"_s, VantleTaskTitleOrigin::userProvided, {})).id;
    }
    /// Gives the task another content, as a program would that does not know the library.
    void replaceArchive(const QUuid& task, const QByteArray& content) const {
        const QString name = u"Task Library/"_s + VantleTaskRecord::archiveName(task);
        QFile::remove(folder.path(name));
        folder.write(name, content);
    }

    VantleSinglePasteQualification qualificationOf(const QUuid& task) {
        return runAsync(handOff.singlePasteQualification(task));
    }
    AgentClipboardFileCommit copy(const QUuid& task, const VantleValidatedSinglePasteArchive& archive) {
        return runAsync(handOff.copyToPasteboard(task, archive, clipboard, clipboard.changeCount()));
    }
    QString copyFailure(const QUuid& task, const VantleValidatedSinglePasteArchive& archive) {
        return failureTextOf([&] { copy(task, archive); });
    }

    const TemporaryFolder folder;
    const QString temporary = folder.makeFolder("temporary");
    SystemClock clock;
    TaskLibraryStore library{clock, folder.path("Task Library")};
    Clipboard clipboard;
    SinglePasteHandOff handOff{library, temporary};
    const QString narration = u"Every morning I need the number of open orders in the stock report."_s;
};

}  // namespace

TEST_F(SinglePasteHandOffTest, PutsTheRequestForAQualifiedTaskOnTheClipboard) {
    const QUuid task = recordCompressedTask(narration);
    const auto qualification = qualificationOf(task);
    ASSERT_EQ(qualification.kind, Kind::eligible) << qualification.detail.toStdString();
    const auto& archive = qualification.archive.value();
    EXPECT_EQ(archive.archiveSHA256, VantleFileHash::hexDigest(library.zipPath(task).value()));
    EXPECT_EQ(archive.deliveryContext.value().targetFilePath, u"/home/ada/Stock.ods"_s);
    EXPECT_FALSE(archive.requiresNoNarrationConfirmation);

    const AgentClipboardFileCommit commit = copy(task, archive);
    EXPECT_TRUE(AgentDispatchClipboard::ownsPayload(commit, clipboard));
    EXPECT_TRUE(clipboard.writtenText().value().endsWith(u"工作包："_s + library.zipPath(task).value()));

    // A content that was inspected before needs no second inspection, which would fail without this folder.
    QDir(temporary).removeRecursively();
    folder.write(u"temporary"_s, {});
    EXPECT_EQ(qualificationOf(task), qualification);
    EXPECT_EQ(qualificationOf(recordCompressedTask(narration + u" Thanks."_s)).kind, Kind::invalid);
}

TEST_F(SinglePasteHandOffTest, TellsWhatIsWrongWithATask) {
    const auto silent = qualificationOf(recordTask({}));
    EXPECT_EQ(silent.kind, Kind::eligible);
    EXPECT_TRUE(silent.archive.value().requiresNoNarrationConfirmation);

    EXPECT_EQ(qualificationOf(taskID(7)).detail, TaskLibraryError::taskNotFound(taskID(7)).message());
    EXPECT_EQ(qualificationOf(save(builtBundle(folder.path(), 7))).kind, Kind::invalid);

    VantleBundleResult mistaken = VantleBundleBuilder(clock, folder.path()).build(recording(narration));
    mistaken.bundleID = taskID(8);
    for (int time = 0; time < 2; ++time) {
        const QString reason = qualificationOf(time == 0 ? save(mistaken) : taskID(8)).detail;
        EXPECT_TRUE(reason.startsWith(u"Its ZIP holds the work bundle of another task."_s)) << reason.toStdString();
    }
    const QUuid damaged = recordTask(narration);
    QFile file(library.zipPath(damaged).value());
    ASSERT_TRUE(file.resize(1000));
    EXPECT_TRUE(qualificationOf(damaged).detail.startsWith(u"Its file is damaged. Put"_s));
}

TEST_F(SinglePasteHandOffTest, CopiesOnlyWhatWasValidatedAndNeverOverTheUsersOwn) {
    const QUuid task = recordTask(narration);
    const auto archive = qualificationOf(task).archive.value();
    EXPECT_EQ(copyFailure(taskID(7), archive), TaskLibraryError::taskNotFound(taskID(7)).message());

    clipboard.write(u"the user's"_s);
    replaceArchive(task, "changed");
    EXPECT_EQ(copyFailure(task, archive), TaskLibraryError::archiveChangedAfterValidation().message());
    EXPECT_EQ(clipboard.writtenText(), u"the user's"_s);
}

#include "Platform/ApplicationFolders.h"
#include "Security/KeychainAPIKeyVault.h"
#include "Support/Application.h"
#include "Support/ModelProvider.h"

#include <QImage>

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using testing::AllOf;
using testing::HasSubstr;

namespace {

void unpack(const QString& archive, const TemporaryFolder& folder) {
    QProcess unpacking;
    unpacking.setWorkingDirectory(folder.path());
    unpacking.setProcessChannelMode(QProcess::ForwardedChannels);
    unpacking.start(u"sh"_s,
                    {u"-c"_s, u"unzip -q \"$0\" && sha256sum --check --strict --quiet checksums.sha256"_s, archive});
    ASSERT_TRUE(unpacking.waitForFinished(-1));
    ASSERT_EQ(unpacking.exitCode(), 0) << archive.toStdString();
}

QFileInfoList picturesIn(const TemporaryFolder& bundle) {
    return QDir(bundle.path(u"assets/screens/keyframes")).entryInfoList(QDir::Files);
}

}  // namespace

/// A person works in two windows and talks; the work bundle tells what was said, copied, clicked and seen, and a
/// language model words the task. Then the person corrects it, and another program is told of the corrected one.
TEST(Demonstration, BecomesAWorkBundleThatIsCorrectedAndHandedOver) {
    ModelProvider provider;
    provider.organize(u"Put the price of a flight into the expense report"_s);
    {
        Settings settings(ApplicationFolders().settingsFile());
        KeychainAPIKeyVault keyring;
        provider.choose(settings, keyring);
    }

    Application application(u"en"_s);
    QProcess person;
    person.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    person.start(QStringLiteral(SCRIPTS "/lib/demonstrate"), {});
    waitUntil([&] { return person.state() == QProcess::NotRunning; }, 10min);
    ASSERT_EQ(person.exitCode(), 0);
    EXPECT_EQ(provider.unusedAnswers(), 0);

    const QStringList archives = QString::fromUtf8(person.readAllStandardOutput()).trimmed().split(u'\n');
    ASSERT_EQ(archives.size(), 2);
    const TemporaryFolder bundle;
    const TemporaryFolder corrected;
    ASSERT_NO_FATAL_FAILURE(unpack(archives.first(), bundle));
    ASSERT_NO_FATAL_FAILURE(unpack(archives.last(), corrected));

    const std::string task = bundle.read(u"TASK.md").toStdString();
    EXPECT_THAT(
        task, AllOf(HasSubstr("# Report travel expenses"), HasSubstr("list of receipts"), HasSubstr("expense report")));
    const std::string workflow = bundle.read(u"WORKFLOW.md").toStdString();
    EXPECT_THAT(workflow,
                AllOf(HasSubstr("Window: `Receipts`"), HasSubstr("Window: `Expense report`"), HasSubstr("`copy`"),
                      HasSubstr("`paste`"), HasSubstr("`assets/clipboard/clipboard-001-text.txt`")));
    EXPECT_EQ(bundle.read(u"assets/clipboard/clipboard-001-text.txt"), "1250");
    EXPECT_EQ(bundle.read(u"timeline.jsonl").count("\"type\":\"input.click\""), 4);

    const QFileInfoList pictures = picturesIn(bundle);
    EXPECT_GE(pictures.size(), 4);
    for (const QFileInfo& picture : pictures) {
        EXPECT_EQ(QImage(picture.filePath()).size(), QSize(1280, 720)) << picture.fileName().toStdString();
    }

    EXPECT_THAT(corrected.read(u"TASK.md").toStdString(),
                AllOf(HasSubstr("# Report travel expenses"), HasSubstr("\nCopy the price of every new flight")));
    EXPECT_EQ(picturesIn(corrected).size(), pictures.size() - 1);

    application.terminate();
    ASSERT_TRUE(application.waitForFinished(-1));
    EXPECT_EQ(application.exitStatus(), QProcess::NormalExit);
    EXPECT_EQ(application.exitCode(), 0);
}

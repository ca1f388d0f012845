#include "Support/Application.h"
#include "Support/TemporaryFolder.h"

#include <QImage>

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::AllOf;
using testing::HasSubstr;

/// A person works in two windows and talks; the work bundle tells what was said, copied, clicked and seen.
TEST(Demonstration, BecomesAWorkBundle) {
    Application application(u"en"_s);
    QProcess person;
    person.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    person.start(QStringLiteral(SCRIPTS "/lib/demonstrate"), {});
    ASSERT_TRUE(person.waitForFinished(-1));
    ASSERT_EQ(person.exitCode(), 0);

    const TemporaryFolder bundle;
    QProcess unpacking;
    unpacking.setWorkingDirectory(bundle.path());
    unpacking.setProcessChannelMode(QProcess::ForwardedChannels);
    const QString archive = QString::fromUtf8(person.readAllStandardOutput()).trimmed();
    unpacking.start(u"sh"_s,
                    {u"-c"_s, u"unzip -q \"$0\" && sha256sum --check --strict --quiet checksums.sha256"_s, archive});
    ASSERT_TRUE(unpacking.waitForFinished(-1));
    ASSERT_EQ(unpacking.exitCode(), 0);

    const std::string task = bundle.read(u"TASK.md").toStdString();
    EXPECT_THAT(
        task, AllOf(HasSubstr("# Report travel expenses"), HasSubstr("list of receipts"), HasSubstr("expense report")));
    const std::string workflow = bundle.read(u"WORKFLOW.md").toStdString();
    EXPECT_THAT(workflow, AllOf(HasSubstr("Window: Receipts"), HasSubstr("Window: Expense report"), HasSubstr("`copy`"),
                                HasSubstr("`paste`")));
    EXPECT_EQ(bundle.read(u"assets/clipboard/clipboard-001-text.txt"), "1250");
    EXPECT_EQ(bundle.read(u"timeline.jsonl").count("\"type\":\"input.click\""), 4);

    const QFileInfoList pictures = QDir(bundle.path(u"assets/screens/keyframes")).entryInfoList(QDir::Files);
    EXPECT_GE(pictures.size(), 4);
    for (const QFileInfo& picture : pictures) {
        EXPECT_EQ(QImage(picture.filePath()).size(), QSize(1280, 720)) << picture.fileName().toStdString();
    }

    application.terminate();
    ASSERT_TRUE(application.waitForFinished(-1));
    EXPECT_EQ(application.exitStatus(), QProcess::NormalExit);
    EXPECT_EQ(application.exitCode(), 0);
}

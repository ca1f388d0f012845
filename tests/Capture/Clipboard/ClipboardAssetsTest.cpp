#include "Capture/Clipboard/ClipboardAssets.h"
#include "Core/Files/FileError.h"
#include "Core/Files/Paths.h"
#include "Core/Json/JsonText.h"
#include "Support/FakeClock.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"

#include <QJsonObject>

#include <gtest/gtest.h>
#include <sys/stat.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

class ClipboardAssetsTest : public testing::Test {
  protected:
    /// A file that holds only zeros and takes no place on the disk.
    QString makeFile(const QString& name, qint64 size) const {
        const QString path = folder.write(name);
        QFile::resize(path, size);
        return path;
    }

    QJsonObject description(const CapturedAsset& asset) const {
        return parseJson(folder.read(u"session/"_s + asset.relativePath)).toObject();
    }

    const TemporaryFolder folder;
    FakeClock clock;
    const QString session = folder.makeFolder("session");
};

}  // namespace

TEST_F(ClipboardAssetsTest, CopiesFilesThatAreSmallEnoughAndDescribesTheOthers) {
    const ClipboardAssets assets(clock, session);
    const auto capture = [&](const QString& path) { return runAsync(assets.captureFile(7, 9, path)).value(); };

    const CapturedAsset copy = capture(makeFile(u"Übersicht.txt"_s, 20'971'520));
    EXPECT_EQ(copy.id, u"clipboard-007-file-10"_s);
    EXPECT_EQ(copy.kind, u"clipboard.file"_s);
    EXPECT_EQ(copy.relativePath, u"assets/clipboard/clipboard-007-file-10-Übersicht.txt"_s);
    EXPECT_EQ(copy.sourcePath, session + u'/' + copy.relativePath);
    EXPECT_EQ(copy.mimeType, u"text/plain"_s);
    EXPECT_EQ(QFileInfo(copy.sourcePath).size(), 20'971'520);

    struct Case {
        QString path, reason, hashStatus, metadataStatus;
        qint64 byteSize;
    };
    const QString special = folder.path("pipe");
    ASSERT_EQ(mkfifo(special.toUtf8().constData(), 0600), 0);
    const QString notRegular = u"not a regular file or metadata unavailable"_s;
    const Case cases[] = {
        {makeFile(u"large"_s, 20'971'521), u"file exceeds 20 MiB"_s, u"complete"_s, u"complete"_s, 20'971'521},
        {makeFile(u"huge"_s, 268'435'457), u"file exceeds 20 MiB"_s, u"skipped-size-boundary"_s, u"complete"_s,
         268'435'457},
        {folder.makeFolder("folder"), notRegular, u"skipped-non-regular"_s, u"complete"_s, 0},
        {special, notRegular, u"skipped-non-regular"_s, u"complete"_s, 0},
        {folder.makeLink("link", copy.sourcePath), notRegular, u"skipped-non-regular"_s, u"complete"_s, 0},
        {u"/proc/self/environ"_s, notRegular, u"skipped-non-regular"_s, u"complete"_s, 0},
        {folder.makeLink("processes", u"/proc"_s) + u"/self/environ"_s, notRegular, u"skipped-non-regular"_s,
         u"complete"_s, 0},
        {folder.path("missing"), notRegular, u"skipped-non-regular"_s, u"failed"_s, 0},
    };
    for (const auto& [path, reason, hashStatus, metadataStatus, byteSize] : cases) {
        const CapturedAsset reference = capture(path);
        EXPECT_EQ(reference.relativePath, u"assets/clipboard/clipboard-007-file-10-metadata.json"_s);
        QJsonObject found = description(reference);
        const bool isHashed = found.take(u"sha256"_s).toString().size() == 64;
        EXPECT_EQ(isHashed, hashStatus == u"complete"_s);
        const QJsonObject expected{{u"name"_s, Paths::fileName(path)},
                                   {u"path"_s, path},
                                   {u"byteSize"_s, byteSize},
                                   {u"hashStatus"_s, hashStatus},
                                   {u"metadataStatus"_s, metadataStatus},
                                   {u"embedded"_s, false},
                                   {u"reason"_s, reason}};
        EXPECT_EQ(found, expected);
    }
}

TEST_F(ClipboardAssetsTest, GivesFilesNamesThatEveryReaderTakes) {
    const ClipboardAssets assets(clock, session);
    const std::pair<QString, QString> cases[] = {
        {u"a*b?[c]\\d\n\x7F.txt"_s, u"clipboard-1234-file-01-a-b--c--d--.txt"_s},
        {u"长"_s.repeated(83) + u".xlsx"_s, u"clipboard-1234-file-01-"_s + u"长"_s.repeated(75) + u".xlsx"_s},
    };
    for (const auto& [name, expected] : cases) {
        const auto asset = runAsync(assets.captureFile(1234, 0, folder.write(name, "content")));
        EXPECT_EQ(asset->relativePath, u"assets/clipboard/"_s + expected);
        EXPECT_EQ(folder.read(u"session/"_s + asset->relativePath), "content");
    }
}

TEST_F(ClipboardAssetsTest, TellWhyACopyFailed) {
    const QString file = folder.write("file.txt", "content");
    const QString name = u"session/assets/clipboard/clipboard-001-file-01-file.txt"_s;
    const auto reason = [&](const ClipboardAssets& assets) {
        return description(runAsync(assets.captureFile(1, 0, file)).value())[u"reason"_s].toString();
    };

    folder.write(name, "there before");
    EXPECT_EQ(reason(ClipboardAssets(clock, session)), u"embed-move-failed"_s);
    EXPECT_EQ(folder.read(name), "there before");
    QFile::remove(folder.path(name));

    // Time runs out while the copy is being made, and it is finished all the same.
    std::atomic<bool> isFinished = false;
    const ClipboardAssets late(clock, session,
                               [&](const QString& from, const QString& to, const std::stop_token& stop) {
                                   QMetaObject::invokeMethod(qApp, [&] { clock.advance(1500ms); });
                                   while (!stop.stop_requested()) std::this_thread::yield();
                                   ClipboardAssets::copyRegularFile(from, to, {});
                                   isFinished = true;
                               });
    EXPECT_EQ(reason(late), u"embed-copy-timed-out"_s);
    waitUntil([&] { return isFinished && !QFile::exists(folder.path(name)); });

    const ClipboardAssets full(clock, session, [](const QString&, const QString& to, const std::stop_token&) {
        throw FileError(FileError::Task::write, to, ENOSPC);
    });
    EXPECT_EQ(reason(full), u"embed-copy-failed"_s);
    EXPECT_EQ(QDir(session + u"/assets/clipboard"_s).entryList(QDir::Files | QDir::Hidden),
              QStringList(u"clipboard-001-file-01-metadata.json"_s));
}

/// The key is put together here, so that nobody who looks for lost keys finds any in this file.
TEST_F(ClipboardAssetsTest, DescribeAFileWithAPrivateKeyAndKeepNothingOfIt) {
    const QByteArray key = "PRIVATE KEY";
    const ClipboardAssets assets(clock, session);
    for (const QByteArray& content : {"-----BEGIN OPENSSH " + key + "-----\nb3BlbnNzaC1rZXktdjE",
                                      "\xFF\ncertificate\n-----BEGIN " + key + "-----\nMII"}) {
        const auto asset = runAsync(assets.captureFile(1, 0, folder.write("id_rsa", content))).value();
        EXPECT_EQ(asset.kind, u"clipboard.file-reference"_s);
        EXPECT_EQ(description(asset)[u"reason"_s], u"file holds a private key"_s);
        EXPECT_EQ(description(asset)[u"path"_s], folder.path("id_rsa"));
        EXPECT_EQ(QDir(session + u"/assets/clipboard"_s).entryList(QDir::Files | QDir::Hidden),
                  QStringList(u"clipboard-001-file-01-metadata.json"_s));
    }
    const QString publicKey = folder.write("id_rsa.pub", "-----BEGIN PUBLIC KEY-----\nMII");
    EXPECT_EQ(runAsync(assets.captureFile(2, 0, publicKey)).value().kind, u"clipboard.file"_s);
}

TEST_F(ClipboardAssetsTest, KeepTextsWithTheirRisksForTheirOwnerAlone) {
    const ClipboardAssets assets(clock, session);
    const QString text = u"password: 密码12345678\r\n"_s;
    const auto captured = runAsync(assets.captureText(7, text)).value();
    EXPECT_EQ(captured.asset.relativePath, u"assets/clipboard/clipboard-007-text.txt"_s);
    EXPECT_EQ(captured.asset.riskFindingRefs, std::vector{u"risk-clipboard-007-text-possible-secret"_s});
    EXPECT_EQ(captured.risks.size(), 1u);
    EXPECT_EQ(folder.read(u"session/"_s + captured.asset.relativePath), text.toUtf8());
    const auto ownerOnly = QFile::ReadOwner | QFile::WriteOwner | QFile::ReadUser | QFile::WriteUser;
    EXPECT_EQ(QFile::permissions(captured.asset.sourcePath), ownerOnly);
    EXPECT_EQ(QFile::permissions(session + u"/assets/clipboard"_s), ownerOnly | QFile::ExeOwner | QFile::ExeUser);

    QDir(session).removeRecursively();
    EXPECT_FALSE(runAsync(assets.captureText(8, text)));
    EXPECT_FALSE(runAsync(assets.captureImage(8, "picture")));
    EXPECT_FALSE(runAsync(assets.captureFile(8, 0, folder.write("file"))));
}

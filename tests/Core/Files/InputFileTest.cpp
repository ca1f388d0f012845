#include "Core/Files/InputFile.h"
#include "Core/Files/VantleFileHash.h"
#include "Support/FileFailure.h"
#include "Support/TemporaryFolder.h"

#include <QCryptographicHash>

#include <gtest/gtest.h>
#include <sys/stat.h>

using Kind = FileError::Kind;

TEST(InputFile, OpensRegularFilesOnly) {
    const TemporaryFolder folder;
    const QString file = folder.write("a.txt", "content");
    EXPECT_EQ(::mkfifo(folder.path("pipe").toUtf8().constData(), 0600), 0);
    struct Case {
        QString path;
        Kind kind;
    };
    for (const auto& [path, kind] : std::initializer_list<Case>{
             {folder.path("missing"), Kind::missing},
             {folder.path(), Kind::unsafe},
             {folder.makeLink("link", file), Kind::unsafe},
             {folder.makeLink("link to folder", folder.path()) + u'/', Kind::unsafe},
             {folder.path("pipe"), Kind::unsafe},
             {QStringLiteral("/dev/zero"), Kind::unsafe},
             {file + QChar(0) + QStringLiteral("x"), Kind::missing},
         }) {
        EXPECT_EQ(fileFailureOf([&] { InputFile{path}; }), kind) << path.toStdString();
    }
}

TEST(InputFile, KeepsReadingWhatItOpened) {
    const TemporaryFolder folder;
    const QString path = folder.write("a.txt", "checked");
    const InputFile file(path);
    EXPECT_TRUE(file.isUnchanged());

    QFile::rename(path, folder.path("b.txt"));
    folder.makeLink("a.txt", folder.write("secret.txt", "secret"));
    EXPECT_EQ(file.readAll(100), "checked");
    EXPECT_FALSE(file.isUnchanged());
    EXPECT_TRUE(file.isUnwritten());
    QFile renamed(folder.path("b.txt"));
    ASSERT_TRUE(renamed.open(QFile::Append) && renamed.write("!") == 1 && renamed.flush());
    EXPECT_FALSE(file.isUnwritten());
}

TEST(InputFile, NoticesEveryNewVersion) {
    const TemporaryFolder folder;
    const InputFile file(folder.write("a.txt", "old"));
    folder.write("a.txt", "newer");
    EXPECT_FALSE(file.isUnchanged());
}

TEST(InputFile, ReadsUpToItsLimit) {
    const TemporaryFolder folder;
    const InputFile file(folder.write("a.txt", "12345"));
    EXPECT_EQ(file.readAll(5), "12345");
    EXPECT_EQ(fileFailureOf([&] { file.readAll(4); }), Kind::tooLarge);
    // Files of the kernel say that they are empty.
    EXPECT_EQ(fileFailureOf([] { InputFile(QStringLiteral("/proc/self/maps")).readAll(100); }), Kind::tooLarge);

    char buffer[4] = {};
    EXPECT_EQ(file.readAt(3, buffer), 2);
    EXPECT_EQ(QByteArray(buffer), "45");
    EXPECT_EQ(file.readAt(9, buffer), 0);
}

TEST(InputFile, AReadErrorIsNotTheEndOfTheFile) {
    // The first page of a process's memory is never there.
    const InputFile unreadable(QStringLiteral("/proc/self/mem"));
    EXPECT_THROW(unreadable.readAll(1000), FileError);
    EXPECT_THROW(VantleFileHash::hexDigest(unreadable), FileError);
}

TEST(InputFile, HashesContentOfAnyLength) {
    const TemporaryFolder folder;
    EXPECT_EQ(VantleFileHash::hexDigest(folder.write("abc", "abc")),
              QStringLiteral("ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad"));
    for (const int size : {0, 1, (1 << 20) - 1, 1 << 20, (1 << 20) + 1, 3 << 20, (65 << 20) + 1}) {
        QByteArray content(size, 'x');
        for (int piece = 0; piece < size; piece += 1 << 20) content[piece] = static_cast<char>(piece >> 20);
        if (size > 0) content.back() = 'y';
        const auto expected = QCryptographicHash::hash(content, QCryptographicHash::Sha256).toHex();
        EXPECT_EQ(VantleFileHash::hexDigest(folder.write("a", content)), QString::fromLatin1(expected)) << size;
        EXPECT_EQ(VantleFileHash::hexDigest(content), QString::fromLatin1(expected)) << size;
    }
}

TEST(InputFile, WorkStopsBetweenPieces) {
    const TemporaryFolder folder;
    const InputFile file(folder.write("a", QByteArray(3 << 20, 'x')));
    std::stop_source stop;
    int pieces = 0;
    EXPECT_THROW(file.readPieces(
                     [&](QByteArrayView) {
                         ++pieces;
                         stop.request_stop();
                     },
                     stop.get_token()),
                 CancelledError);
    EXPECT_EQ(pieces, 1);

    struct Late {};
    EXPECT_THROW(VantleFileHash::hexDigest(file, [] { throw Late(); }), Late);
}

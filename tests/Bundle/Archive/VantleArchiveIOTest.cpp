#include "Bundle/Archive/BundleArchivePreflight.h"
#include "Bundle/Archive/VantleArchiveIO.h"
#include "Bundle/Archive/VantleBundleInspectionError.h"
#include "Support/FailureText.h"
#include "Support/FileFailure.h"
#include "Support/GoodArchives.h"
#include "Support/TemporaryFolder.h"

#include <QProcess>

#include <gtest/gtest.h>

namespace {

using namespace Qt::StringLiterals;

const QByteArray text = QByteArray("{\"步骤\": 1}\n").repeated(50'000);
const QByteArray picture = QByteArray("\x89PNG\r\n\x1A\n\0\0\0\r", 12) + QByteArray((1 << 20) + 7, 'x');

/// A folder "bundle" with files of every kind, and the order in which they are packed.
class VantleArchiveIOTest : public testing::Test {
  protected:
    VantleArchiveIOTest() {
        folder.write("bundle/任务.md", text);
        folder.write("bundle/assets/screens/b.png", picture);
        folder.write("bundle/assets/empty");
        folder.write("bundle/not packed", "x");
        for (const QString& name : names) Files::setModificationDate(folder.path(u"bundle/"_s + name), modified);
    }

    QString pack() const {
        VantleArchiveIO::createArchive(folder.path("bundle"), names, folder.path("a.zip"));
        return folder.path("a.zip");
    }

    const TemporaryFolder folder;
    const std::vector<QString> names{u"任务.md"_s, u"assets/screens/b.png"_s, u"assets/empty"_s};
    const Date modified = Date(std::chrono::seconds(1'700'000'001));
};

}  // namespace

TEST_F(VantleArchiveIOTest, PacksWhatOthersCanUnpack) {
    const QString path = pack();
    BundleArchivePreflight().validate(path, names);
    EXPECT_LT(InputFile(path).size(), picture.size() + 10'000);

    // Another program reads the archive as a stream, where it sees only the headers before the data.
    folder.makeFolder("unpacked");
    QProcess unpack;
    unpack.setStandardInputFile(path);
    unpack.setWorkingDirectory(folder.path("unpacked"));
    unpack.start(u"env"_s, {u"LC_ALL=C.UTF-8"_s, u"bsdtar"_s, u"-xvf"_s, u"-"_s});
    ASSERT_TRUE(unpack.waitForFinished());
    EXPECT_EQ(unpack.readAllStandardError(), "x 任务.md\nx assets/screens/b.png\nx assets/empty\n");
    for (const QString& name : names) {
        EXPECT_EQ(folder.read(u"unpacked/"_s + name), folder.read(u"bundle/"_s + name));
        EXPECT_EQ(Files::modificationDate(folder.path(u"unpacked/"_s + name)), modified);
    }
}

TEST_F(VantleArchiveIOTest, ReadsMembersByTheirWholeNames) {
    folder.write("bundle/e\u0301", "accent");
    VantleArchiveIO::createArchive(folder.path("bundle"), {u"任务.md"_s, u"assets/screens/b.png"_s, u"e\u0301"_s},
                                   folder.path("a.zip"));
    const VantleArchiveIO archive(folder.path("a.zip"));
    EXPECT_EQ(archive.entryNames(), (std::vector{u"任务.md"_s, u"assets/screens/b.png"_s, u"e\u0301"_s}));
    EXPECT_EQ(archive.readEntry(u"任务.md"_s, text.size()), text);
    EXPECT_EQ(archive.readEntry(u"assets/screens/b.png"_s, picture.size()), picture);
    EXPECT_EQ(archive.readEntry(u"é"_s, 100), "accent");

    const auto failure = [&](const QString& name, qint64 bytes) {
        return failureTextOf([&] { archive.readEntry(name, bytes); });
    };
    EXPECT_EQ(failure(u"é"_s, 5), u"The bundle entry é exceeds the 5-byte inspection limit."_s);
    EXPECT_EQ(failure(u"é"_s, -1), u"The bundle entry é exceeds the -1-byte inspection limit."_s);
    EXPECT_EQ(failure(u"assets"_s, 9), u"The bundle entry could not be read: assets"_s);
    EXPECT_EQ(failure(u"任务.MD"_s, 9), u"The bundle entry could not be read: 任务.MD"_s);
    for (const QString& name : {u"-任务.md"_s, u"任务.*"_s, u"任务.m?"_s, u"[任]务.md"_s}) {
        EXPECT_EQ(failure(name, 9),
                  u"Invalid work bundle: ZIP member names containing command or wildcard syntax are "
                  u"unsupported: "_s +
                      name);
    }
}

TEST_F(VantleArchiveIOTest, NamesTheMemberInWhichOneByteChanged) {
    const QByteArray good = InputFile(pack()).readAll(10 << 20);
    const qsizetype secondMember = good.indexOf("PK\3\4", 10);
    for (const auto& [name, start, end] :
         {std::tuple(u"任务.md"_s, good.indexOf("UT") + 9, secondMember),
          std::tuple(u"assets/screens/b.png"_s, good.indexOf("\x89PNG"), good.indexOf("PK\3\4", secondMember + 1))}) {
        for (qsizetype place = start; place < end; place += 1 + (end - start) / 20) {
            QByteArray changed = good;
            changed[place] = static_cast<char>(changed[place] ^ 1);
            const VantleArchiveIO archive(folder.write("changed.zip", changed));
            EXPECT_EQ(failureTextOf([&] { archive.readEntry(name, 10 << 20); }),
                      u"The bundle entry failed its SHA-256 check: "_s + name)
                << place;
        }
    }
}

TEST_F(VantleArchiveIOTest, AMemberNeverYieldsMoreThanItDeclares) {
    const auto member = [](const QByteArray& name, quint32 declaredBytes) {
        CraftedArchive::Member member(name, "1234567890");
        member.changeHeaders([&](CraftedArchive::Header& header) { header.uncompressedBytes = declaredBytes; });
        return member;
    };
    CraftedArchive::Member bomb("bomb", QByteArray(100 << 20, '\0'));
    bomb.compress();
    bomb.changeHeaders([](CraftedArchive::Header& header) { header.uncompressedBytes = 1000; });
    CraftedArchive::Member unknown = member("unknown", 10);
    unknown.changeHeaders([](CraftedArchive::Header& header) { header.method = 12; });
    const CraftedArchive crafted{.members = {bomb, member("longer", 9), member("shorter", 11), unknown}};
    const VantleArchiveIO archive(folder.write("a.zip", crafted.bytes()));

    const auto before = folder.snapshot();
    const auto failure = [&](const QString& name) {
        return failureTextOf([&] { archive.extractEntry(name, folder.path("extracted"), 10 << 20); });
    };
    EXPECT_EQ(failure(u"bomb"_s), u"The bundle entry bomb exceeds the 1000-byte inspection limit."_s);
    EXPECT_EQ(failure(u"longer"_s), u"The bundle entry longer exceeds the 9-byte inspection limit."_s);
    EXPECT_EQ(failure(u"shorter"_s), u"The bundle entry failed its SHA-256 check: shorter"_s);
    EXPECT_EQ(failure(u"unknown"_s), u"ZIP extraction failed with status 1: compression method 12 is not supported"_s);
    EXPECT_EQ(folder.snapshot(), before);
}

TEST_F(VantleArchiveIOTest, ExtractsAllOrNothing) {
    const VantleArchiveIO archive(pack());
    archive.extractArchive(archive.entryNames(), folder.path("new/extracted"));
    for (const QString& name : names) {
        EXPECT_EQ(folder.read(u"new/extracted/"_s + name), folder.read(u"bundle/"_s + name));
    }
    const auto before = folder.snapshot();
    EXPECT_EQ(failureTextOf([&] { archive.extractArchive(names, folder.path("new")); }),
              u"Invalid work bundle: Refusing to extract over an existing directory: "_s + folder.path("new"));
    EXPECT_EQ(failureTextOf([&] { archive.extractArchive({u"任务.md"_s, u"missing"_s}, folder.path("other")); }),
              u"The bundle entry could not be read: missing"_s);
    EXPECT_EQ(failureTextOf([&] { archive.extractEntry(u"任务.md"_s, folder.path("bundle/assets/empty"), 10 << 20); }),
              u"Invalid work bundle: Refusing to overwrite an extracted file at "_s +
                  folder.path("bundle/assets/empty") + u'.');
    EXPECT_EQ(folder.snapshot(), before);
}

TEST_F(VantleArchiveIOTest, FailedPackingLeavesNothing) {
    const QString taken = folder.write("taken.zip", "mine");
    folder.makeLink("bundle/link", taken);
    const auto before = folder.snapshot();
    const auto failure = [&](const std::vector<QString>& packed, const QString& path) {
        return fileFailureOf([&] { VantleArchiveIO::createArchive(folder.path("bundle"), packed, path); });
    };
    const QString path = folder.path("a.zip");
    EXPECT_EQ(failure(names, taken), FileError::Kind::exists);
    EXPECT_EQ(failure({u"任务.md"_s, u"missing"_s}, path), FileError::Kind::missing);
    EXPECT_EQ(failure({u"任务.md"_s, u"link"_s}, path), FileError::Kind::unsafe);
    EXPECT_EQ(failure({u"任务.md"_s, u"assets"_s}, path), FileError::Kind::unsafe);

    // The second piece of the picture is never read.
    int asked = 0;
    const auto stop = [&] {
        if (++asked == 4) throw CancelledError();
    };
    EXPECT_THROW(VantleArchiveIO::createArchive(folder.path("bundle"), names, path, stop), CancelledError);
    EXPECT_EQ(folder.snapshot(), before);
}

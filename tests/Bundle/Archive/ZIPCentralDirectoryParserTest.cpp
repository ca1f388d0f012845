#include "Bundle/Archive/BundleArchivePreflightError.h"
#include "Bundle/Archive/ZIPCentralDirectoryParser.h"
#include "Support/GoodArchives.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace {

using Archive = CraftedArchive;
using Change = std::function<void(Archive&)>;

/// The members' paths, links marked by "@", or the reason why there are none.
QString directoryOf(const QByteArray& archive) {
    const TemporaryFolder folder;
    const InputFile file = folder.write("a.zip", archive);
    try {
        QStringList paths;
        for (const auto& entry : ZIPCentralDirectoryParser(file).readDirectory(3)) {
            paths += entry.path + (entry.isSymbolicLink ? QStringLiteral("@") : QString());
        }
        return paths.join(u' ');
    } catch (const BundleArchivePreflightError& error) {
        return error.message();
    }
}

QString directoryOf(const Change& change) {
    Archive archive;
    change(archive);
    return directoryOf(archive.bytes());
}

}  // namespace

TEST(ZIPCentralDirectoryParser, ReadsEveryFormOfAGoodArchive) {
    for (const auto& [form, archive] : goodArchives()) {
        EXPECT_EQ(directoryOf(archive.bytes()), QStringLiteral("a.txt b.txt")) << form;
    }

    EXPECT_EQ(directoryOf([](Archive& archive) { archive.members.clear(); }), QString());
    EXPECT_EQ(directoryOf([](Archive& archive) { archive.members[0].attributes = 0120777U << 16; }),
              QStringLiteral("a.txt@ b.txt"));
}

TEST(ZIPCentralDirectoryParser, RefusesContradictionsAndTricks) {
    const auto withZIP64 = [](quint32 disks, quint64 recordSize) {
        return [=](Archive& archive) {
            archive.finish = [=](Archive::EndRecord& end) { return useZIP64(end, disks, recordSize); };
        };
    };
    const auto withEnd = [](const std::function<void(Archive::EndRecord&)>& change) {
        return [=](Archive& archive) {
            archive.finish = [=](Archive::EndRecord& end) {
                change(end);
                return QByteArray();
            };
        };
    };
    const auto withExtraField = [](const QByteArray& extraField) {
        return [=](Archive& archive) { archive.members[0].central.extraField = extraField; };
    };
    const std::pair<const char*, Change> tricks[] = {
        // Where the directory is
        {"is malformed: end-of-central-directory record was not found",
         withEnd([](Archive::EndRecord& end) { end.commentSize = 1; })},
        {"unexpectedly uses multiple disks", withEnd([](Archive::EndRecord& end) { end.disk = 1; })},
        {"unexpectedly uses multiple disks", withEnd([](Archive::EndRecord& end) { end.entriesOnDisk = 1; })},
        {"has too many entries: 4 exceeds 3",
         withEnd([](Archive::EndRecord& end) { end.entries = end.entriesOnDisk = 4; })},
        {"is malformed: archive record extends past end of file",
         withEnd([](Archive::EndRecord& end) { end.entries = end.entriesOnDisk = 3; })},
        {"is malformed: central directory size does not match its entries",
         withEnd([](Archive::EndRecord& end) { end.entries = end.entriesOnDisk = 1; })},
        {"is malformed: central directory boundary does not match its end record",
         withEnd([](Archive::EndRecord& end) { --end.directorySize; })},
        {"is malformed: ZIP64 locator signature is missing", withEnd([](Archive::EndRecord& end) { end.entries = 0xFFFF; })},
        {"is malformed: ZIP64 end record is too short", withZIP64(1, 43)},
        {"unexpectedly uses multiple disks", withZIP64(2, 44)},

        // What the members are
        {"contains an encrypted entry: a.txt",
         [](Archive& archive) { archive.members[0].changeHeaders([](Archive::Header& header) { header.flags = 1; }); }},
        {"contains a filename that is not valid UTF-8",
         [](Archive& archive) { archive.members[0].changeHeaders([](Archive::Header& header) { header.name = "\xFF"; }); }},
        {"is malformed: non-regular ZIP entry: a.txt", [](Archive& archive) { archive.members[0].attributes = 0x10; }},
        {"is malformed: non-regular ZIP entry: a.txt",
         [](Archive& archive) { archive.members[0].attributes = 0020644U << 16; }},
        {"unexpectedly uses multiple disks", [](Archive& archive) { archive.members[0].disk = 1; }},

        // Two stories about one member
        {"is malformed: local and central entry names differ",
         [](Archive& archive) { archive.members[0].local.name = "b.txt"; }},
        {"is malformed: local and central entry flags or compression methods differ",
         [](Archive& archive) { archive.members[0].local.method = 8; }},
        {"is malformed: local and central entry checksums or sizes differ",
         [](Archive& archive) { archive.members[0].local.uncompressedBytes = 0; }},
        {"is malformed: Unicode path extra differs from the primary name", withExtraField(unicodePath("b.txt", "a.txt"))},
        {"is malformed: Unicode path extra checksum differs from the primary name",
         withExtraField(unicodePath("a.txt", "b.txt"))},
        {"is malformed: ambiguous or unsupported Unicode path extra field", withExtraField(unicodePath("a.txt", "a.txt", 2))},
        {"is malformed: ambiguous or unsupported Unicode path extra field",
         withExtraField(unicodePath("a.txt", "a.txt") + unicodePath("a.txt", "a.txt"))},

        // Data where others have theirs
        {"is malformed: ZIP members overlap in the file data region",
         [](Archive& archive) {
             Archive::Member inner("b.txt", "two");
             Archive small{.members = {inner}};
             archive.members[0] = Archive::Member("a.txt", small.bytes());
             archive.members[1].offsetChange = -static_cast<qint64>(small.bytes().size());
         }},
        {"is malformed: local header begins inside the central directory",
         [](Archive& archive) { archive.members[1].offsetChange = 38; }},
        {"is malformed: invalid local file header signature",
         [](Archive& archive) { archive.members[1].offsetChange = 1; }},
        {"is malformed: compressed entry extends past the file data region",
         [](Archive& archive) {
             archive.members[1].changeHeaders([](Archive::Header& header) { header.compressedBytes = 4; });
         }},
        {"is malformed: integer overflow in compressed entry range",
         [](Archive& archive) {
             archive.members[0].central.compressedBytes = 0xFFFFFFFF;
             archive.members[0].central.extraField = Archive::record(quint16{1}, quint16{8}, ~quint64{0});
         }},

        // Extra fields
        {"is malformed: invalid ZIP extra field", withExtraField("123")},
        {"is malformed: ZIP extra field extends past its entry", withExtraField(Archive::record(quint16{9}, quint16{1}))},
        {"is malformed: required ZIP64 extra field is missing",
         [](Archive& archive) { archive.members[0].central.compressedBytes = 0xFFFFFFFF; }},
        {"is malformed: ZIP64 extra field is truncated",
         [](Archive& archive) {
             archive.members[0].central.compressedBytes = 0xFFFFFFFF;
             archive.members[0].central.extraField = Archive::record(quint16{1}, quint16{4}, quint32{3});
         }},
    };
    for (const auto& [reason, change] : tricks) {
        EXPECT_EQ(directoryOf(change), QStringLiteral("Generated bundle archive ") + QString::fromUtf8(reason));
    }
    EXPECT_EQ(directoryOf(QByteArray(21, 'P')), QStringLiteral("Generated bundle archive is malformed: archive is "
                                                               "shorter than an end-of-central-directory record"));
}

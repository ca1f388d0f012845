#include "Bundle/Archive/ZIPCentralDirectoryParser.h"

#include "Bundle/Archive/ZIPExtraField.h"
#include "Bundle/Archive/ZIPRecord.h"
#include "Core/Text/Utf8.h"

#include <algorithm>

using namespace Qt::StringLiterals;

using namespace ZIPRecord;

namespace {

constexpr quint64 endRecordSize = 22;
constexpr quint64 headerSize = 46;
constexpr quint64 localHeaderSize = 30;

enum class MemberType { file, symbolicLink, other };

MemberType memberType(quint16 versionMadeBy, quint32 externalAttributes) {
    constexpr quint32 dosFolder = 0x10;
    if ((externalAttributes & dosFolder) != 0) return MemberType::other;
    const int creator = versionMadeBy >> 8;
    const bool isUnix = creator == 3 || creator == 19;
    if (!isUnix) return MemberType::file;
    switch (externalAttributes >> 28) {
        case 0x0:
        case 0x8:
            return MemberType::file;
        case 0xA:
            return MemberType::symbolicLink;
        default:
            return MemberType::other;
    }
}

void refuseOverlaps(const std::vector<ZIPCentralDirectoryParser::Entry>& entries) {
    struct Region {
        quint64 start;
        quint64 end;
        auto operator<=>(const Region&) const = default;
    };
    std::vector<Region> regions;
    regions.reserve(entries.size());
    for (const auto& entry : entries) {
        regions.push_back({entry.localHeaderOffset, entry.dataOffset + entry.compressedBytes});
    }
    std::ranges::sort(regions);
    const auto overlap = std::ranges::adjacent_find(regions, [](const Region& earlier, const Region& later) {
        return later.start != earlier.start && later.start < earlier.end;
    });
    if (overlap != regions.end()) throw malformed("ZIP members overlap in the file data region");
}

}  // namespace

std::vector<ZIPCentralDirectoryParser::Entry> ZIPCentralDirectoryParser::readDirectory(quint64 maximumEntryCount,
                                                                                       const StopCheck& checkDeadline) {
    checkDeadline();
    const DirectoryLocation location = locateDirectory();
    if (location.entryCount > maximumEntryCount) {
        throw BundleArchivePreflightError::tooManyEntries(location.entryCount, maximumEntryCount);
    }
    if (sum(location.directoryOffset, location.directorySize, "integer overflow in central directory range") !=
        location.endRecordOffset) {
        throw malformed("central directory boundary does not match its end record");
    }

    std::vector<Entry> entries;
    entries.reserve(location.entryCount);
    quint64 cursor = location.directoryOffset;
    while (entries.size() < location.entryCount) {
        checkDeadline();
        entries.push_back(readEntry(cursor, location));
    }
    if (cursor != location.endRecordOffset) throw malformed("central directory size does not match its entries");
    refuseOverlaps(entries);
    checkDeadline();
    return entries;
}

ZIPCentralDirectoryParser::DirectoryLocation ZIPCentralDirectoryParser::locateDirectory() {
    if (archiveBytes_ < endRecordSize) throw malformed("archive is shorter than an end-of-central-directory record");
    constexpr quint64 longestComment = 0xFFFF;
    const QByteArray tail = [&] {
        const quint64 size = std::min(archiveBytes_, endRecordSize + longestComment);
        return directory_.read(archiveBytes_ - size, size);
    }();

    // The comment may hold the signature, too; only the record itself reaches exactly to the end of the file.
    qsizetype start = tail.size() - static_cast<qsizetype>(endRecordSize);
    const auto isEndRecord = [&] {
        return number<quint32>(tail, start) == endRecordSignature &&
               start + static_cast<qsizetype>(endRecordSize) + number<quint16>(tail, start + 20) == tail.size();
    };
    while (start >= 0 && !isEndRecord()) --start;
    if (start < 0) throw malformed("end-of-central-directory record was not found");

    const QByteArrayView record = QByteArrayView(tail).sliced(start);
    const quint64 recordOffset = archiveBytes_ - static_cast<quint64>(record.size());
    const auto disk = number<quint16>(record, 4);
    const auto directoryDisk = number<quint16>(record, 6);
    const auto entriesOnDisk = number<quint16>(record, 8);
    const auto entryCount = number<quint16>(record, 10);
    const auto directorySize = number<quint32>(record, 12);
    const auto directoryOffset = number<quint32>(record, 16);
    if (entriesOnDisk == 0xFFFF || entryCount == 0xFFFF || directorySize == 0xFFFFFFFF ||
        directoryOffset == 0xFFFFFFFF) {
        return locateZIP64Directory(recordOffset);
    }
    if (disk != 0 || directoryDisk != 0 || entriesOnDisk != entryCount) {
        throw BundleArchivePreflightError::multiDiskArchive();
    }
    return {.entryCount = entryCount,
            .directoryOffset = directoryOffset,
            .directorySize = directorySize,
            .endRecordOffset = recordOffset};
}

ZIPCentralDirectoryParser::DirectoryLocation ZIPCentralDirectoryParser::locateZIP64Directory(quint64 endRecordOffset) {
    constexpr quint64 locatorSize = 20;
    if (endRecordOffset < locatorSize) throw malformed("ZIP64 locator is missing");
    const QByteArray locator = directory_.read(endRecordOffset - locatorSize, locatorSize);
    if (number<quint32>(locator, 0) != 0x07064b50) throw malformed("ZIP64 locator signature is missing");
    if (number<quint32>(locator, 4) != 0 || number<quint32>(locator, 16) != 1) {
        throw BundleArchivePreflightError::multiDiskArchive();
    }

    const auto recordOffset = number<quint64>(locator, 8);
    const QByteArray record = directory_.read(recordOffset, 56);
    if (number<quint32>(record, 0) != 0x06064b50) throw malformed("ZIP64 end record signature is missing");
    if (number<quint64>(record, 4) < 44) throw malformed("ZIP64 end record is too short");
    const auto entryCount = number<quint64>(record, 24);
    if (entryCount != number<quint64>(record, 32) || number<quint32>(record, 16) != 0 ||
        number<quint32>(record, 20) != 0) {
        throw BundleArchivePreflightError::multiDiskArchive();
    }
    return {.entryCount = entryCount,
            .directoryOffset = number<quint64>(record, 48),
            .directorySize = number<quint64>(record, 40),
            .endRecordOffset = recordOffset};
}

ZIPCentralDirectoryParser::Entry ZIPCentralDirectoryParser::readEntry(quint64& cursor,
                                                                      const DirectoryLocation& location) {
    const QByteArray header = directory_.read(cursor, headerSize);
    if (number<quint32>(header, 0) != directoryEntrySignature) {
        throw malformed("invalid central directory entry signature");
    }
    const auto nameSize = number<quint16>(header, 28);
    const auto extraSize = number<quint16>(header, 30);
    const auto commentSize = number<quint16>(header, 32);
    const quint64 end = cursor + headerSize + nameSize + extraSize + commentSize;
    if (end > location.endRecordOffset) throw malformed("central directory entry extends past directory boundary");

    const QByteArray nameAndExtra = directory_.read(cursor + headerSize, quint64{nameSize} + extraSize);
    const QByteArray name = nameAndExtra.first(nameSize);
    const auto path = Text::fromUtf8(name);
    if (!path) throw BundleArchivePreflightError::invalidEntryNameEncoding();
    ZIPExtraField extra(QByteArrayView(nameAndExtra).sliced(nameSize));
    extra.validateUnicodePath(name);
    if ((number<quint16>(header, 8) & encryptedFlag) != 0) throw BundleArchivePreflightError::encryptedEntry(*path);

    Entry entry{
        .path = *path, .compressionMethod = number<quint16>(header, 10), .checksum = number<quint32>(header, 16)};
    entry.uncompressedBytes = extra.wideValue(number<quint32>(header, 24));
    entry.compressedBytes = extra.wideValue(number<quint32>(header, 20));
    entry.localHeaderOffset = extra.wideValue(number<quint32>(header, 42));
    if (extra.wideValue(number<quint16>(header, 34)) != 0) throw BundleArchivePreflightError::multiDiskArchive();
    entry.dataOffset = validateLocalHeader(entry, header, name, location.directoryOffset);

    const MemberType type = memberType(number<quint16>(header, 4), number<quint32>(header, 38));
    if (type == MemberType::other) {
        throw BundleArchivePreflightError::malformedArchive(u"non-regular ZIP entry: "_s + *path);
    }
    entry.isSymbolicLink = type == MemberType::symbolicLink;
    cursor = end;
    return entry;
}

quint64 ZIPCentralDirectoryParser::validateLocalHeader(const Entry& entry, QByteArrayView centralHeader,
                                                       QByteArrayView centralName, quint64 directoryOffset) {
    if (entry.localHeaderOffset >= directoryOffset) throw malformed("local header begins inside the central directory");
    const QByteArray header = localHeaders_.read(entry.localHeaderOffset, localHeaderSize);
    if (number<quint32>(header, 0) != localHeaderSignature) throw malformed("invalid local file header signature");
    const auto flags = number<quint16>(header, 6);
    if (flags != number<quint16>(centralHeader, 8) || number<quint16>(header, 8) != entry.compressionMethod) {
        throw malformed("local and central entry flags or compression methods differ");
    }
    const quint64 nameOffset = entry.localHeaderOffset + localHeaderSize;
    const auto nameSize = number<quint16>(header, 26);
    if (localHeaders_.read(nameOffset, nameSize) != centralName) {
        throw malformed("local and central entry names differ");
    }

    const auto extraSize = number<quint16>(header, 28);
    const quint64 dataOffset = nameOffset + nameSize + extraSize;
    if (sum(dataOffset, entry.compressedBytes, "integer overflow in compressed entry range") > directoryOffset) {
        throw malformed("compressed entry extends past the file data region");
    }
    const QByteArray extraBytes = localHeaders_.read(nameOffset + nameSize, extraSize);
    ZIPExtraField extra(extraBytes);
    extra.validateUnicodePath(centralName);
    if ((flags & dataDescriptorFlag) != 0) return dataOffset;

    const quint64 uncompressedBytes = extra.wideValue(number<quint32>(header, 22));
    const quint64 compressedBytes = extra.wideValue(number<quint32>(header, 18));
    if (number<quint32>(header, 14) != entry.checksum || compressedBytes != entry.compressedBytes ||
        uncompressedBytes != entry.uncompressedBytes) {
        throw malformed("local and central entry checksums or sizes differ");
    }
    return dataOffset;
}

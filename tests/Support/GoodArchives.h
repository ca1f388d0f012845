#pragma once

#include "Support/CraftedArchive.h"

#include <utility>

inline QByteArray unicodePath(const QByteArray& name, const QByteArray& primaryName, quint8 version = 1) {
    const quint32 checksum = CraftedArchive::Member({}, primaryName).local.checksum;
    return CraftedArchive::record(quint16{0x7075}, static_cast<quint16>(name.size() + 5), version, checksum) + name;
}

/// Moves the numbers of the end record into ZIP64 records.
inline QByteArray useZIP64(CraftedArchive::EndRecord& end, quint32 disks = 1, quint64 recordSize = 44) {
    const quint64 offset = quint64{end.directoryOffset} + end.directorySize;
    const QByteArray record = CraftedArchive::record(quint32{0x06064b50}, recordSize, quint32{0}, quint32{0},
                                                     quint32{0}, quint64{end.entries}, quint64{end.entries},
                                                     quint64{end.directorySize}, quint64{end.directoryOffset});
    const QByteArray locator = CraftedArchive::record(quint32{0x07064b50}, quint32{0}, offset, disks);
    end.entries = end.entriesOnDisk = 0xFFFF;
    return record + locator;
}

/// Archives with the same two members in every form that a reader has to take: tests start from them, and so does
/// fuzzing.
inline std::vector<std::pair<const char*, CraftedArchive>> goodArchives() {
    const CraftedArchive plain;

    CraftedArchive longComment;
    longComment.comment = QByteArray(0xFFFF, 'P');

    CraftedArchive endRecordInComment;
    endRecordInComment.comment = plain.bytes() + ".";

    CraftedArchive sizesAfterData;
    CraftedArchive::Member& member = sizesAfterData.members[0];
    member.changeHeaders([](CraftedArchive::Header& header) { header.flags = 1 << 3; });
    member.local.checksum = member.local.compressedBytes = member.local.uncompressedBytes = 0;

    CraftedArchive repeatedName;
    repeatedName.members[0].changeHeaders(
        [](CraftedArchive::Header& header) { header.extraField = unicodePath("a.txt", "a.txt"); });

    CraftedArchive zip64;
    zip64.finish = [](CraftedArchive::EndRecord& end) { return useZIP64(end); };
    zip64.members[0].changeHeaders([](CraftedArchive::Header& header) {
        header.compressedBytes = header.uncompressedBytes = 0xFFFFFFFF;
        header.extraField = CraftedArchive::record(quint32{0x5555}, quint16{1}, quint16{16}, quint64{3}, quint64{3});
    });

    CraftedArchive compressed;
    compressed.members[0] = CraftedArchive::Member("a.txt", QByteArray(1000, 'x'));
    compressed.members[0].compress();

    return {{"plain", plain},
            {"long comment", longComment},
            {"end record in the comment", endRecordInComment},
            {"sizes after the data", sizesAfterData},
            {"repeated name", repeatedName},
            {"ZIP64", zip64},
            {"compressed", compressed}};
}

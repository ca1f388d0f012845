#pragma once

#include "Bundle/Archive/ZIPRecordReader.h"

#include <vector>

/// Reads the list of an archive's members and never their data.
///
/// What it returns is free of contradictions that make two programs see two archives: the end record, the directory
/// and the header before each member's data agree, no member is encrypted, a folder or a device, and none overlaps
/// another. BundleArchivePreflight adds the rules for names and sizes.
class ZIPCentralDirectoryParser {
  public:
    struct Entry {
        QString path;
        quint64 compressedBytes = 0;
        quint64 uncompressedBytes = 0;
        quint64 localHeaderOffset = 0;
        quint64 dataOffset = 0;
        quint16 compressionMethod = 0;
        quint32 checksum = 0;  ///< CRC-32 of the uncompressed content
        bool isSymbolicLink = false;
    };

    explicit ZIPCentralDirectoryParser(const InputFile& archive)
        : archiveBytes_(static_cast<quint64>(archive.size())), directory_(archive), localHeaders_(archive) {}

    /// In the directory's order. Throws BundleArchivePreflightError and what `checkDeadline` throws, which is asked
    /// before each member.
    std::vector<Entry> readDirectory(quint64 maximumEntryCount, const StopCheck& checkDeadline = {});

  private:
    struct DirectoryLocation {
        quint64 entryCount = 0;
        quint64 directoryOffset = 0;
        quint64 directorySize = 0;
        quint64 endRecordOffset = 0;  ///< where the directory must end
    };

    DirectoryLocation locateDirectory();
    DirectoryLocation locateZIP64Directory(quint64 endRecordOffset);
    /// Moves the cursor to the next entry.
    Entry readEntry(quint64& cursor, const DirectoryLocation& location);
    /// Compares the header before the member's data with the one in the directory. Returns the offset of the data.
    quint64 validateLocalHeader(const Entry& entry, QByteArrayView centralHeader, QByteArrayView centralName,
                                quint64 directoryOffset);

    quint64 archiveBytes_;
    ZIPRecordReader directory_;
    ZIPRecordReader localHeaders_;
};

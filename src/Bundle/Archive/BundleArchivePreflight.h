#pragma once

#include "Bundle/Archive/ZIPCentralDirectoryParser.h"

/// The rules that every work bundle's archive keeps, whoever made it, checked without unpacking anything.
///
/// An archive that passes can be unpacked on any file system: its names stay inside the folder, and no two of them
/// are the same file where letter case or the composition of accents makes no difference. Names are compared as
/// texts (Text::sameText). The first broken rule is thrown as a BundleArchivePreflightError. `checkDeadline` is asked
/// for every member and may end the work by throwing.
class BundleArchivePreflight {
  public:
    struct Limits {
        quint64 maximumArchiveBytes = 512 << 20;
        quint64 maximumEntryCount = 10'000;
        quint64 maximumEntryUncompressedBytes = 512 << 20;
        quint64 maximumTotalUncompressedBytes = quint64{2} << 30;
    };

    /// A file that is going to be put into an archive.
    struct ProducerEntry {
        QString path;
        quint64 uncompressedBytes = 0;
    };

    BundleArchivePreflight() = default;
    explicit BundleArchivePreflight(const Limits& limits) : limits_(limits) {}

    const Limits& limits() const { return limits_; }

    /// For an archive just written: it must hold exactly these members, in any order.
    void validate(const QString& archivePath, const std::vector<QString>& expectedEntries,
                  const StopCheck& checkDeadline = {}) const;

    /// For an archive from anywhere. Returns its members in the order of its directory.
    std::vector<ZIPCentralDirectoryParser::Entry> validatedEntries(const InputFile& archive,
                                                                   const StopCheck& checkDeadline = {}) const;

    /// For an archive to be written, before anything is. `additionalEntryCount` more files will follow that are not
    /// listed yet.
    void validateProducerEntries(const std::vector<ProducerEntry>& entries, quint64 additionalEntryCount,
                                 const StopCheck& checkDeadline = {}) const;

  private:
    using Entries = std::vector<ZIPCentralDirectoryParser::Entry>;

    void refuseTooLarge(const InputFile& archive) const;
    void validateMembers(const Entries& entries, const StopCheck& checkDeadline) const;
    /// Adds the size of one file to that of all.
    void addSize(quint64& totalBytes, const QString& path, quint64 bytes) const;

    Limits limits_;
};

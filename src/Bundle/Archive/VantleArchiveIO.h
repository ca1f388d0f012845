#pragma once

#include "Bundle/Archive/ZIPCentralDirectoryParser.h"
#include "Core/Files/OutputFile.h"

#include <QHash>

#include <functional>
#include <optional>

/// The one way into and out of a work bundle's ZIP archive.
///
/// An object is one open archive that has passed BundleArchivePreflight. Its members are read from exactly the places
/// that were checked; several threads may do so at once. A member that is damaged, or larger than it declares, is a
/// failure: a VantleBundleInspectionError, as for everything in the archive. Other files fail with a FileError, and
/// `check` with its own.
class VantleArchiveIO {
  public:
    /// Of a bundle, in bytes; a larger one is not read.
    static constexpr qint64 largestDocument = 64 << 20;

    /// A path will do. Throws BundleArchivePreflightError, too.
    explicit VantleArchiveIO(InputFile archive, const StopCheck& check = {});

    const InputFile& file() const { return archive_; }
    /// In the order of the archive.
    const std::vector<QString>& entryNames() const { return names_; }
    bool contains(const QString& name) const;

    /// Hands over a member's content in pieces. They are good only if the call returns: damage shows at the end.
    void readPieces(const QString& name, qint64 maximumBytes, const std::function<void(QByteArrayView)>& take,
                    const StopCheck& check = {}) const;
    /// Where the archive has a member's content as it is; nothing for one that is compressed or empty.
    std::optional<qint64> offsetOfContent(const QString& name) const;
    QByteArray readEntry(const QString& name, qint64 maximumBytes, const StopCheck& check = {}) const;
    /// Makes a file that must not exist yet, and the folders above it.
    void extractEntry(const QString& name, const QString& destination, qint64 maximumBytes,
                      const StopCheck& check = {}) const;
    /// Makes a folder that must not exist yet, with these members at their paths; after a failure there is none.
    void extractArchive(const std::vector<QString>& names, const QString& destination,
                        const StopCheck& check = {}) const;

    /// Packs files of a folder, named by their paths from there, in this order. The archive must not exist yet; it is
    /// there whole or not at all. Check it with BundleArchivePreflight::validate. In it, all files have the date given,
    /// or each its own. `packed` is told of each file once it is in.
    static void createArchive(const QString& folder, const std::vector<QString>& names, const QString& archivePath,
                              const StopCheck& check = {}, Storage storage = Storage::lasting,
                              std::optional<Date> date = {},
                              const std::function<void(const QString& name)>& packed = {});

  private:
    using Entry = ZIPCentralDirectoryParser::Entry;

    const Entry& entry(const QString& name) const;

    InputFile archive_;
    std::vector<QString> names_;
    QHash<QString, Entry> entries_;  ///< by the composed form of their names
};

#pragma once

#include "Core/Error.h"

#include <vector>

/// An archive, or the list of files for one, breaks a rule that every work bundle must keep.
///
/// Paths and names are those of the archive; nothing of its content is in the texts.
class BundleArchivePreflightError final : public Error {
  public:
    enum class Kind {
        unreadableArchive,
        archiveIsNotRegularFile,
        archiveTooLarge,
        malformedArchive,
        tooManyEntries,
        invalidEntryPath,
        invalidExpectedEntry,
        duplicateExpectedEntry,
        duplicateEntry,
        duplicatePhysicalEntry,
        entryPathCollision,
        symbolicLink,
        encryptedEntry,
        entryTooLarge,
        totalUncompressedSizeTooLarge,
        entrySetMismatch,
        multiDiskArchive,
        invalidEntryNameEncoding,
    };

    static BundleArchivePreflightError unreadableArchive(const QString& path);
    static BundleArchivePreflightError archiveIsNotRegularFile(const QString& path);
    static BundleArchivePreflightError archiveTooLarge(quint64 actualBytes, quint64 maximumBytes);
    static BundleArchivePreflightError malformedArchive(const QString& reason);
    static BundleArchivePreflightError tooManyEntries(quint64 actual, quint64 maximum);
    static BundleArchivePreflightError invalidEntryPath(const QString& path);
    static BundleArchivePreflightError invalidExpectedEntry(const QString& path);
    static BundleArchivePreflightError duplicateExpectedEntry(const QString& path);
    static BundleArchivePreflightError duplicateEntry(const QString& path);
    static BundleArchivePreflightError duplicatePhysicalEntry(const QString& path);
    static BundleArchivePreflightError entryPathCollision(const QString& first, const QString& second);
    static BundleArchivePreflightError symbolicLink(const QString& path);
    static BundleArchivePreflightError encryptedEntry(const QString& path);
    static BundleArchivePreflightError entryTooLarge(const QString& path, quint64 declaredBytes, quint64 maximumBytes);
    static BundleArchivePreflightError totalUncompressedSizeTooLarge(quint64 declaredBytes, quint64 maximumBytes);
    static BundleArchivePreflightError entrySetMismatch(const std::vector<QString>& missing,
                                                        const std::vector<QString>& unexpected);
    static BundleArchivePreflightError multiDiskArchive();
    static BundleArchivePreflightError invalidEntryNameEncoding();

    Kind kind() const { return kind_; }

  private:
    BundleArchivePreflightError(Kind kind, const QString& message) : Error(message), kind_(kind) {}

    Kind kind_;
};

#include "Bundle/Archive/BundleArchivePreflightError.h"

#include "Bundle/Archive/ListedNames.h"

using namespace Qt::StringLiterals;

BundleArchivePreflightError BundleArchivePreflightError::unreadableArchive(const QString& path) {
    return {Kind::unreadableArchive, u"Unable to read generated bundle archive: "_s + path};
}

BundleArchivePreflightError BundleArchivePreflightError::archiveIsNotRegularFile(const QString& path) {
    return {Kind::archiveIsNotRegularFile, u"Generated bundle archive is not a regular file: "_s + path};
}

BundleArchivePreflightError BundleArchivePreflightError::archiveTooLarge(quint64 actualBytes, quint64 maximumBytes) {
    return {Kind::archiveTooLarge,
            u"Generated bundle archive is too large: %1 bytes exceeds %2 bytes"_s.arg(actualBytes).arg(maximumBytes)};
}

BundleArchivePreflightError BundleArchivePreflightError::malformedArchive(const QString& reason) {
    return {Kind::malformedArchive, u"Generated bundle archive is malformed: "_s + reason};
}

BundleArchivePreflightError BundleArchivePreflightError::tooManyEntries(quint64 actual, quint64 maximum) {
    return {Kind::tooManyEntries,
            u"Generated bundle archive has too many entries: %1 exceeds %2"_s.arg(actual).arg(maximum)};
}

BundleArchivePreflightError BundleArchivePreflightError::invalidEntryPath(const QString& path) {
    return {Kind::invalidEntryPath, u"Generated bundle archive contains an unsafe entry path: "_s + path};
}

BundleArchivePreflightError BundleArchivePreflightError::invalidExpectedEntry(const QString& path) {
    return {Kind::invalidExpectedEntry, u"Bundle builder supplied an invalid expected entry path: "_s + path};
}

BundleArchivePreflightError BundleArchivePreflightError::duplicateExpectedEntry(const QString& path) {
    return {Kind::duplicateExpectedEntry, u"Bundle builder supplied a duplicate expected entry path: "_s + path};
}

BundleArchivePreflightError BundleArchivePreflightError::duplicateEntry(const QString& path) {
    return {Kind::duplicateEntry, u"Generated bundle archive contains a duplicate entry: "_s + path};
}

BundleArchivePreflightError BundleArchivePreflightError::duplicatePhysicalEntry(const QString& path) {
    return {Kind::duplicatePhysicalEntry, u"Generated bundle archive reuses a physical entry for: "_s + path};
}

BundleArchivePreflightError BundleArchivePreflightError::entryPathCollision(const QString& first,
                                                                            const QString& second) {
    return {Kind::entryPathCollision,
            u"Generated bundle archive contains conflicting extraction paths: "_s + first + u", "_s + second};
}

BundleArchivePreflightError BundleArchivePreflightError::symbolicLink(const QString& path) {
    return {Kind::symbolicLink, u"Generated bundle archive contains a symbolic link: "_s + path};
}

BundleArchivePreflightError BundleArchivePreflightError::encryptedEntry(const QString& path) {
    return {Kind::encryptedEntry, u"Generated bundle archive contains an encrypted entry: "_s + path};
}

BundleArchivePreflightError BundleArchivePreflightError::entryTooLarge(const QString& path, quint64 declaredBytes,
                                                                       quint64 maximumBytes) {
    return {Kind::entryTooLarge,
            u"Generated bundle entry "_s + path +
                u" declares %1 uncompressed bytes, exceeding %2"_s.arg(declaredBytes).arg(maximumBytes)};
}

BundleArchivePreflightError BundleArchivePreflightError::totalUncompressedSizeTooLarge(quint64 declaredBytes,
                                                                                       quint64 maximumBytes) {
    return {
        Kind::totalUncompressedSizeTooLarge,
        u"Generated bundle declares %1 total uncompressed bytes, exceeding %2"_s.arg(declaredBytes).arg(maximumBytes)};
}

BundleArchivePreflightError BundleArchivePreflightError::entrySetMismatch(const std::vector<QString>& missing,
                                                                          const std::vector<QString>& unexpected) {
    return {Kind::entrySetMismatch, u"Generated bundle entries do not match the staged inventory; missing="_s +
                                        listedNames(missing, u"\"'") + u", unexpected="_s +
                                        listedNames(unexpected, u"\"'")};
}

BundleArchivePreflightError BundleArchivePreflightError::multiDiskArchive() {
    return {Kind::multiDiskArchive, u"Generated bundle archive unexpectedly uses multiple disks"_s};
}

BundleArchivePreflightError BundleArchivePreflightError::invalidEntryNameEncoding() {
    return {Kind::invalidEntryNameEncoding, u"Generated bundle archive contains a filename that is not valid UTF-8"_s};
}

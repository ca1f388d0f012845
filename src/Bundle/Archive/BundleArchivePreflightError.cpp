#include "Bundle/Archive/BundleArchivePreflightError.h"

#include <QStringList>

namespace {

QString listed(const std::vector<QString>& names) {
    QStringList quoted;
    for (QString name : names) {
        name.replace(u'"', QStringLiteral("\\\"")).replace(u'\'', QStringLiteral("\\'"));
        quoted += u'"' + name + u'"';
    }
    return u'[' + quoted.join(QStringLiteral(", ")) + u']';
}

}  // namespace

BundleArchivePreflightError BundleArchivePreflightError::unreadableArchive(const QString& path) {
    return {Kind::unreadableArchive, QStringLiteral("Unable to read generated bundle archive: ") + path};
}

BundleArchivePreflightError BundleArchivePreflightError::archiveIsNotRegularFile(const QString& path) {
    return {Kind::archiveIsNotRegularFile, QStringLiteral("Generated bundle archive is not a regular file: ") + path};
}

BundleArchivePreflightError BundleArchivePreflightError::archiveTooLarge(quint64 actualBytes, quint64 maximumBytes) {
    return {Kind::archiveTooLarge, QStringLiteral("Generated bundle archive is too large: %1 bytes exceeds %2 bytes")
                                       .arg(actualBytes)
                                       .arg(maximumBytes)};
}

BundleArchivePreflightError BundleArchivePreflightError::malformedArchive(const QString& reason) {
    return {Kind::malformedArchive, QStringLiteral("Generated bundle archive is malformed: ") + reason};
}

BundleArchivePreflightError BundleArchivePreflightError::tooManyEntries(quint64 actual, quint64 maximum) {
    return {Kind::tooManyEntries,
            QStringLiteral("Generated bundle archive has too many entries: %1 exceeds %2").arg(actual).arg(maximum)};
}

BundleArchivePreflightError BundleArchivePreflightError::invalidEntryPath(const QString& path) {
    return {Kind::invalidEntryPath, QStringLiteral("Generated bundle archive contains an unsafe entry path: ") + path};
}

BundleArchivePreflightError BundleArchivePreflightError::invalidExpectedEntry(const QString& path) {
    return {Kind::invalidExpectedEntry,
            QStringLiteral("Bundle builder supplied an invalid expected entry path: ") + path};
}

BundleArchivePreflightError BundleArchivePreflightError::duplicateExpectedEntry(const QString& path) {
    return {Kind::duplicateExpectedEntry,
            QStringLiteral("Bundle builder supplied a duplicate expected entry path: ") + path};
}

BundleArchivePreflightError BundleArchivePreflightError::duplicateEntry(const QString& path) {
    return {Kind::duplicateEntry, QStringLiteral("Generated bundle archive contains a duplicate entry: ") + path};
}

BundleArchivePreflightError BundleArchivePreflightError::duplicatePhysicalEntry(const QString& path) {
    return {Kind::duplicatePhysicalEntry,
            QStringLiteral("Generated bundle archive reuses a physical entry for: ") + path};
}

BundleArchivePreflightError BundleArchivePreflightError::entryPathCollision(const QString& first,
                                                                            const QString& second) {
    return {Kind::entryPathCollision,
            QStringLiteral("Generated bundle archive contains conflicting extraction paths: ") + first +
                QStringLiteral(", ") + second};
}

BundleArchivePreflightError BundleArchivePreflightError::symbolicLink(const QString& path) {
    return {Kind::symbolicLink, QStringLiteral("Generated bundle archive contains a symbolic link: ") + path};
}

BundleArchivePreflightError BundleArchivePreflightError::encryptedEntry(const QString& path) {
    return {Kind::encryptedEntry, QStringLiteral("Generated bundle archive contains an encrypted entry: ") + path};
}

BundleArchivePreflightError BundleArchivePreflightError::entryTooLarge(const QString& path, quint64 declaredBytes,
                                                                       quint64 maximumBytes) {
    return {Kind::entryTooLarge,
            QStringLiteral("Generated bundle entry ") + path +
                QStringLiteral(" declares %1 uncompressed bytes, exceeding %2").arg(declaredBytes).arg(maximumBytes)};
}

BundleArchivePreflightError BundleArchivePreflightError::totalUncompressedSizeTooLarge(quint64 declaredBytes,
                                                                                       quint64 maximumBytes) {
    return {Kind::totalUncompressedSizeTooLarge,
            QStringLiteral("Generated bundle declares %1 total uncompressed bytes, exceeding %2")
                .arg(declaredBytes)
                .arg(maximumBytes)};
}

BundleArchivePreflightError BundleArchivePreflightError::entrySetMismatch(const std::vector<QString>& missing,
                                                                          const std::vector<QString>& unexpected) {
    return {Kind::entrySetMismatch,
            QStringLiteral("Generated bundle entries do not match the staged inventory; missing=") + listed(missing) +
                QStringLiteral(", unexpected=") + listed(unexpected)};
}

BundleArchivePreflightError BundleArchivePreflightError::multiDiskArchive() {
    return {Kind::multiDiskArchive, QStringLiteral("Generated bundle archive unexpectedly uses multiple disks")};
}

BundleArchivePreflightError BundleArchivePreflightError::invalidEntryNameEncoding() {
    return {Kind::invalidEntryNameEncoding,
            QStringLiteral("Generated bundle archive contains a filename that is not valid UTF-8")};
}

#include "Bundle/Archive/BundleArchivePreflightError.h"

#include "Bundle/Archive/ListedNames.h"
#include "Core/Text/AppText.h"

using namespace Qt::StringLiterals;

BundleArchivePreflightError BundleArchivePreflightError::unreadableArchive(const QString& path) {
    return {Kind::unreadableArchive,
            AppText::bilingual(u"无法读取工作包文件：%1", u"Unable to read generated bundle archive: %1", {path})};
}

BundleArchivePreflightError BundleArchivePreflightError::archiveIsNotRegularFile(const QString& path) {
    return {
        Kind::archiveIsNotRegularFile,
        AppText::bilingual(u"工作包不是普通文件：%1", u"Generated bundle archive is not a regular file: %1", {path})};
}

BundleArchivePreflightError BundleArchivePreflightError::archiveTooLarge(quint64 actualBytes, quint64 maximumBytes) {
    return {Kind::archiveTooLarge,
            AppText::bilingual(u"工作包文件过大：%1 字节，上限为 %2 字节",
                               u"Generated bundle archive is too large: %1 bytes exceeds %2 bytes",
                               {actualBytes, maximumBytes})};
}

BundleArchivePreflightError BundleArchivePreflightError::malformedArchive(const QString& reason) {
    return {Kind::malformedArchive,
            AppText::bilingual(u"工作包文件已损坏", u"Generated bundle archive is malformed: %1", {reason})};
}

BundleArchivePreflightError BundleArchivePreflightError::tooManyEntries(quint64 actual, quint64 maximum) {
    return {Kind::tooManyEntries,
            AppText::bilingual(u"工作包里的文件过多：%1 个，上限为 %2 个",
                               u"Generated bundle archive has too many entries: %1 exceeds %2", {actual, maximum})};
}

BundleArchivePreflightError BundleArchivePreflightError::invalidEntryPath(const QString& path) {
    return {Kind::invalidEntryPath,
            AppText::bilingual(u"工作包里有不安全的文件路径：%1",
                               u"Generated bundle archive contains an unsafe entry path: %1", {path})};
}

BundleArchivePreflightError BundleArchivePreflightError::invalidExpectedEntry(const QString& path) {
    return {Kind::invalidExpectedEntry, u"Bundle builder supplied an invalid expected entry path: "_s + path};
}

BundleArchivePreflightError BundleArchivePreflightError::duplicateExpectedEntry(const QString& path) {
    return {Kind::duplicateExpectedEntry, u"Bundle builder supplied a duplicate expected entry path: "_s + path};
}

BundleArchivePreflightError BundleArchivePreflightError::duplicateEntry(const QString& path) {
    return {Kind::duplicateEntry,
            AppText::bilingual(u"工作包里有重复的文件：%1", u"Generated bundle archive contains a duplicate entry: %1",
                               {path})};
}

BundleArchivePreflightError BundleArchivePreflightError::duplicatePhysicalEntry(const QString& path) {
    return {Kind::duplicatePhysicalEntry,
            AppText::bilingual(u"工作包里有重复使用的文件内容：%1",
                               u"Generated bundle archive reuses a physical entry for: %1", {path})};
}

BundleArchivePreflightError BundleArchivePreflightError::entryPathCollision(const QString& first,
                                                                            const QString& second) {
    return {
        Kind::entryPathCollision,
        AppText::bilingual(u"工作包里的文件路径互相冲突：%1、%2",
                           u"Generated bundle archive contains conflicting extraction paths: %1, %2", {first, second})};
}

BundleArchivePreflightError BundleArchivePreflightError::symbolicLink(const QString& path) {
    return {Kind::symbolicLink, AppText::bilingual(u"工作包里有符号链接：%1",
                                                   u"Generated bundle archive contains a symbolic link: %1", {path})};
}

BundleArchivePreflightError BundleArchivePreflightError::encryptedEntry(const QString& path) {
    return {Kind::encryptedEntry,
            AppText::bilingual(u"工作包里有加密的文件：%1", u"Generated bundle archive contains an encrypted entry: %1",
                               {path})};
}

BundleArchivePreflightError BundleArchivePreflightError::entryTooLarge(const QString& path, quint64 declaredBytes,
                                                                       quint64 maximumBytes) {
    return {Kind::entryTooLarge,
            AppText::bilingual(u"工作包里的文件过大：%1 解压后有 %2 字节，上限为 %3 字节",
                               u"Generated bundle entry %1 declares %2 uncompressed bytes, exceeding %3",
                               {path, declaredBytes, maximumBytes})};
}

BundleArchivePreflightError BundleArchivePreflightError::totalUncompressedSizeTooLarge(quint64 declaredBytes,
                                                                                       quint64 maximumBytes) {
    return {Kind::totalUncompressedSizeTooLarge,
            AppText::bilingual(u"工作包解压后过大：%1 字节，上限为 %2 字节",
                               u"Generated bundle declares %1 total uncompressed bytes, exceeding %2",
                               {declaredBytes, maximumBytes})};
}

BundleArchivePreflightError BundleArchivePreflightError::entrySetMismatch(const std::vector<QString>& missing,
                                                                          const std::vector<QString>& unexpected) {
    return {Kind::entrySetMismatch,
            AppText::bilingual(u"工作包里的文件与清单不符；缺少：%1，多出：%2",
                               u"Generated bundle entries do not match the staged inventory; missing=%1, unexpected=%2",
                               {listedNames(missing, u"\"'"), listedNames(unexpected, u"\"'")})};
}

BundleArchivePreflightError BundleArchivePreflightError::multiDiskArchive() {
    return {Kind::multiDiskArchive, AppText::bilingual(u"工作包文件被分成了多个部分",
                                                       u"Generated bundle archive unexpectedly uses multiple disks")};
}

BundleArchivePreflightError BundleArchivePreflightError::invalidEntryNameEncoding() {
    return {Kind::invalidEntryNameEncoding,
            AppText::bilingual(u"工作包里有无法识别的文件名",
                               u"Generated bundle archive contains a filename that is not valid UTF-8")};
}

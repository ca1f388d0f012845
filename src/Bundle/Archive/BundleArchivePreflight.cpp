#include "Bundle/Archive/BundleArchivePreflight.h"

#include "Bundle/Archive/BundleArchivePreflightError.h"
#include "Core/Files/FileError.h"
#include "Core/Files/Paths.h"
#include "Core/Text/Canonical.h"
#include "Core/Text/Folding.h"

#include <QSet>

#include <algorithm>
#include <limits>
#include <map>
#include <unordered_set>

namespace {

using Failure = BundleArchivePreflightError;

quint64 saturatingSum(quint64 a, quint64 b) {
    quint64 result = 0;
    return __builtin_add_overflow(a, b, &result) ? std::numeric_limits<quint64>::max() : result;
}

/// Names in their composed form, so that the same text is the same element.
class NameSet {
  public:
    /// False when the name was there already.
    bool insert(const QString& name) {
        const auto count = names_.size();
        names_.insert(Text::canonical(name));
        return names_.size() > count;
    }
    bool contains(const QString& name) const { return names_.contains(Text::canonical(name)); }

  private:
    QSet<QString> names_;
};

InputFile opened(const QString& archivePath) {
    try {
        return InputFile(archivePath);
    } catch (const FileError& error) {
        if (error.kind() == FileError::Kind::unsafe) throw Failure::archiveIsNotRegularFile(archivePath);
        throw Failure::unreadableArchive(archivePath);
    }
}

bool isSafePath(const QString& path) {
    const auto isAsciiLetter = [](QChar unit) {
        return (unit >= u'A' && unit <= u'Z') || (unit >= u'a' && unit <= u'z');
    };
    const bool startsWithDrive = path.size() > 1 && isAsciiLetter(path[0]) && path[1] == u':';
    return Paths::isEntryPath(path) && !startsWithDrive;
}

void validateExpectedEntries(const std::vector<QString>& names, const StopCheck& checkDeadline) {
    NameSet expected;
    for (const QString& name : names) {
        checkDeadline();
        if (!isSafePath(name)) throw Failure::invalidExpectedEntry(name);
        if (!expected.insert(name)) throw Failure::duplicateExpectedEntry(name);
    }
}

/// Refuses names that would meet on a file system without letter case: two of one file, or a file where another name
/// needs a folder.
void validatePortableEntryPaths(const std::vector<QString>& paths, const StopCheck& checkDeadline) {
    std::map<QByteArray, QString> pathsByKey;
    for (const QString& path : paths) {
        checkDeadline();
        const auto [earlier, isNew] = pathsByKey.emplace(Text::foldCase(path).toUtf8(), path);
        if (!isNew) throw Failure::entryPathCollision(earlier->second, path);
    }
    for (const auto& [key, path] : pathsByKey) {
        checkDeadline();
        const QByteArray folder = key + '/';
        const auto inside = pathsByKey.lower_bound(folder);
        if (inside != pathsByKey.end() && inside->first.startsWith(folder)) {
            throw Failure::entryPathCollision(path, inside->second);
        }
    }
}

/// Those names that the others lack, sorted.
std::vector<QString> difference(std::vector<QString> names, const std::vector<QString>& others) {
    NameSet known;
    for (const QString& name : others) known.insert(name);
    std::erase_if(names, [&](const QString& name) { return known.contains(name); });
    std::ranges::sort(names, Text::Less());
    return names;
}

std::vector<QString> pathsOf(const std::vector<ZIPCentralDirectoryParser::Entry>& entries) {
    std::vector<QString> paths;
    paths.reserve(entries.size());
    for (const auto& entry : entries) paths.push_back(entry.path);
    return paths;
}

}  // namespace

void BundleArchivePreflight::validate(const QString& archivePath, const std::vector<QString>& expectedEntries,
                                      const StopCheck& checkDeadline) const {
    checkDeadline();
    const InputFile archive = opened(archivePath);
    refuseTooLarge(archive);
    validateExpectedEntries(expectedEntries, checkDeadline);

    const auto entries = ZIPCentralDirectoryParser(archive).readDirectory(limits_.maximumEntryCount, checkDeadline);
    validateMembers(entries, checkDeadline);
    const std::vector<QString> found = pathsOf(entries);
    const auto missing = difference(expectedEntries, found);
    const auto unexpected = difference(found, expectedEntries);
    if (!missing.empty() || !unexpected.empty()) throw Failure::entrySetMismatch(missing, unexpected);
}

std::vector<ZIPCentralDirectoryParser::Entry> BundleArchivePreflight::validatedEntries(
    const InputFile& archive, const StopCheck& checkDeadline) const {
    refuseTooLarge(archive);
    auto entries = ZIPCentralDirectoryParser(archive).readDirectory(limits_.maximumEntryCount, checkDeadline);
    // The archive's own names are what is expected of it, so that unsafe and repeated ones are reported as such.
    validateExpectedEntries(pathsOf(entries), checkDeadline);
    validateMembers(entries, checkDeadline);
    return entries;
}

void BundleArchivePreflight::validateProducerEntries(const std::vector<ProducerEntry>& entries,
                                                     quint64 additionalEntryCount,
                                                     const StopCheck& checkDeadline) const {
    checkDeadline();
    const quint64 count = saturatingSum(entries.size(), additionalEntryCount);
    if (count > limits_.maximumEntryCount) throw Failure::tooManyEntries(count, limits_.maximumEntryCount);

    NameSet seen;
    std::vector<QString> paths;
    quint64 totalBytes = 0;
    for (const ProducerEntry& entry : entries) {
        checkDeadline();
        if (!isSafePath(entry.path)) throw Failure::invalidEntryPath(entry.path);
        if (!seen.insert(entry.path)) throw Failure::duplicateExpectedEntry(entry.path);
        addSize(totalBytes, entry.path, entry.uncompressedBytes);
        paths.push_back(entry.path);
    }
    validatePortableEntryPaths(paths, checkDeadline);
    checkDeadline();
}

void BundleArchivePreflight::refuseTooLarge(const InputFile& archive) const {
    const auto bytes = static_cast<quint64>(archive.size());
    if (bytes > limits_.maximumArchiveBytes) throw Failure::archiveTooLarge(bytes, limits_.maximumArchiveBytes);
}

void BundleArchivePreflight::validateMembers(const Entries& entries, const StopCheck& checkDeadline) const {
    NameSet seen;
    std::unordered_set<quint64> offsets;
    quint64 totalBytes = 0;
    for (const auto& entry : entries) {
        checkDeadline();
        if (!isSafePath(entry.path)) throw Failure::invalidEntryPath(entry.path);
        if (!seen.insert(entry.path)) throw Failure::duplicateEntry(entry.path);
        if (!offsets.insert(entry.localHeaderOffset).second) throw Failure::duplicatePhysicalEntry(entry.path);
        if (entry.isSymbolicLink) throw Failure::symbolicLink(entry.path);
        addSize(totalBytes, entry.path, entry.uncompressedBytes);
    }
    validatePortableEntryPaths(pathsOf(entries), checkDeadline);
    checkDeadline();
}

void BundleArchivePreflight::addSize(quint64& totalBytes, const QString& path, quint64 bytes) const {
    if (bytes > limits_.maximumEntryUncompressedBytes) {
        throw Failure::entryTooLarge(path, bytes, limits_.maximumEntryUncompressedBytes);
    }
    totalBytes = saturatingSum(totalBytes, bytes);
    if (totalBytes > limits_.maximumTotalUncompressedBytes) {
        throw Failure::totalUncompressedSizeTooLarge(totalBytes, limits_.maximumTotalUncompressedBytes);
    }
}

#pragma once

#include "Core/Time/Date.h"

#include <QString>

#include <optional>

enum class FileKind { missing, file, folder, link, other };

/// Tells one version of a file from every other: replacing, rewriting, renaming or touching the file changes it,
/// even when the bytes stay the same. So do changed permissions; protect a file first and identify it afterwards.
struct FileIdentity {
    quint64 device = 0;
    quint64 inode = 0;
    qint64 byteSize = 0;
    qint64 modificationSeconds = 0;
    qint64 modificationNanoseconds = 0;
    qint64 statusChangeSeconds = 0;
    qint64 statusChangeNanoseconds = 0;

    /// The same, whatever names the file has got or lost meanwhile.
    bool hasSameContent(const FileIdentity& other) const;
    bool operator==(const FileIdentity&) const = default;
};

/// What lies at a path. A link at its end is never followed but is itself the answer.
namespace Files {

/// `missing` also for what can't be examined.
FileKind kind(const QString& path);
inline bool exists(const QString& path) { return kind(path) != FileKind::missing; }
inline bool isFile(const QString& path) { return kind(path) == FileKind::file; }
inline bool isFolder(const QString& path) { return kind(path) == FileKind::folder; }

/// The identity of a regular file; nothing for everything else.
std::optional<FileIdentity> identity(const QString& path);
/// True for two names of one file or folder, false for copies.
bool isSame(const QString& path, const QString& other);

std::optional<Date> modificationDate(const QString& path);
/// When its content, name, place or rights were last changed.
std::optional<Date> statusChangeDate(const QString& path);
/// Nothing where the file system does not remember it.
std::optional<Date> creationDate(const QString& path);

/// Throws FileError.
void setModificationDate(const QString& path, Date date);
/// Leaves the owner the right to read a file, and nobody any other. Throws FileError.
void makeReadOnly(const QString& path);

}  // namespace Files

#pragma once

#include "Core/Files/FileDescriptor.h"
#include "Core/Files/FileStatus.h"

#include <QByteArray>

#include <cerrno>
#include <concepts>
#include <sys/stat.h>

/// What the files of this folder need to call the system.
namespace Posix {

/// The path as the system takes it. A slash at the end would make it follow a link there. A path with a NUL
/// character would be cut short and name something else, so it becomes the empty path, which names nothing.
QByteArray native(const QString& path);

/// Repeats a call that a signal interrupted.
template <std::invocable Call>
auto uninterrupted(Call call) {
    auto result = call();
    while (result < 0 && errno == EINTR) result = call();
    return result;
}

/// A new, empty file for its owner alone. Not open when that fails; `errno` then tells why.
FileDescriptor createFile(const QString& path);

/// Throws FileError when there is no folder. `flags` such as O_NOFOLLOW are added to the usual ones.
FileDescriptor openFolder(const QString& path, int flags = 0);

/// Waits until the names in a folder are on the disk. Throws FileError.
void flushFolder(const QString& path);

/// Renames a file or folder unless something has the new name. Returns an error number, or 0.
int renameToFreeName(const QString& from, const QString& to);

FileKind kind(const struct stat& status);
FileIdentity identity(const struct stat& status);

}  // namespace Posix

#include "Core/Files/Folders.h"

#include "Core/Files/FileError.h"
#include "Core/Files/Paths.h"
#include "Core/Files/Posix.h"

#include <algorithm>
#include <dirent.h>
#include <fcntl.h>
#include <filesystem>
#include <memory>
#include <unistd.h>

namespace {

using Task = FileError::Task;

/// Returns an error number, or 0.
int makeFolder(const QString& path) { return ::mkdir(Posix::native(path).constData(), S_IRWXU) == 0 ? 0 : errno; }

void requireFolder(const QString& path) {
    const FileKind kind = Files::kind(path);
    if (kind == FileKind::missing) throw FileError(Task::read, path, FileError::Kind::missing);
    if (kind != FileKind::folder) throw FileError(Task::read, path, FileError::Kind::unsafe);
}

using NamedKind = std::pair<std::string, FileKind>;

std::vector<FolderEntry> sorted(std::vector<NamedKind> found) {
    std::ranges::sort(found);
    std::vector<FolderEntry> entries;
    entries.reserve(found.size());
    for (const auto& [path, kind] : found) entries.push_back({QString::fromStdString(path), kind});
    return entries;
}

/// The folder's list has the answer on most file systems, and spares a look at each file.
FileKind kindOf(DIR* folder, const dirent& entry) {
    switch (entry.d_type) {
        case DT_REG:
            return FileKind::file;
        case DT_DIR:
            return FileKind::folder;
        case DT_LNK:
            return FileKind::link;
        case DT_UNKNOWN:
            break;
        default:
            return FileKind::other;
    }
    struct stat status;
    const bool isThere = ::fstatat(::dirfd(folder), entry.d_name, &status, AT_SYMLINK_NOFOLLOW) == 0;
    return isThere ? Posix::kind(status) : FileKind::missing;
}

/// The same for the standard iterator, if it is asked in this order.
FileKind kindOf(const std::filesystem::directory_entry& entry) {
    if (entry.is_symlink()) return FileKind::link;
    if (entry.is_regular_file()) return FileKind::file;
    return entry.is_directory() ? FileKind::folder : FileKind::other;
}

struct CloseFolder {
    void operator()(DIR* folder) const { ::closedir(folder); }
};

}  // namespace

void Files::createFolder(const QString& path) {
    if (const int code = makeFolder(path)) throw FileError(Task::write, path, code);
}

void Files::ensureFolder(const QString& path) {
    int code = makeFolder(path);
    if (code == ENOENT && Paths::parent(path) != path) {
        ensureFolder(Paths::parent(path));
        code = makeFolder(path);
    }
    if (code == 0 || isFolder(path)) return;
    if (code == EEXIST) throw FileError(Task::write, path, FileError::Kind::unsafe);
    throw FileError(Task::write, path, code);
}

void Files::ensurePrivateFolder(const QString& path) {
    ensureFolder(path);
    const FileDescriptor folder = Posix::openFolder(path, O_NOFOLLOW);
    struct stat status;
    if (::fstat(folder.number(), &status) != 0) throw FileError(Task::read, path, errno);
    if (status.st_uid != ::geteuid()) throw FileError(Task::read, path, EPERM);
    const bool isPrivate = (status.st_mode & (S_IRWXG | S_IRWXO)) == 0;
    if (!isPrivate && ::fchmod(folder.number(), S_IRWXU) != 0) throw FileError(Task::write, path, errno);
}

std::vector<FolderEntry> Files::entries(const QString& folder) {
    requireFolder(folder);
    // Not by the standard iterator, which takes every path apart: a task library has tens of thousands of files.
    const std::unique_ptr<DIR, CloseFolder> stream(::opendir(Posix::native(folder).constData()));
    if (!stream) throw FileError(Task::read, folder, errno);
    std::vector<NamedKind> found;
    errno = 0;
    while (const dirent* const entry = ::readdir(stream.get())) {
        const std::string_view name = entry->d_name;
        if (name != "." && name != "..") found.emplace_back(name, kindOf(stream.get(), *entry));
        errno = 0;
    }
    if (errno != 0) throw FileError(Task::read, folder, errno);
    return sorted(std::move(found));
}

std::vector<FolderEntry> Files::contents(const QString& folder) {
    requireFolder(folder);
    const std::string root = Posix::native(folder).toStdString() + '/';
    std::vector<NamedKind> found;
    try {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(root)) {
            found.emplace_back(entry.path().native().substr(root.size()), kindOf(entry));
        }
    } catch (const std::filesystem::filesystem_error& error) {
        throw FileError(Task::read, folder, error.code().value());
    }
    return sorted(std::move(found));
}

void Files::remove(const QString& path) {
    if (::unlink(Posix::native(path).constData()) != 0 && errno != ENOENT) throw FileError(Task::remove, path, errno);
}

void Files::removeFolder(const QString& path, const QString& root) {
    const bool isOther = exists(path) && !isFolder(path);
    if (isOther || !Paths::isStrictlyInside(path, root)) {
        throw FileError(Task::remove, path, FileError::Kind::unsafe);
    }
    // Works from open folders, so that no link put there meanwhile can lead it elsewhere.
    std::error_code error;
    std::filesystem::remove_all(Posix::native(path).toStdString(), error);
    if (error) throw FileError(Task::remove, path, error.value());
}

void Files::removeUnfinished(const QString& folder) { removeUnfinished(folder, entries(folder)); }

void Files::removeUnfinished(const QString& folder, const std::vector<FolderEntry>& entries) {
    for (const FolderEntry& entry : entries) {
        if (!Paths::isUnfinishedName(entry.path)) continue;
        const QString path = folder + u'/' + entry.path;
        ignoringErrors([&] { entry.kind == FileKind::folder ? removeFolder(path, folder) : remove(path); });
    }
}

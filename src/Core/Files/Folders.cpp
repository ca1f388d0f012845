#include "Core/Files/Folders.h"

#include "Core/Files/FileError.h"
#include "Core/Files/Paths.h"
#include "Core/Files/Posix.h"

#include <algorithm>
#include <fcntl.h>
#include <filesystem>
#include <unistd.h>

namespace {

using Task = FileError::Task;

/// Returns an error number, or 0.
int makeFolder(const QString& path) { return ::mkdir(Posix::native(path).constData(), S_IRWXU) == 0 ? 0 : errno; }

/// Asked in this way, and in this order, the answer needs no look at each file: the folder's list has it.
FileKind kindOf(const std::filesystem::directory_entry& entry) {
    if (entry.is_symlink()) return FileKind::link;
    if (entry.is_regular_file()) return FileKind::file;
    return entry.is_directory() ? FileKind::folder : FileKind::other;
}

/// Lists a folder with one of the two standard iterators.
template <typename Iterator>
std::vector<FolderEntry> list(const QString& folder) {
    const FileKind kind = Files::kind(folder);
    if (kind == FileKind::missing) throw FileError(Task::read, folder, FileError::Kind::missing);
    if (kind != FileKind::folder) throw FileError(Task::read, folder, FileError::Kind::unsafe);
    const std::string root = Posix::native(folder).toStdString() + '/';
    std::vector<std::pair<std::string, FileKind>> found;
    try {
        for (const auto& entry : Iterator(root)) {
            found.emplace_back(entry.path().native().substr(root.size()), kindOf(entry));
        }
    } catch (const std::filesystem::filesystem_error& error) {
        throw FileError(Task::read, folder, error.code().value());
    }
    std::ranges::sort(found);
    std::vector<FolderEntry> entries;
    entries.reserve(found.size());
    for (const auto& [path, kind] : found) entries.push_back({QString::fromStdString(path), kind});
    return entries;
}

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
    return list<std::filesystem::directory_iterator>(folder);
}

std::vector<FolderEntry> Files::contents(const QString& folder) {
    return list<std::filesystem::recursive_directory_iterator>(folder);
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

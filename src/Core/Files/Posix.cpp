#include "Core/Files/Posix.h"

#include "Core/Files/FileError.h"

#include <cstdio>
#include <fcntl.h>
#include <unistd.h>

namespace {

/// For file systems that can't refuse a taken name while they rename.
int renameInTwoSteps(const char* from, const char* to) {
    struct stat status;
    if (::lstat(from, &status) != 0) return errno;
    // Either first step refuses a taken name: a second name for a file, or an empty folder, the only thing whose place
    // another folder can take. Killed in between, a file has both names.
    const bool isFolder = Posix::kind(status) == FileKind::folder;
    if ((isFolder ? ::mkdir(to, S_IRWXU) : ::link(from, to)) == 0) {
        if ((isFolder ? ::rename(from, to) : ::unlink(from)) == 0) return 0;
        const int code = errno;
        isFolder ? ::rmdir(to) : ::unlink(to);
        return code;
    }
    if (isFolder || errno == EEXIST) return errno;
    // On exFAT and in vaults a file has only one name. An empty file that kept the new one free would be left there by
    // a power failure, and refuse the same task for ever; so a look has to do.
    if (::lstat(to, &status) == 0) return EEXIST;
    return ::rename(from, to) == 0 ? 0 : errno;
}

}  // namespace

QByteArray Posix::native(const QString& path) {
    if (path.contains(QChar::Null)) return {};
    QByteArray bytes = path.toUtf8();
    while (bytes.size() > 1 && bytes.endsWith('/')) bytes.chop(1);
    return bytes;
}

FileDescriptor Posix::createFile(const QString& path) {
    return FileDescriptor(uninterrupted([name = native(path)] {
        return ::open(name.constData(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, S_IRUSR | S_IWUSR);
    }));
}

FileDescriptor Posix::openFolder(const QString& path, int flags) {
    FileDescriptor folder(uninterrupted(
        [flags, name = native(path)] { return ::open(name.constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC | flags); }));
    if (!folder.isOpen()) throw FileError(FileError::Task::read, path, errno);
    return folder;
}

void Posix::flushFolder(const QString& path) {
    const FileDescriptor folder = openFolder(path);
    // EINVAL: a file system that keeps its folders in another way.
    if (uninterrupted([&] { return ::fsync(folder.number()); }) != 0 && errno != EINVAL) {
        throw FileError(FileError::Task::write, path, errno);
    }
}

int Posix::renameToFreeName(const QString& from, const QString& to) {
    const QByteArray oldName = native(from);
    const QByteArray newName = native(to);
    if (::renameat2(AT_FDCWD, oldName.constData(), AT_FDCWD, newName.constData(), RENAME_NOREPLACE) == 0) return 0;
    if (errno != EINVAL && errno != ENOSYS) return errno;
    return renameInTwoSteps(oldName.constData(), newName.constData());
}

FileKind Posix::kind(const struct stat& status) {
    switch (status.st_mode & S_IFMT) {
        case S_IFREG:
            return FileKind::file;
        case S_IFDIR:
            return FileKind::folder;
        case S_IFLNK:
            return FileKind::link;
        default:
            return FileKind::other;
    }
}

FileIdentity Posix::identity(const struct stat& status) {
    return {.device = status.st_dev,
            .inode = status.st_ino,
            .byteSize = status.st_size,
            .modificationSeconds = status.st_mtim.tv_sec,
            .modificationNanoseconds = status.st_mtim.tv_nsec,
            .statusChangeSeconds = status.st_ctim.tv_sec,
            .statusChangeNanoseconds = status.st_ctim.tv_nsec};
}

#include "Core/Files/Posix.h"

#include "Core/Files/FileError.h"

#include <fcntl.h>

QByteArray Posix::native(const QString& path) {
    if (path.contains(QChar::Null)) return {};
    QByteArray bytes = path.toUtf8();
    while (bytes.size() > 1 && bytes.endsWith('/')) bytes.chop(1);
    return bytes;
}

FileDescriptor Posix::openFolder(const QString& path, int flags) {
    FileDescriptor folder(uninterrupted(
        [flags, name = native(path)] { return ::open(name.constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC | flags); }));
    if (!folder.isOpen()) throw FileError(FileError::Task::read, path, errno);
    return folder;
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

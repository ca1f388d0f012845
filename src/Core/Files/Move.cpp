#include "Core/Files/Move.h"

#include "Core/Files/FileError.h"
#include "Core/Files/Paths.h"
#include "Core/Files/Posix.h"

#include <cstdio>
#include <fcntl.h>
#include <unistd.h>

namespace {

/// For file systems that can't refuse a taken name while they rename. Returns an error number, or 0.
int moveInTwoSteps(const char* from, const char* to) {
    struct stat status;
    if (::lstat(from, &status) != 0) return errno;
    if (Posix::kind(status) != FileKind::folder) {
        // A second name is refused when it is taken. Killed in between, the file has both.
        return ::link(from, to) == 0 && ::unlink(from) == 0 ? 0 : errno;
    }
    // A folder can take the place of an empty one only: of the one made here.
    if (::mkdir(to, S_IRWXU) != 0) return errno;
    if (::rename(from, to) == 0) return 0;
    const int code = errno;
    ::rmdir(to);
    return code;
}

int moveToFreeName(const char* from, const char* to) {
    if (::renameat2(AT_FDCWD, from, AT_FDCWD, to, RENAME_NOREPLACE) == 0) return 0;
    return errno == EINVAL || errno == ENOSYS ? moveInTwoSteps(from, to) : errno;
}

}  // namespace

void Files::move(const QString& from, const QString& to, Storage storage) {
    if (const int code = moveToFreeName(Posix::native(from).constData(), Posix::native(to).constData())) {
        throw FileError(FileError::Task::move, exists(from) ? to : from, code);
    }
    if (storage == Storage::temporary) return;
    flushFolder(Paths::parent(to));
    if (Paths::parent(from) != Paths::parent(to)) flushFolder(Paths::parent(from));
}

void Files::flushFolder(const QString& path) {
    const FileDescriptor folder = Posix::openFolder(path);
    // EINVAL: a file system that keeps its folders in another way.
    if (Posix::uninterrupted([&] { return ::fsync(folder.number()); }) != 0 && errno != EINVAL) {
        throw FileError(FileError::Task::write, path, errno);
    }
}

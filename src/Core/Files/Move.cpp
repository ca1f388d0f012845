#include "Core/Files/Move.h"

#include "Core/Files/FileError.h"
#include "Core/Files/FileStatus.h"
#include "Core/Files/Paths.h"
#include "Core/Files/Posix.h"

void Files::move(const QString& from, const QString& to, Storage storage) {
    if (const int code = Posix::renameToFreeName(from, to)) {
        throw FileError(FileError::Task::move, exists(from) ? to : from, code);
    }
    if (storage == Storage::temporary) return;
    Posix::flushFolder(Paths::parent(to));
    if (Paths::parent(from) != Paths::parent(to)) Posix::flushFolder(Paths::parent(from));
}

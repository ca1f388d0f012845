#include "Core/Files/ProcessFolder.h"

#include "Core/Error.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Paths.h"
#include "Core/Files/Posix.h"
#include "Core/Uuid.h"

#include <sys/file.h>

ProcessFolder::ProcessFolder(const QString& base) : path_(Paths::clean(base) + u'/' + uuidText(QUuid::createUuid())) {
    ignoringErrors([&] { prepare(base); });
}

void ProcessFolder::prepare(const QString& base) {
    Files::ensurePrivateFolder(base);
    // One process at a time, or one could take the new folder of another, not locked yet, for a leftover.
    const FileDescriptor turn = Posix::openFolder(base);
    Posix::uninterrupted([&] { return ::flock(turn.number(), LOCK_EX); });
    for (const FolderEntry& entry : Files::entries(base)) {
        ignoringErrors([&] {
            const QString leftover = base + u'/' + entry.path;
            const FileDescriptor owner = Posix::openFolder(leftover);
            if (::flock(owner.number(), LOCK_EX | LOCK_NB) == 0) Files::removeFolder(leftover, base);
        });
    }
    Files::createFolder(path_);
    lock_ = Posix::openFolder(path_);
    ::flock(lock_.number(), LOCK_EX | LOCK_NB);
}

ProcessFolder::~ProcessFolder() {
    ignoringErrors([this] { Files::removeFolder(path_, Paths::parent(path_)); });
}

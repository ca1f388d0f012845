#include "Platform/DataFolderLock.h"

#include "Core/Files/FileError.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Posix.h"
#include "Core/Text/AppText.h"

#include <fcntl.h>
#include <sys/file.h>

DataFolderInUseError::DataFolderInUseError()
    : Error(
          AppText::bilingual(u"应用已经在运行，同一时间只能有一个进程使用它的数据。",
                             u"The application is already running. Only one copy of it can use its data at a time.")) {}

DataFolderLock::DataFolderLock(const QString& dataFolder) {
    const QString path = dataFolder + QStringLiteral("/.lock");
    // Not inherited: a helper program that outlives us must not keep the folder.
    file_ = FileDescriptor(Posix::uninterrupted([name = Posix::native(path)] {
        return ::open(name.constData(), O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, S_IRUSR | S_IWUSR);
    }));
    if (!file_.isOpen()) throw FileError(FileError::Task::write, dataFolder, errno);  // whose file nobody knows
    if (::flock(file_.number(), LOCK_EX | LOCK_NB) == 0) {
        ignoringErrors([&] { Files::removeUnfinished(dataFolder); });
        return;
    }
    if (errno == EWOULDBLOCK) throw DataFolderInUseError();
    throw FileError(FileError::Task::write, path, errno);
}

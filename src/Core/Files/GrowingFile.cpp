#include "Core/Files/GrowingFile.h"

#include "Core/Files/FileError.h"
#include "Core/Files/FileStatus.h"
#include "Core/Files/Posix.h"

#include <fcntl.h>
#include <unistd.h>

GrowingFile::GrowingFile(const QString& path) : GrowingFile(path, Posix::createFile(path)) {}

GrowingFile::GrowingFile(QString path, FileDescriptor descriptor)
    : path_(std::move(path)), descriptor_(std::move(descriptor)) {
    if (!descriptor_.isOpen()) throw FileError(FileError::Task::write, path_, errno);
}

GrowingFile GrowingFile::continued(const QString& path) {
    const FileKind kind = Files::kind(path);
    if (kind == FileKind::missing) return GrowingFile(path);
    if (kind != FileKind::file) throw FileError(FileError::Task::write, path, FileError::Kind::unsafe);
    return {path, FileDescriptor(Posix::uninterrupted([name = Posix::native(path)] {
                return ::open(name.constData(), O_WRONLY | O_APPEND | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);
            }))};
}

void GrowingFile::append(QByteArrayView bytes) {
    waiting_.append(bytes);
    while (!waiting_.isEmpty()) {
        const auto count = Posix::uninterrupted([this] {
            return ::write(descriptor_.number(), waiting_.constData(), static_cast<std::size_t>(waiting_.size()));
        });
        if (count < 0) throw FileError(FileError::Task::write, path_, errno);
        waiting_.remove(0, count);
    }
}

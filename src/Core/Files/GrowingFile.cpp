#include "Core/Files/GrowingFile.h"

#include "Core/Files/FileError.h"
#include "Core/Files/Posix.h"

#include <unistd.h>

GrowingFile::GrowingFile(const QString& path) : path_(path), descriptor_(Posix::createFile(path)) {
    if (!descriptor_.isOpen()) throw FileError(FileError::Task::write, path_, errno);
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

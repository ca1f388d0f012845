#include "Core/Files/OutputFile.h"

#include "Core/Files/FileError.h"
#include "Core/Files/FileStatus.h"
#include "Core/Files/Paths.h"
#include "Core/Files/Posix.h"

#include <cstdio>
#include <fcntl.h>
#include <unistd.h>

OutputFile::OutputFile(const QString& path, Existing existing, Storage storage)
    : path_(path), partialPath_(Paths::unfinished(path)), existing_(existing), storage_(storage) {
    checkTarget();
    descriptor_ = Posix::createFile(partialPath_);
    if (!descriptor_.isOpen()) fail();
}

OutputFile::~OutputFile() {
    if (!partialPath_.isEmpty()) ::unlink(Posix::native(partialPath_).constData());
}

void OutputFile::reserve(qint64 byteSize) {
    // Not every file system can. If the disk is full, writing says so.
    if (byteSize > 0) ::fallocate(descriptor(), FALLOC_FL_KEEP_SIZE, ::lseek(descriptor(), 0, SEEK_CUR), byteSize);
}

void OutputFile::write(QByteArrayView bytes) {
    while (!bytes.isEmpty()) {
        const auto count = Posix::uninterrupted(
            [&] { return ::write(descriptor(), bytes.data(), static_cast<std::size_t>(bytes.size())); });
        if (count < 0) fail();
        bytes = bytes.sliced(count);
    }
}

void OutputFile::overwrite(qint64 offset, QByteArrayView bytes) {
    while (!bytes.isEmpty()) {
        const auto count = Posix::uninterrupted(
            [&] { return ::pwrite(descriptor(), bytes.data(), static_cast<std::size_t>(bytes.size()), offset); });
        if (count < 0) fail();
        offset += count;
        bytes = bytes.sliced(count);
    }
}

void OutputFile::finish() {
    if (storage_ == Storage::lasting && Posix::uninterrupted([this] { return ::fsync(descriptor()); }) != 0) fail();
    // Some file systems report a full disk only now.
    if (::close(descriptor_.release()) != 0 && errno != EINTR) fail();

    if (existing_ == Existing::refused) {
        if (const int code = Posix::renameToFreeName(partialPath_, path_)) {
            throw FileError(FileError::Task::write, path_, code);
        }
    } else {
        // Renaming would replace a link, too.
        checkTarget();
        if (::rename(Posix::native(partialPath_).constData(), Posix::native(path_).constData()) != 0) fail();
    }
    partialPath_.clear();
    if (storage_ == Storage::lasting) Posix::flushFolder(Paths::parent(path_));
}

void OutputFile::checkTarget() const {
    const FileKind target = Files::kind(path_);
    if (target == FileKind::missing || (target == FileKind::file && existing_ == Existing::replaced)) return;
    throw FileError(FileError::Task::write, path_,
                    existing_ == Existing::refused ? FileError::Kind::exists : FileError::Kind::unsafe);
}

void OutputFile::fail() const { throw FileError(FileError::Task::write, path_, errno); }

void Files::write(const QString& path, QByteArrayView content, Storage storage) {
    OutputFile file(path, OutputFile::Existing::replaced, storage);
    file.write(content);
    file.finish();
}

void Files::writeNew(const QString& path, QByteArrayView content, Storage storage) {
    OutputFile file(path, OutputFile::Existing::refused, storage);
    file.write(content);
    file.finish();
}

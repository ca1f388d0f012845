#include "Core/Files/Copy.h"

#include "Core/Files/FileError.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Paths.h"
#include "Core/Files/Posix.h"
#include "Core/Files/ScratchFolder.h"
#include "Core/Files/Sha256.h"

#include <fcntl.h>
#include <unistd.h>

namespace {

/// Lets the file system copy as much as it can by itself, and returns how far it came.
qint64 copyInside(const InputFile& source, const OutputFile& target, const StopCheck& check) {
    constexpr std::size_t piece = 64 << 20;
    off_t offset = 0;
    ssize_t count = 0;
    do {
        check();
        count = ::copy_file_range(source.descriptor(), &offset, target.descriptor(), nullptr, piece, 0);
    } while (count > 0);
    return offset;
}

using FileTransfer = void (*)(const InputFile&, const QString&, const StopCheck&, Storage);

void transferFolder(const QString& source, const QString& target, const StopCheck& check, Storage storage,
                    FileTransfer transfer) {
    const auto entries = Files::contents(source);
    ScratchFolder folder(Paths::unfinished(target));
    for (const auto& [path, kind] : entries) {
        const QString from = source + u'/' + path;
        const QString to = folder.path() + u'/' + path;
        if (kind == FileKind::folder) {
            Files::createFolder(to);
        } else {
            transfer(from, to, check, Storage::temporary);
        }
    }
    // One wait for all files costs far less than one for each.
    if (storage == Storage::lasting && ::syncfs(Posix::openFolder(folder.path()).number()) != 0) {
        throw FileError(FileError::Task::write, target, errno);
    }
    folder.keepAs(target);
}

}  // namespace

void Files::copy(const InputFile& source, const QString& target, const StopCheck& check, Storage storage) {
    OutputFile output(target, OutputFile::Existing::refused, storage);
    // What is left, usually nothing, meets the failure again if there was one.
    const qint64 copied = copyInside(source, output, check);
    source.readPieces([&](QByteArrayView piece) { output.write(piece); }, check, copied);
    output.finish();
}

CopiedFile Files::copyAndHash(const InputFile& source, const QString& target, const StopCheck& check, Storage storage) {
    OutputFile output(target, OutputFile::Existing::refused, storage);
    Sha256 hash;
    qint64 byteSize = 0;
    source.readPieces(
        [&](QByteArrayView piece) {
            output.write(piece);
            hash.add(piece);
            byteSize += piece.size();
        },
        check);
    output.finish();
    return {byteSize, hash.hexDigest()};
}

void Files::linkOrCopy(const InputFile& source, const QString& target, const StopCheck& check, Storage storage) {
    // By its descriptor, so that it is the checked file that gets the name.
    const QByteArray opened = "/proc/self/fd/" + QByteArray::number(source.descriptor());
    if (::linkat(AT_FDCWD, opened.constData(), AT_FDCWD, Posix::native(target).constData(), AT_SYMLINK_FOLLOW) != 0) {
        copy(source, target, check, storage);  // where a name is taken, this says so
    } else if (storage == Storage::lasting) {
        Posix::flushFolder(Paths::parent(target));
    }
}

void Files::copyFolder(const QString& source, const QString& target, const StopCheck& check, Storage storage) {
    transferFolder(source, target, check, storage, copy);
}

void Files::linkOrCopyFolder(const QString& source, const QString& target, const StopCheck& check, Storage storage) {
    transferFolder(source, target, check, storage, linkOrCopy);
}

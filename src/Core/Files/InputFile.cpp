#include "Core/Files/InputFile.h"

#include "Core/Files/FileError.h"
#include "Core/Files/PieceAhead.h"
#include "Core/Files/Posix.h"

#include <algorithm>
#include <fcntl.h>
#include <memory>
#include <optional>
#include <unistd.h>

namespace {

constexpr qint64 largestPiece = 1 << 20;
constexpr qint64 worthAThread = 64 << 20;

}  // namespace

InputFile::InputFile(const QString& path)
    : path_(path), descriptor_(Posix::uninterrupted([name = Posix::native(path)] {
          // O_NONBLOCK: opening a pipe that nobody writes to would wait for ever.
          return ::open(name.constData(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);
      })) {
    struct stat status;
    if (!descriptor_.isOpen() || ::fstat(descriptor(), &status) != 0) {
        throw FileError(FileError::Task::read, path, errno);
    }
    if (Posix::kind(status) != FileKind::file) {
        throw FileError(FileError::Task::read, path, FileError::Kind::unsafe);
    }
    identity_ = Posix::identity(status);
}

qint64 InputFile::readAt(qint64 offset, std::span<char> buffer) const {
    std::size_t filled = 0;
    while (filled < buffer.size()) {
        const auto rest = buffer.subspan(filled);
        const auto count = Posix::uninterrupted(
            [&] { return ::pread(descriptor(), rest.data(), rest.size(), offset + static_cast<qint64>(filled)); });
        if (count < 0) throw FileError(FileError::Task::read, path_, errno);
        if (count == 0) break;
        filled += static_cast<std::size_t>(count);
    }
    return static_cast<qint64>(filled);
}

QByteArray InputFile::readAll(qint64 limit) const {
    const auto refuseAbove = [&](qint64 bytes) {
        if (bytes > limit) throw FileError(FileError::Task::read, path_, FileError::Kind::tooLarge);
    };
    refuseAbove(size());
    QByteArray content;
    content.reserve(size());
    readPieces([&](QByteArrayView piece) {
        // The file may have grown since it was opened.
        refuseAbove(content.size() + piece.size());
        content.append(piece);
    });
    return content;
}

void InputFile::readPieces(const std::function<void(QByteArrayView)>& take, const StopCheck& check, qint64 offset,
                           qint64 bytes) const {
    const qint64 expected = std::min(bytes, size() - offset + 1);
    const auto capacity = static_cast<std::size_t>(std::clamp<qint64>(expected, 4096, largestPiece));
    const bool isLarge = expected >= worthAThread;
    const auto storage = std::make_unique_for_overwrite<char[]>(isLarge ? 2 * capacity : capacity);
    std::span<char> piece(storage.get(), capacity);
    std::span<char> next(storage.get() + (isLarge ? capacity : 0), capacity);
    std::optional<PieceAhead> ahead;
    if (isLarge) ahead.emplace(*this);
    const auto wanted = [&] { return next.first(static_cast<std::size_t>(std::min<qint64>(bytes, std::ssize(next)))); };

    if (ahead) ahead->begin(offset, wanted());
    for (bool isLast = false; !isLast;) {
        check();
        const qint64 count = ahead ? ahead->finish() : readAt(offset, wanted());
        isLast = count < std::ssize(wanted()) || count == bytes;
        offset += count;
        bytes -= count;
        std::swap(piece, next);
        if (ahead && !isLast) ahead->begin(offset, wanted());
        if (count > 0) take(QByteArrayView(piece.data(), count));
    }
    check();
}

bool InputFile::isUnchanged() const {
    struct stat status;
    return ::fstat(descriptor(), &status) == 0 && Posix::identity(status) == identity_ &&
           Files::identity(path_) == identity_;
}

bool InputFile::isUnwritten() const {
    struct stat status;
    return ::fstat(descriptor(), &status) == 0 && Posix::identity(status).hasSameContent(identity_);
}

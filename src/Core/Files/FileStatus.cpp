#include "Core/Files/FileStatus.h"

#include "Core/Files/FileError.h"
#include "Core/Files/InputFile.h"
#include "Core/Files/Posix.h"

#include <fcntl.h>
#include <tuple>

namespace {

std::optional<struct stat> status(const QString& path) {
    struct stat found;
    if (::lstat(Posix::native(path).constData(), &found) != 0) return std::nullopt;
    return found;
}

std::optional<Date> dateOf(qint64 seconds, qint64 nanoseconds) {
    const auto wholeSecond = dateFromSecondsSince1970(static_cast<double>(seconds));
    if (!wholeSecond) return std::nullopt;
    return *wholeSecond + std::chrono::nanoseconds(nanoseconds);
}

}  // namespace

bool FileIdentity::hasSameContent(const FileIdentity& other) const {
    const auto content = [](const FileIdentity& file) {
        return std::tuple(file.device, file.inode, file.byteSize, file.modificationSeconds,
                          file.modificationNanoseconds);
    };
    return content(*this) == content(other);
}

FileKind Files::kind(const QString& path) {
    const auto found = status(path);
    return found ? Posix::kind(*found) : FileKind::missing;
}

std::optional<FileIdentity> Files::identity(const QString& path) {
    const auto found = status(path);
    if (!found || Posix::kind(*found) != FileKind::file) return std::nullopt;
    return Posix::identity(*found);
}

bool Files::isSame(const QString& path, const QString& other) {
    const auto first = status(path);
    const auto second = status(other);
    return first && second && first->st_dev == second->st_dev && first->st_ino == second->st_ino;
}

std::optional<Date> Files::modificationDate(const QString& path) {
    const auto found = status(path);
    if (!found) return std::nullopt;
    return dateOf(found->st_mtim.tv_sec, found->st_mtim.tv_nsec);
}

std::optional<Date> Files::statusChangeDate(const QString& path) {
    const auto found = status(path);
    if (!found) return std::nullopt;
    return dateOf(found->st_ctim.tv_sec, found->st_ctim.tv_nsec);
}

std::optional<Date> Files::creationDate(const QString& path) {
    struct statx found;
    const QByteArray name = Posix::native(path);
    if (::statx(AT_FDCWD, name.constData(), AT_SYMLINK_NOFOLLOW, STATX_BTIME, &found) != 0) return std::nullopt;
    if (!(found.stx_mask & STATX_BTIME)) return std::nullopt;
    return dateOf(found.stx_btime.tv_sec, found.stx_btime.tv_nsec);
}

void Files::setModificationDate(const QString& path, Date date) {
    const auto second = std::chrono::floor<std::chrono::seconds>(date);
    const timespec times[] = {{.tv_sec = 0, .tv_nsec = UTIME_OMIT},
                              {.tv_sec = second.time_since_epoch().count(), .tv_nsec = (date - second).count()}};
    if (::utimensat(AT_FDCWD, Posix::native(path).constData(), times, AT_SYMLINK_NOFOLLOW) != 0) {
        throw FileError(FileError::Task::write, path, errno);
    }
}

void Files::makeReadOnly(const QString& path) {
    const InputFile file(path);
    if (::fchmod(file.descriptor(), S_IRUSR) != 0) throw FileError(FileError::Task::write, path, errno);
}

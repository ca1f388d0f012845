#include "Core/Files/FileError.h"

#include "Core/Files/Paths.h"

#include <cerrno>
#include <cstring>

namespace {

using Kind = FileError::Kind;
using Task = FileError::Task;

Kind kindOf(int code) {
    switch (code) {
        case ENOENT:
        case ENOTDIR:
            return Kind::missing;
        case EEXIST:
        case ENOTEMPTY:
            return Kind::exists;
        case ELOOP:
            return Kind::unsafe;
        default:
            return Kind::system;
    }
}

QString reason(Kind kind, int code) {
    switch (kind) {
        case Kind::missing:
            return QStringLiteral("it does not exist.");
        case Kind::exists:
            return QStringLiteral("something with this name is already there.");
        case Kind::unsafe:
            return QStringLiteral("it is a link or a special file.");
        case Kind::tooLarge:
            return QStringLiteral("it is too large.");
        case Kind::system:
            break;
    }
    switch (code) {
        case ENOSPC:
        case EDQUOT:
            return QStringLiteral("the disk is full.");
        case EACCES:
        case EPERM:
            return QStringLiteral("you don't have permission.");
        case EROFS:
            return QStringLiteral("the disk is read-only.");
        case EIO:
            return QStringLiteral("the disk reported an error.");
        default:
            return QString::fromLocal8Bit(std::strerror(code)) + u'.';
    }
}

QString sentence(Task task) {
    switch (task) {
        case Task::read:
            return QStringLiteral("“%1” could not be read: %2");
        case Task::write:
            return QStringLiteral("“%1” could not be saved: %2");
        case Task::move:
            return QStringLiteral("“%1” could not be moved: %2");
        case Task::remove:
            return QStringLiteral("“%1” could not be removed: %2");
    }
    return {};
}

QString describe(Task task, const QString& path, Kind kind, int code) {
    return sentence(task).arg(Paths::fileName(path), reason(kind, code));
}

}  // namespace

FileError::FileError(Task task, const QString& path, Kind kind)
    : Error(describe(task, path, kind, 0)), kind_(kind), code_(0), path_(path) {}

FileError::FileError(Task task, const QString& path, int code)
    : Error(describe(task, path, kindOf(code), code)), kind_(kindOf(code)), code_(code), path_(path) {}

#include "Core/Files/FileError.h"

#include "Core/Files/Paths.h"
#include "Core/Text/AppText.h"
#include "Core/Text/Regex.h"

#include <array>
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
            return AppText::bilingual(u"它不存在。", u"it does not exist.");
        case Kind::exists:
            return AppText::bilingual(u"已有同名的项目。", u"something with this name is already there.");
        case Kind::unsafe:
            return AppText::bilingual(u"它是链接，或者不是所需的类型。", u"it is a link or not of the expected kind.");
        case Kind::tooLarge:
            return AppText::bilingual(u"它太大了。", u"it is too large.");
        case Kind::system:
            break;
    }
    switch (code) {
        case ENOSPC:
        case EDQUOT:
            return AppText::bilingual(u"磁盘已满。", u"the disk is full.");
        case EFBIG:
            return AppText::bilingual(u"磁盘放不下这么大的文件。", u"the disk takes no file of this size.");
        case EACCES:
        case EPERM:
            return AppText::bilingual(u"没有权限。", u"you don't have permission.");
        case EROFS:
            return AppText::bilingual(u"磁盘是只读的。", u"the disk is read-only.");
        case EIO:
            return AppText::bilingual(u"磁盘报告了错误。", u"the disk reported an error.");
        default:
            return QString::fromLocal8Bit(std::strerror(code)) + u'.';
    }
}

/// Hidden names, those of records, and those made of a checksum or an identifier mean nothing to anybody.
bool isForPeople(const QString& name) {
    static const Regex technical(u"^\\.|[0-9A-Fa-f]{8}-[0-9A-Fa-f]{4}-|[0-9a-f]{32}|\\.jsonl?$");
    return !technical.isIn(name);
}

QString quoted(const QString& name) { return u'“' + name + u'”'; }

QString nameOf(const QString& path) {
    const QString name = Paths::fileName(path);
    return isForPeople(name) ? quoted(name) : AppText::bilingual(u"一个文件", u"A file");
}

QString describe(Task task, const QString& thing, Kind kind, int code) {
    const AppText::Values values{thing, reason(kind, code)};
    switch (task) {
        case Task::read:
            return AppText::bilingual(u"无法读取%1：%2", u"%1 could not be read: %2", values);
        case Task::write:
            return AppText::bilingual(u"无法保存%1：%2", u"%1 could not be saved: %2", values);
        case Task::move:
            return AppText::bilingual(u"无法移动%1：%2", u"%1 could not be moved: %2", values);
        case Task::remove:
            return AppText::bilingual(u"无法移除%1：%2", u"%1 could not be removed: %2", values);
    }
    return {};
}

template <typename Function>
QString messageFrom(const std::exception_ptr& error, Function tell) {
    try {
        std::rethrow_exception(error);
    } catch (const FileError& failure) {
        return tell(failure);
    } catch (...) {
        return messageOf(error);
    }
}

}  // namespace

FileError::FileError(Task task, const QString& path, Kind kind)
    : Error(describe(task, nameOf(path), kind, 0)), task_(task), kind_(kind), code_(0), path_(path) {}

FileError::FileError(Task task, const QString& path, int code)
    : Error(describe(task, nameOf(path), kindOf(code), code)),
      task_(task),
      kind_(kindOf(code)),
      code_(code),
      path_(path) {}

QString FileError::logDetail() const {
    constexpr std::array tasks{"read", "write", "move", "remove"};
    constexpr std::array kinds{"missing", "exists", "unsafe", "too large", "system"};
    const char* const answer = code_ == 0 ? nullptr : ::strerrorname_np(code_);
    return QString::asprintf("%s, %s", tasks.at(std::size_t(task_)), answer ? answer : kinds.at(std::size_t(kind_)));
}

QString FileError::messageAbout(const QString& title) const { return describe(task_, quoted(title), kind_, code_); }

QString FileError::messageWith(const QString& thing) const { return describe(task_, thing, kind_, code_); }

bool lacksRoom(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const FileError& failure) {
        return failure.code() == ENOSPC || failure.code() == EDQUOT || failure.code() == EFBIG;
    } catch (...) {
        return false;
    }
}

QString messageAbout(const QString& title, const std::exception_ptr& error) {
    return messageFrom(error, [&](const FileError& failure) { return failure.messageAbout(title); });
}

QString messageAboutRecording(const std::exception_ptr& error) {
    return messageAboutPart(AppText::bilingual(u"这次录制", u"The recording"), error);
}

QString messageAboutPart(const QString& part, const std::exception_ptr& error) {
    return messageFrom(error, [&](const FileError& failure) { return failure.messageWith(part); });
}

#pragma once

#include <QFile>

#include <concepts>
#include <functional>
#include <sys/syscall.h>
#include <unistd.h>

inline std::function<void(const QString&)> noticeFlush;

/// Calls `notice` with the path of each file and folder that `work` lets the disk finish, right before that. What was
/// not flushed may be gone after a power failure, which no test can bring about.
///
/// For one source of a test program, whose own fsync goes before the system's.
template <std::invocable Work>
void watchFlushes(std::function<void(const QString&)> notice, Work work) {
    noticeFlush = std::move(notice);
    work();
    noticeFlush = nullptr;
}

extern "C" int fsync(int file) {
    if (noticeFlush) noticeFlush(QFile::symLinkTarget(QStringLiteral("/proc/self/fd/%1").arg(file)));
    return static_cast<int>(::syscall(SYS_fsync, file));
}

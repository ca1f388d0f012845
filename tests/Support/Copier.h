#pragma once

#include "Platform/Clipboard.h"
#include "Support/EventLoop.h"

#include <QFile>
#include <QProcess>

#include <csignal>

/// Another program that has copied something, given as types and contents in turn. It ends with the object.
///
/// With "--hang" in front it hangs as soon as anybody asks for a content.
class Copier {
  public:
    explicit Copier(const QStringList& content) {
        const Clipboard clipboard;
        process_.setProcessChannelMode(QProcess::ForwardedChannels);
        process_.start(QCoreApplication::applicationDirPath() + QStringLiteral("/Copier"), content);
        waitUntil([&] { return clipboard.changeCount() > 0; });
    }
    ~Copier() {
        process_.kill();
        process_.waitForFinished();
    }

    qint64 pid() const { return process_.processId(); }
    /// From now on it answers nobody.
    void hang() const { kill(static_cast<pid_t>(pid()), SIGSTOP); }
    bool isHanging() const {
        QFile status(QStringLiteral("/proc/%1/stat").arg(pid()));
        return status.open(QIODevice::ReadOnly) && status.readAll().contains(") T ");
    }
    void goOn() const { kill(static_cast<pid_t>(pid()), SIGCONT); }

  private:
    QProcess process_;
};

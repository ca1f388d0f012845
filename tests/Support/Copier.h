#pragma once

#include "Platform/Clipboard.h"
#include "Support/EventLoop.h"

#include <QProcess>

#include <csignal>

/// Another program that has copied something, given as types and contents in turn. It ends with the object.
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

  private:
    QProcess process_;
};

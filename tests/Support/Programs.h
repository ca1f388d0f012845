#pragma once

#include "Platform/RunningApplications.h"
#include "Support/EventLoop.h"

#include <QProcess>

#include <algorithm>
#include <csignal>
#include <gtest/gtest.h>

/// Runs a program to its end.
inline void run(const QString& program, const QStringList& arguments) {
    ASSERT_EQ(QProcess::execute(program, arguments), 0) << program.toStdString();
}

/// A real program with a window that has this title.
class Program {
  public:
    Program(const RunningApplications& applications, const QString& title, const QString& program,
            const QStringList& arguments)
        : applications_(applications), title_(title) {
        process_.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        process_.start(program, arguments);
        waitUntil([this] { return window().isOnScreen; });
    }
    ~Program() {
        process_.kill();
        process_.waitForFinished();
    }

    qint32 pid() const { return static_cast<qint32>(process_.processId()); }
    DesktopWindow window() const {
        const auto windows = applications_.windows();
        const auto found = std::find_if(windows.begin(), windows.end(), [&](auto& one) { return one.title == title_; });
        return found == windows.end() ? DesktopWindow() : *found;
    }
    bool isFrontmost() const {
        const auto front = applications_.frontmost();
        return front && front->processIdentifier == pid();
    }
    void bringToFront(std::source_location caller = std::source_location::current()) const {
        run(QStringLiteral("xdotool"), {QStringLiteral("windowactivate"), QString::number(window().id)});
        waitUntil([this] { return isFrontmost(); }, caller);
    }

    /// From now on it does not answer anybody, until it resumes.
    void hang() const { kill(pid(), SIGSTOP); }
    void resume() const { kill(pid(), SIGCONT); }

  private:
    const RunningApplications& applications_;
    QString title_;
    QProcess process_;
};

/// A program whose window says what the test wants.
class Terminal : public Program {
  public:
    Terminal(const RunningApplications& applications, const QString& title, const QStringList& options = {},
             const QString& program = QStringLiteral("xterm"))
        : Program(applications, title, program,
                  options + QStringList{QStringLiteral("-title"), title, QStringLiteral("-e"), QStringLiteral("cat")}) {
    }
};

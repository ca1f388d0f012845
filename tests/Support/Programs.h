#pragma once

#include "Platform/RunningApplications.h"
#include "Support/EventLoop.h"

#include <QProcess>

#include <algorithm>
#include <gtest/gtest.h>

/// Runs a program to its end.
inline void run(const QString& program, const QStringList& arguments) {
    ASSERT_EQ(QProcess::execute(program, arguments), 0) << program.toStdString();
}

/// A real program with a window that says what the test wants.
class Terminal {
  public:
    Terminal(const RunningApplications& applications, const QString& title, const QStringList& options = {},
             const QString& program = QStringLiteral("xterm"))
        : applications_(applications), title_(title) {
        process_.start(program, options + QStringList{QStringLiteral("-title"), title, QStringLiteral("-e"),
                                                      QStringLiteral("cat")});
        waitUntil([this] { return window().isVisible; });
    }
    ~Terminal() {
        process_.kill();
        process_.waitForFinished();
    }

    qint32 pid() const { return static_cast<qint32>(process_.processId()); }
    DesktopWindow window() const {
        const auto windows = applications_.windows();
        const auto found = std::find_if(windows.begin(), windows.end(), [&](auto& one) { return one.title == title_; });
        return found == windows.end() ? DesktopWindow() : *found;
    }

  private:
    const RunningApplications& applications_;
    QString title_;
    QProcess process_;
};

#pragma once

#include "Platform/InstalledApplications.h"
#include "Platform/RunningApplications.h"
#include "Support/EventLoop.h"
#include "Support/Programs.h"
#include "Support/TemporaryFolder.h"

#include <QFile>

/// Real programs that stand for agents, installed for the user of the test's desktop. To be made first: the system
/// looks only once where programs lie.
class AgentPrograms {
  public:
    AgentPrograms() {
        install("chatgpt", "ChatGPT",
                "/usr/lib/qt6/bin/qml \"" +
                    folder_
                        .write("chat.qml", R"(
import QtQuick
import QtQuick.Controls

ApplicationWindow {
    visible: true
    width: 600
    height: 300
    title: "Chat " + input.text
    TextArea { id: input; anchors.fill: parent; focus: true }
}
)")
                        .toUtf8() +
                    '"');
        install("claude-desktop", "Claude", "sleep 100");
        // Copies something while it starts
        QFile::copy(QStringLiteral("/usr/bin/xterm"), folder_.path("window"));
        install("cursor", "Cursor",
                "\"" +
                    folder_
                        .write("cursor", R"(#!/bin/sh
printf mine | xclip -selection clipboard
exec "$(dirname "$0")/window" -class cursor -e cat
)")
                        .toUtf8() +
                    '"');
        QFile::setPermissions(folder_.path("cursor"), QFile::ReadOwner | QFile::ExeOwner);
        InstalledApplications::all();
    }

    static std::optional<DesktopWindow> windowOf(const RunningApplications& applications, const QString& id) {
        return applications.windowOf(InstalledApplications::find(id).value());
    }
    /// What the user has pasted into the chat.
    static QString pasted(const RunningApplications& applications) {
        return windowOf(applications, QStringLiteral("chatgpt")).value_or(DesktopWindow()).title.asWritten().mid(5);
    }
    void uninstall(const QString& id) const { QFile::remove(entryOf(id)); }

  private:
    QString entryOf(const QString& id) const { return dataHome_ + QStringLiteral("/applications/%1.desktop").arg(id); }
    void install(const char* id, const QByteArray& name, const QByteArray& command) const {
        const QString path = entryOf(QString::fromUtf8(id));
        QDir().mkpath(QFileInfo(path).path());
        QFile file(path);
        if (!file.open(QIODevice::WriteOnly)) throw std::runtime_error("No entry for a program could be made.");
        file.write("[Desktop Entry]\nType=Application\nName=" + name + "\nExec=" + command + "\n");
    }

    const QString dataHome_ = qEnvironmentVariable("XDG_DATA_HOME");
    const TemporaryFolder folder_;
};

#pragma once

#include "Support/Printing.h"

#include <QDir>
#include <QDirIterator>
#include <QTemporaryDir>

#include <map>
#include <stdexcept>

/// A real folder for one test, removed with everything in it. Its name holds a blank and Chinese characters, as the
/// folders of real users do.
///
/// Names are given from the folder on: folder.write("Captures/a.json", "{}").
class TemporaryFolder {
  public:
    TemporaryFolder() {
        if (!folder_.isValid()) throw std::runtime_error(folder_.errorString().toStdString());
    }

    QString path() const { return folder_.path(); }
    QString path(QAnyStringView name) const { return folder_.filePath(name.toString()); }

    /// Each of the three makes the folders above the new thing and returns its path.
    QString write(QAnyStringView name, const QByteArray& content = {}) const {
        QFile file(prepared(name));
        if (!file.open(QIODevice::WriteOnly) || file.write(content) != content.size() || !file.flush()) {
            throw std::runtime_error(file.errorString().toStdString());
        }
        return file.fileName();
    }
    QString makeFolder(QAnyStringView name) const {
        QDir().mkpath(path(name));
        return path(name);
    }
    /// The target may be missing, and stands in the link as it is given.
    QString makeLink(QAnyStringView name, const QString& target) const {
        const QString link = prepared(name);
        if (!QFile::link(target, link)) throw std::runtime_error("can't make the link " + link.toStdString());
        return link;
    }

    QByteArray read(QAnyStringView name) const {
        QFile file(path(name));
        if (!file.open(QIODevice::ReadOnly)) throw std::runtime_error(file.errorString().toStdString());
        return file.readAll();
    }

    /// Everything in the folder: a file by its content, a link as "-> target", a folder as "/". Comparing two of
    /// them shows that an operation left everything as it was, hidden leftovers included.
    std::map<QString, QByteArray> snapshot() const {
        std::map<QString, QByteArray> found;
        QDirIterator entries(path(), QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot,
                             QDirIterator::Subdirectories);
        while (entries.hasNext()) {
            const QFileInfo entry(entries.next());
            const QString name = QDir(path()).relativeFilePath(entry.filePath());
            if (entry.isSymLink()) {
                found[name] = "-> " + entry.symLinkTarget().toUtf8();
            } else {
                found[name] = entry.isFile() ? read(name) : QByteArray("/");
            }
        }
        return found;
    }

  private:
    QString prepared(QAnyStringView name) const {
        QDir().mkpath(QFileInfo(path(name)).path());
        return path(name);
    }

    QTemporaryDir folder_{QDir::tempPath() + QStringLiteral("/测试 folder-XXXXXX")};
};

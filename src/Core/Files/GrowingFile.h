#pragma once

#include "Core/Files/FileDescriptor.h"

#include <QByteArray>
#include <QString>

/// A file that has its name while it is still being written, for a recording or a download that must outlive its
/// program. Its owner alone may read it.
///
/// The file never has a hole: what could not be written is kept and goes first the next time.
class GrowingFile {
  public:
    /// A new file. Throws FileError, `exists` when the name is taken.
    explicit GrowingFile(const QString& path);
    /// A new file, or the end of one that is there already. Throws FileError, `unsafe` for what is no regular file.
    static GrowingFile continued(const QString& path);

    /// Throws FileError when some of the bytes have to wait.
    void append(QByteArrayView bytes);

  private:
    GrowingFile(QString path, FileDescriptor descriptor);

    QString path_;
    FileDescriptor descriptor_;
    QByteArray waiting_;
};

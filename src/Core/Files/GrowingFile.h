#pragma once

#include "Core/Files/FileDescriptor.h"

#include <QByteArray>
#include <QString>

/// A new file that has its name while it is still being written, for a recording that must outlive its program. Its
/// owner alone may read it.
///
/// The file never has a hole: what could not be written is kept and goes first the next time.
class GrowingFile {
  public:
    /// Throws FileError, `exists` when the name is taken.
    explicit GrowingFile(const QString& path);

    /// Throws FileError when some of the bytes have to wait.
    void append(QByteArrayView bytes);

  private:
    QString path_;
    FileDescriptor descriptor_;
    QByteArray waiting_;
};

#pragma once

#include "Core/Files/FileDescriptor.h"
#include "Core/Files/FileStatus.h"
#include "Core/StopCheck.h"

#include <QByteArray>

#include <functional>
#include <limits>
#include <span>

/// A regular file open for reading, checked after it was opened.
///
/// What was checked is what is read, hashed and copied, even if a link or another file takes its name meanwhile.
/// Links, folders, devices and pipes are refused, and none of them can block the caller. There is no reading
/// position, so threads may share one InputFile. Every failure is a FileError; none looks like the end of the file.
class InputFile {
  public:
    /// A path may stand wherever a function takes an InputFile.
    InputFile(const QString& path);

    const QString& path() const { return path_; }
    /// As it was when the file was opened.
    const FileIdentity& identity() const { return identity_; }
    qint64 size() const { return identity_.byteSize; }
    /// For libraries that read by themselves.
    int descriptor() const { return descriptor_.number(); }

    /// Fills the buffer, or less of it only at the end of the file; returns the number of bytes.
    qint64 readAt(qint64 offset, std::span<char> buffer) const;
    /// The whole content, refused as `tooLarge` when it has more bytes than `limit`.
    QByteArray readAll(qint64 limit) const;
    /// Hands over the content from `offset` to the end, or so many bytes of it, in pieces of at most 1 MiB.
    void readPieces(const std::function<void(QByteArrayView)>& take, const StopCheck& check = {}, qint64 offset = 0,
                    qint64 bytes = std::numeric_limits<qint64>::max()) const;

    /// True while the file is the version that was opened and still has its name.
    bool isUnchanged() const;
    /// True while nobody has written to it, whatever has happened to its name.
    bool isUnwritten() const;

  private:
    QString path_;
    FileDescriptor descriptor_;
    FileIdentity identity_;
};

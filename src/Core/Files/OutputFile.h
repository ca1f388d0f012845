#pragma once

#include "Core/Files/FileDescriptor.h"

#include <QByteArrayView>
#include <QString>

/// What a file has to outlive.
enum class Storage {
    lasting,    ///< a power failure: finishing waits for the disk
    temporary,  ///< only this process
};

/// A file being written. It gets its name when it is finished, with its whole content; until then it is a hidden
/// file in the same folder, which goes away with this object.
///
/// Its owner alone may read it. Every failure is a FileError.
class OutputFile {
  public:
    enum class Existing {
        refused,   ///< fails with `exists`, also when the name is taken while the file is being written
        replaced,  ///< a regular file gives way; links, folders and all else are refused as `unsafe`
    };

    explicit OutputFile(const QString& path, Existing existing = Existing::refused, Storage storage = Storage::lasting);
    OutputFile(const OutputFile&) = delete;
    OutputFile& operator=(const OutputFile&) = delete;
    ~OutputFile();

    const QString& path() const { return path_; }
    /// For libraries that write by themselves.
    int descriptor() const { return descriptor_.number(); }

    /// Takes the room on the disk for so many bytes that will follow, which is faster than piece by piece.
    void reserve(qint64 byteSize);
    void write(QByteArrayView bytes);
    /// Replaces bytes that were written before.
    void overwrite(qint64 offset, QByteArrayView bytes);
    /// Call it once, after the last byte.
    void finish();

  private:
    void checkTarget() const;
    [[noreturn]] void fail() const;

    QString path_;
    QString partialPath_;
    Existing existing_;
    Storage storage_;
    FileDescriptor descriptor_;
};

namespace Files {

/// Writes a whole file, in place of one that may be there: at any moment either the old or the new content is.
void write(const QString& path, QByteArrayView content, Storage storage = Storage::lasting);
/// The same for a file that must not exist yet.
void writeNew(const QString& path, QByteArrayView content, Storage storage = Storage::lasting);

}  // namespace Files

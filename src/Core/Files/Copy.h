#pragma once

#include "Core/Files/InputFile.h"
#include "Core/Files/OutputFile.h"

struct CopiedFile {
    qint64 byteSize = 0;
    QString sha256;
};

namespace Files {

/// Copies a file to a name that nothing has yet. The copy is there whole or not at all; its owner alone may read
/// it, whatever the permissions of the source. `check` may end the work between two pieces.
/// Where the file system can, the two files share their bytes on the disk.
void copy(const InputFile& source, const QString& target, const StopCheck& check = {},
          Storage storage = Storage::lasting);
/// The same, and tells what was copied, hashed while it passed by.
CopiedFile copyAndHash(const InputFile& source, const QString& target, const StopCheck& check = {},
                       Storage storage = Storage::lasting);

/// Gives a file a second name that nothing has yet, which needs no room; a copy where the file system can't. For files
/// that are only ever replaced, never rewritten: both names show the same bytes.
void linkOrCopy(const InputFile& source, const QString& target, const StopCheck& check = {},
                Storage storage = Storage::lasting);

/// Copies a folder with everything in it to a name that nothing has yet. A link, pipe or device inside is refused
/// as `unsafe`. After a failure nothing is left of the copy.
void copyFolder(const QString& source, const QString& target, const StopCheck& check = {},
                Storage storage = Storage::lasting);
/// The same with linkOrCopy for each file.
void linkOrCopyFolder(const QString& source, const QString& target, const StopCheck& check = {},
                      Storage storage = Storage::lasting);

}  // namespace Files

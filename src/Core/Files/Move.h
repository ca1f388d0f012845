#pragma once

#include "Core/Files/OutputFile.h"

namespace Files {

/// Gives a file or folder another name in the same file system, in one step, and never replaces anything: FileError
/// with `exists` when the name is taken, an empty folder or a broken link included.
void move(const QString& from, const QString& to, Storage storage = Storage::lasting);

}  // namespace Files

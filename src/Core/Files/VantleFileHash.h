#pragma once

#include "Core/Files/InputFile.h"

/// SHA-256 as 64 lower-case hexadecimal digits, the form in which every document of the system stores it.
namespace VantleFileHash {

/// Of a file's content; a path will do. Throws FileError and what `check` throws.
QString hexDigest(const InputFile& file, const StopCheck& check = {});
QString hexDigest(QByteArrayView bytes);

}  // namespace VantleFileHash

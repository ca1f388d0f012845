#pragma once

#include "Core/Files/InputFile.h"

#include <chrono>
#include <optional>

/// How long the sound in a file lasts; nothing when the file does not tell. The file may come from anywhere.
///
/// Throws AudioFileError when there is no sound in it that could be played.
std::optional<std::chrono::microseconds> audioDuration(const QString& path);
/// The same for a sound file that is a part of another file, such as an archive.
std::optional<std::chrono::microseconds> audioDuration(const InputFile& file, qint64 offset, qint64 byteSize);

#pragma once

#include "Core/StopCheck.h"

#include <QString>

/// Makes an ordinary file of one that an AudioFileWriter has left, whether it was finished or its program was killed.
/// The sound stays as it is, and the old file until the new one is complete. An ordinary file is left alone.
///
/// Throws FileError, AudioFileError when there is no sound in it, and what `check` throws.
void sealAudioFile(const QString& path, const StopCheck& check = {});
/// The same, but returns false when the disk doesn't allow it now, such as a full one. The file can then be played, and
/// sealed another time.
bool sealAudioFileIfPossible(const QString& path, const StopCheck& check = {});

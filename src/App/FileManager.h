#pragma once

#include "App/Notices.h"

/// Has the file manager show things. Where there is none, the user reads where they lie, and can copy that. For the
/// interface thread.
namespace FileManager {

/// Selects a file in its folder.
void reveal(const QString& path, Notices& notices);
void openFolder(const QString& path, Notices& notices);

}  // namespace FileManager

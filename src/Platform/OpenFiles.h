#pragma once

#include "Core/Time/Date.h"

#include <QString>

#include <vector>

/// The files that a program has open now, each once; none when it belongs to another user or hides them.
std::vector<QString> openFilesOf(qint32 process);

/// The files of which programs have told the desktop that they were opened in the last weeks. Some may be gone.
std::vector<QString> recentFiles();

/// When a program last told the desktop that this file was opened, or saved.
std::optional<Date> lastOpeningOf(const QString& file);

#pragma once

#include <QtGlobal>

/// Remembers what was found out about running programs. For any thread.
namespace KnownPrograms {

void noteOfficeUnderKde(qint32 process);

}  // namespace KnownPrograms

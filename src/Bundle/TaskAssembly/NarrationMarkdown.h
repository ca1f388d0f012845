#pragma once

#include "Bundle/TaskAssembly/TaskTexts.h"
#include "Core/Models/Bundle/BundleTaskDocument.h"

/// The section of TASK.md with what the user said and pointed at, word for word, and with what an agent has to know
/// about it. What may have come from the loudspeakers has a section of its own behind it. Once the user has written the
/// task, no word that may be misheard contradicts it.
QString narrationMarkdown(const BundleTaskDocument& task, bool userWroteText, const TaskTexts& texts);

/// Whether that section tells of this unknown.
bool isAboutNarration(const BundleTaskDocument::KnownUnknown& unknown);

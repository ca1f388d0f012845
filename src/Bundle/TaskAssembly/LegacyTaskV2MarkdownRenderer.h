#pragma once

#include "Core/Models/Bundle/BundleTaskDocument.h"

/// Knows how TASK.md read under BundleTaskLegacyRequestV2Contract. A stored TASK.md may be written anew only when it
/// holds nothing but generated text; otherwise something of the user's would be lost.
namespace LegacyTaskV2MarkdownRenderer {

/// TASK.md as that generation last wrote it.
QString taskMarkdown(const BundleTaskDocument& task);

/// True when the text is what that generation wrote for the document, in any of its three wordings.
bool matchesGeneratedTask(const QString& taskMarkdown, const BundleTaskDocument& task);

}  // namespace LegacyTaskV2MarkdownRenderer

#pragma once

#include "Core/Models/Bundle/BundleTaskDocument.h"
#include "Core/Models/Bundle/VantleBundleBuildRequest.h"

/// The pictures of how each window looked when the user left it: only they show what was typed or read there since its
/// last click.
namespace LastLooks {

/// Gives them to the steps, whatever made the user leave the window. Where nothing else was done there is no step, so
/// they belong to the one before.
void add(std::vector<BundleTaskDocument::WorkflowStep>& steps, const std::vector<SessionEvent>& events);

/// Has the steps name those that show an opened document, or a text into which something was pasted, as long as the
/// window still showed the same document then. Where a document was worked on meanwhile, its first look comes before:
/// the last one, as of a cropped photo, shows the result and not what was opened.
void name(std::vector<BundleTaskDocument::WorkflowStep>& steps, const VantleBundleBuildRequest& recording,
          const std::vector<BundleSemanticAction>& actions);

}  // namespace LastLooks

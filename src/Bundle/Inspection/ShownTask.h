#pragma once

#include "Bundle/Inspection/VantleBundleInspection.h"

/// The page shows a task from task.json and the transcript, and agents obey TASK.md. In a work bundle from somebody
/// else the two may differ.
namespace ShownTask {

/// Whether TASK.md says in the name of the user, and of the language model that organised the task, what the page
/// shows of them, and nothing else. The texts are found by the marks that our writers put around them and compared as
/// people read them, so that documents of other versions pass.
///
/// What stands in the document in nobody's name is not compared: each version words it anew.
bool isToldToAgents(const VantleBundleInspection& bundle);

}  // namespace ShownTask

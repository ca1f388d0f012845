#pragma once

#include "Bundle/Inspection/VantleBundleInspection.h"

/// The page shows a task from task.json and the transcript, and agents obey TASK.md. In a work bundle from somebody
/// else the two may differ.
namespace ShownTask {

/// Whether TASK.md says in the name of the user, and of the language model that organised the task, what the page
/// shows of them, and nothing else. Each line below their headings must be one that our writers make of the bundle, or
/// that earlier versions made; elsewhere nobody may be quoted. Texts are compared as people read them.
///
/// This finds words that were put into the user's mouth, not every trick. What stands in nobody's name is not compared,
/// since each version words it anew: the terms, what is unknown, START_HERE.md and the recorded steps. Instructions can
/// hide there, so whoever hands over a bundle has to trust those who made it.
bool isToldToAgents(const VantleBundleInspection& bundle);

}  // namespace ShownTask

#pragma once

#include "Core/Models/Bundle/BundleTaskDocument.h"

/// Who works briskly for half an hour does hundreds of things, and goes back and forth between windows, mostly to do
/// the same to other things.
namespace LongWork {

/// Whether nobody would read all of it.
bool isLong(const std::vector<BundleTaskDocument::WorkflowStep>& steps);

/// Where in a step the work begins anew, as with the next row of a table.
std::vector<std::size_t> rounds(const std::vector<StepAction>& done);

/// Tells many steps in fewer, longer ones, of which each may cover several windows. What was done before to other
/// things is told by the number of that step, and by their names. Nothing is left out.
std::vector<BundleTaskDocument::WorkflowStep> shortened(std::vector<BundleTaskDocument::WorkflowStep> steps);

}  // namespace LongWork

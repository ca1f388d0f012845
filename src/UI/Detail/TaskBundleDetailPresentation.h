#pragma once

#include "Bundle/Inspection/VantleBundleInspection.h"

/// The texts of a work bundle's page: what is in the bundle, as a person reads it, and what is wrong with it.
namespace TaskBundleDetailPresentation {

/// What the user edits as the task. Empty when the recording has not been organised yet, and for the rules that a
/// bundle tells machines: neither is a task.
QString initialTaskInstruction(const VantleBundleInspection& bundle);
/// The steps in the same way.
QString initialWorkflow(const VantleBundleInspection& bundle);
/// Whether a text is the machines' part of TASK.md.
bool isInternalTaskProtocol(const QString& text);

/// All that was said in the recording, each stretch a paragraph.
QString originalNarration(const VantleBundleInspection& bundle);
/// Whether much of it may be misheard, since there was no better speech engine, and the user has not written yet what
/// was meant.
bool mayBeMisheard(const VantleBundleInspection& bundle);
/// Why no language model can organise the recording: nobody knows what was said. Empty when one can.
QString missingWords(const VantleBundleInspection& bundle);
/// The steps that the recording shows: a line for where each was done, and one below it for each thing done there.
QString observedActions(const BundleTaskDocument& task);

/// Why the bundle of a task can be looked at but not changed; empty when it can be changed.
QString readOnlyReason(const VantleBundleInspection& bundle, const QUuid& taskID);
QString userFacingReadError(const std::exception_ptr& error, const QString& title);
QString userFacingEditError(const std::exception_ptr& error);
QString userFacingSaveError(const std::exception_ptr& error, const QString& title);
/// Whether a save has failed because the work bundle's file is no longer the one that was read.
bool isAboutChangedFile(const std::exception_ptr& error);
QString taskInstructionIsEmpty();
QString workflowIsEmpty();

}  // namespace TaskBundleDetailPresentation

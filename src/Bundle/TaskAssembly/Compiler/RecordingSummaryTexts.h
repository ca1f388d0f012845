#pragma once

#include "Bundle/TaskAssembly/Compiler/RecordingSummary.h"

/// The texts of a task that a language model has organised: what its page and TASK.md show.
namespace RecordingSummaryTexts {

/// Labels stand before its lists, in the language of the interface.
QString taskInstruction(const RecordingSummary& summary);
/// Whether a stored text is that one, in either language or with the labels that it had before.
bool isTaskInstruction(const QString& text, const RecordingSummary& summary);

QString workflow(const RecordingSummary& summary);

}  // namespace RecordingSummaryTexts

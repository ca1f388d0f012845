#pragma once

#include "Core/Models/Bundle/BundleTaskDocument.h"
#include "Core/Models/Semantic/SemanticTaskOutcome.h"
#include "Core/Models/Semantic/SemanticTaskPrompt.h"

/// From a task document to a request to a language model, and from the model's answer to a checked draft of the task.
///
/// There are two roads, told apart by the schema of the input. New drafts are made on the second one, by
/// RecordingTaskOrganizer; the first one serves the drafts in older bundles. All are pure functions, for any thread.
namespace SemanticTaskCompiler {

/// The input of the first road. RecordingTaskOrganizer::makeInput makes that of the second. Throws InputError.
Input makeInput(const BundleTaskDocument& task);

/// All that a language model gets to know of a task passes here and is sent without what Secrets finds in it. Throws
/// InputError for an input that must not be sent.
PromptPayload makePromptPayload(const Input& input);

/// Judges an answer to that input, which may be anything. Drafts that were accepted before are judged the same way, in
/// their stored form.
Outcome compile(const QByteArray& responseData, const Input& input);

/// An answer, and a draft as it is stored, may have this many bytes.
inline constexpr qsizetype maximumResponseBytes = 524'288;

}  // namespace SemanticTaskCompiler

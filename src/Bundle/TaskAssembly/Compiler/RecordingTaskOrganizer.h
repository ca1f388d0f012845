#pragma once

#include "Core/Error.h"
#include "Core/Models/Bundle/BundleTaskDocument.h"
#include "Core/Models/Semantic/SemanticTaskOutcome.h"
#include "Core/Models/Semantic/SemanticTaskPrompt.h"

#include <QJsonObject>

/// Has a language model organise one whole recording into a task: all of it or none, nothing is left out in silence.
///
/// The model writes texts and names the evidence for each. What governs how the task is carried out comes from the
/// recording, never from the model. Pure functions, for any thread.
namespace RecordingTaskOrganizer {

/// Why a recording can't be organised; its materials are as they were.
class Failure final : public Error {
  public:
    enum class Kind { missingNarration, notTranscribed, onlyLoudspeakers, inputTooLarge };

    explicit Failure(Kind kind);

    Kind kind() const { return kind_; }
    /// Nobody knows what the user has said, and another attempt doesn't change that.
    bool lacksWords() const { return kind_ != Kind::inputTooLarge; }

  private:
    Kind kind_;
};

/// Why nobody knows what the user has said, without which no model can organise a recording. Nothing when it is known.
std::optional<Failure> missingWords(const BundleTaskDocument& task);

/// The kind of evidence that tells what is wrong with the narration as a whole. Nothing can cite it.
inline constexpr QLatin1StringView narrationProblem("narration-problem");

/// The kind of evidence that holds what the user has said about the task after the recording.
inline constexpr QLatin1StringView addedNote("recording-added-note");

/// What is said in the sound files that the user has added to the task, where it is certainly the user's.
std::vector<SemanticTaskCompiler::Input::Evidence> addedNotes(const BundleTaskDocument& task);

/// All that was said, done and seen. Throws Failure, and SemanticTaskCompiler::InputError for a document that is not
/// fit for it.
SemanticTaskCompiler::Input makeInput(const BundleTaskDocument& task);

/// What the model is asked. It knows the evidence by the short names that modelEvidence gives.
SemanticTaskCompiler::PromptPayload prompt(const SemanticTaskCompiler::Input& input);

/// The part of the evidence that the model sees, as "E1", "E2" and so on.
std::vector<SemanticTaskCompiler::Input::Evidence> modelEvidence(const SemanticTaskCompiler::Input& input);

/// Judges the model's answer, or a draft that was accepted before, in its stored form. Rejects with one issue.
SemanticTaskCompiler::Outcome compile(const QByteArray& responseData, const SemanticTaskCompiler::Input& input);

/// Whether a draft that was accepted before says what it says today. The labels in its text are in the language that
/// the interface had then, or in their old form.
bool saysTheSame(const SemanticTaskCompiler::Compilation& stored, const SemanticTaskCompiler::Compilation& accepted);

/// The one way in which evidence is written as JSON.
QString jsonText(const QJsonObject& members);

}  // namespace RecordingTaskOrganizer

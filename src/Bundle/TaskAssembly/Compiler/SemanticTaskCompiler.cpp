#include "Bundle/TaskAssembly/Compiler/SemanticTaskCompiler.h"

#include "Bundle/TaskAssembly/Compiler/FirstSchema/CandidateEnvelope.h"
#include "Bundle/TaskAssembly/Compiler/FirstSchema/CandidateTexts.h"
#include "Bundle/TaskAssembly/Compiler/FirstSchema/CandidateValidation.h"
#include "Bundle/TaskAssembly/Compiler/FirstSchema/SemanticPrompt.h"
#include "Bundle/TaskAssembly/Compiler/FirstSchema/StrictShape.h"
#include "Bundle/TaskAssembly/Compiler/RecordingTaskOrganizer.h"
#include "Core/Json/JsonRecord.h"

using namespace Qt::StringLiterals;

namespace SemanticTaskCompiler {
namespace {

using Code = Issue::Code;

bool isRecordingInput(const Input& input) { return input.schemaVersion == inputSchemaV2; }

Outcome rejected(Code code, const QString& path, const QString& detail) {
    return std::vector{Issue{code, path, detail}};
}

/// An answer of the first schema, as the model or a work bundle holds it.
Outcome compileCandidate(const QByteArray& responseData, const Input& input) {
    QJsonValue answer;
    try {
        answer = parseJson(responseData);
    } catch (const JsonError& error) {
        return rejected(Code::invalidJSON, u"$"_s, u"Response is not one strict JSON value: "_s + error.message());
    }
    try {
        validateStrictShape(JSONValue::fromQJson(answer));
    } catch (const StrictShapeError& error) {
        return rejected(Code::unexpectedJSONShape, error.path, error.detail);
    }
    Candidate candidate;
    try {
        candidate = fromJson<Candidate>(answer);
    } catch (const JsonError& error) {
        return rejected(Code::invalidJSON, u"$"_s,
                        u"JSON does not decode as a semantic task candidate: "_s + error.message());
    }
    candidate = normalizeCandidateEnvelope(std::move(candidate), input);
    const Issues issues = validate(candidate, input);
    if (!issues.empty()) return issues;
    const QString taskInstruction = renderTaskInstruction(candidate);
    const QString workflow = renderWorkflow(candidate);
    return Compilation{std::move(candidate), taskInstruction, workflow};
}

}  // namespace

PromptPayload makePromptPayload(const Input& input) {
    validateInput(input);
    return isRecordingInput(input) ? RecordingTaskOrganizer::prompt(input) : candidatePrompt(input);
}

Outcome compile(const QByteArray& responseData, const Input& input) {
    if (!isRecordingInput(input) && responseData.size() > maximumResponseBytes) {
        return rejected(Code::responseTooLarge, u"$"_s,
                        u"Model response exceeded %1 bytes."_s.arg(maximumResponseBytes));
    }
    try {
        validateInput(input);
    } catch (const InputError& error) {
        return rejected(Code::valueOutOfBounds, u"$input"_s,
                        isRecordingInput(input) ? u"Invalid recording input."_s : error.message());
    }
    return isRecordingInput(input) ? RecordingTaskOrganizer::compile(responseData, input)
                                   : compileCandidate(responseData, input);
}

}  // namespace SemanticTaskCompiler

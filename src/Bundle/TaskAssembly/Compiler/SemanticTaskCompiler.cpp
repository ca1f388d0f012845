#include "Bundle/TaskAssembly/Compiler/SemanticTaskCompiler.h"

#include "Bundle/TaskAssembly/Compiler/FirstSchema/CandidateEnvelope.h"
#include "Bundle/TaskAssembly/Compiler/FirstSchema/CandidateTexts.h"
#include "Bundle/TaskAssembly/Compiler/FirstSchema/CandidateValidation.h"
#include "Bundle/TaskAssembly/Compiler/FirstSchema/SemanticPrompt.h"
#include "Bundle/TaskAssembly/Compiler/FirstSchema/StrictShape.h"
#include "Bundle/TaskAssembly/Compiler/RecordingTaskOrganizer.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Text/Secrets.h"
#include "Core/Text/VisibleText.h"

#include <QJsonDocument>

using namespace Qt::StringLiterals;

namespace SemanticTaskCompiler {
namespace {

using Code = Issue::Code;

bool isRecordingInput(const Input& input) { return input.schemaVersion == inputSchemaV2; }

Outcome rejected(Code code, const QString& path, const QString& detail) {
    return std::vector{Issue{code, path, detail}};
}

QString withoutSecrets(const QString& text);

QJsonValue withoutSecrets(const QJsonValue& value) {
    if (value.isString()) return withoutSecrets(value.toString());
    if (value.isArray()) {
        QJsonArray items;
        for (const auto& item : value.toArray()) items.append(withoutSecrets(QJsonValue(item)));
        return items;
    }
    if (!value.isObject()) return value;
    QJsonObject members = value.toObject();
    for (auto member = members.begin(); member != members.end(); ++member) *member = withoutSecrets(*member);
    return members;
}

/// Most evidence is an object written as JSON, whose texts are looked at one by one.
QString withoutSecrets(const QString& text) {
    if (text.startsWith(u'{')) {
        const QJsonDocument document = QJsonDocument::fromJson(text.toUtf8());
        if (document.isObject()) return RecordingTaskOrganizer::jsonText(withoutSecrets(document.object()).toObject());
    }
    return Secrets::hiddenWithGuesses(Text::visible(text));
}

/// What leaves the computer: titles, addresses, and what was said or read from the screen may hold a password.
Input withoutSecrets(Input input) {
    input.title = withoutSecrets(input.title);
    for (Input::Evidence& item : input.evidence) item.content = withoutSecrets(item.content);
    for (Input::AllowedTarget& target : input.allowedTargets) {
        target.value = withoutSecrets(target.value);
        if (target.displayName) target.displayName = withoutSecrets(*target.displayName);
    }
    return input;
}

/// An answer of the first schema, as the model or a work bundle holds it.
Outcome compileCandidate(const QByteArray& responseData, const Input& input) {
    QJsonValue answer;
    try {
        answer = parseJson(responseData);
    } catch (const JsonError& error) {
        return rejected(Code::invalidJSON, u"$"_s, u"Response is not one strict JSON value: "_s + error.detail());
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
                        u"JSON does not decode as a semantic task candidate: "_s + error.detail());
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
    const Input sent = withoutSecrets(input);
    return isRecordingInput(sent) ? RecordingTaskOrganizer::prompt(sent) : candidatePrompt(sent);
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

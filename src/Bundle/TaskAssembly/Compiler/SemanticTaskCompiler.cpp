#include "Bundle/TaskAssembly/Compiler/SemanticTaskCompiler.h"

#include "Bundle/TaskAssembly/Compiler/RecordingTaskOrganizer.h"

namespace SemanticTaskCompiler {
namespace {

bool isRecordingInput(const Input& input) { return input.schemaVersion == inputSchemaV2; }

InputError unsupportedSchema() {
    return {InputError::Kind::invalid, QStringLiteral("Drafts of the first schema can't be compiled yet.")};
}

}  // namespace

Input makeInput(const BundleTaskDocument&) { throw unsupportedSchema(); }

PromptPayload makePromptPayload(const Input& input) {
    validateInput(input);
    if (isRecordingInput(input)) return RecordingTaskOrganizer::prompt(input);
    throw unsupportedSchema();
}

Outcome compile(const QByteArray& responseData, const Input& input) {
    if (isRecordingInput(input)) {
        try {
            validateInput(input);
        } catch (const InputError&) {
            return std::vector{Issue{Issue::Code::valueOutOfBounds, QStringLiteral("$input"),
                                     QStringLiteral("Invalid recording input.")}};
        }
        return RecordingTaskOrganizer::compile(responseData, input);
    }
    return std::vector{Issue{Issue::Code::schemaMismatch, QStringLiteral("$input"), unsupportedSchema().reason()}};
}

}  // namespace SemanticTaskCompiler

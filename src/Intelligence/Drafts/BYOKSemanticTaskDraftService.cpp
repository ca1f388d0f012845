#include "Intelligence/Drafts/BYOKSemanticTaskDraftService.h"

#include "Bundle/TaskAssembly/Compiler/RecordingTaskOrganizer.h"
#include "Bundle/TaskAssembly/Compiler/SemanticTaskCompiler.h"
#include "Core/Json/JsonText.h"
#include "Intelligence/Drafts/SemanticTaskDraftServiceError.h"

#include <algorithm>

using namespace SemanticTaskCompiler;

Async<bool> BYOKSemanticTaskDraftService::hasUsableBYOK(QUuid requestID) {
    const auto stored = configurationStore_.load();
    if (!stored) co_return false;
    co_return co_await keyring_.containsAPIKey(catalog_.resolve(*stored).keyScope(), requestID);
}

Async<Compilation> BYOKSemanticTaskDraftService::generateDraft(BundleTaskDocument task, QUuid requestID,
                                                               SemanticRequestJournal journal) {
    const Input input = RecordingTaskOrganizer::makeInput(task);
    if (auto known = journal.acceptedDraft(input)) co_return std::move(*known);
    if (!co_await hasUsableBYOK(requestID)) {
        throw SemanticTaskDraftServiceError(SemanticTaskDraftServiceError::Kind::sourceUnavailable);
    }
    const auto stored = configurationStore_.load();
    if (!stored) throw SemanticTaskDraftServiceError(SemanticTaskDraftServiceError::Kind::modelNotConfigured);
    const LLMResolvedModelConfiguration model = catalog_.resolve(*stored);

    const PromptPayload prompt = makePromptPayload(input);
    journal.noteRequest(input);
    const LLMStructuredTextResponse response = co_await providerClient_.generateStructuredText(
        model, {.systemPrompt = prompt.systemPrompt(),
                .userPrompt = prompt.userPrompt(),
                .schemaName = prompt.schemaName,
                .responseSchema = prompt.responseJSONSchema,
                .maxOutputTokens = prompt.maxOutputTokens,
                .useJSONMode = model.provider == LLMProvider::deepSeek});
    Outcome outcome = compile(writeJson(response.json.toQJson()), input);
    if (const auto* issues = std::get_if<std::vector<Issue>>(&outcome)) {
        SemanticTaskDraftServiceError::Codes codes;
        std::ranges::transform(*issues, std::back_inserter(codes), &Issue::code);
        throw SemanticTaskDraftServiceError::candidateRejected(std::move(codes));
    }
    auto& accepted = std::get<Compilation>(outcome);
    journal.noteAccepted(accepted.candidate);
    co_return std::move(accepted);
}

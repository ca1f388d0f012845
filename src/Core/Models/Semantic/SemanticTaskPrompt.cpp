#include "Core/Models/Semantic/SemanticTaskPrompt.h"

#include "Core/Json/JsonRecord.h"

namespace SemanticTaskCompiler {
namespace {

QString firstContent(const PromptPayload& payload, PromptPayload::Message::Role role) {
    const auto found = std::ranges::find(payload.messages, role, &PromptPayload::Message::role);
    return found == payload.messages.end() ? QString() : found->content;
}

}  // namespace

void PromptPayload::Message::describe(JsonMembers& json) {
    json.member("role", role);
    json.member("content", content);
}

QString PromptPayload::systemPrompt() const { return firstContent(*this, Message::Role::system); }
QString PromptPayload::userPrompt() const { return firstContent(*this, Message::Role::user); }

void PromptPayload::describe(JsonMembers& json) {
    json.member("schemaName", schemaName);
    json.member("messages", messages);
    json.member("responseJSONSchema", responseJSONSchema);
    json.member("maxOutputTokens", maxOutputTokens);
}

}  // namespace SemanticTaskCompiler

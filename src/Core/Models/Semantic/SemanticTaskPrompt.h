#pragma once

#include "Core/Json/JSONValue.h"
#include "Core/Text/RawValue.h"

class JsonMembers;

namespace SemanticTaskCompiler {

/// One request to a language model, in no provider's own form.
struct PromptPayload {
    struct Message {
        enum class Role { system, user };

        Role role{};
        QString content;

        bool operator==(const Message&) const = default;
        void describe(JsonMembers& json);
    };

    QString schemaName;  ///< the name under which the structured answer is asked for
    std::vector<Message> messages;
    JSONValue responseJSONSchema;
    qint64 maxOutputTokens = 0;

    /// The first message of that role; empty when there is none.
    QString systemPrompt() const;
    QString userPrompt() const;

    bool operator==(const PromptPayload&) const = default;
    void describe(JsonMembers& json);
};

}  // namespace SemanticTaskCompiler

template <>
struct RawValues<SemanticTaskCompiler::PromptPayload::Message::Role> {
    static constexpr std::array texts{"system", "user"};
};

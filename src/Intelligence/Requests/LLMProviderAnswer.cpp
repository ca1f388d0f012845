#include "Intelligence/Requests/LLMProviderAnswer.h"

#include "Core/Json/JsonRecord.h"
#include "Intelligence/Requests/LLMProviderClientError.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

using Kind = LLMProviderClientError::Kind;
using OptionalText = std::optional<QString>;

[[noreturn]] void fail(Kind kind) { throw LLMProviderClientError(kind); }

/// One piece of text, or of something else.
struct Block {
    OptionalText type;
    OptionalText text;

    void describe(JsonMembers& json) {
        json.member("type", type);
        json.member("text", text);
    }
};

QString joinedText(const std::vector<Block>& blocks, const QString& type) {
    QString text;
    for (const Block& block : blocks) {
        if (block.type == type) text += block.text.value_or(QString());
    }
    return text;
}

struct ChatCompletionEnvelope {
    struct Usage : LLMTokenUsage {
        void describe(JsonMembers& json) {
            json.member("prompt_tokens", inputTokens);
            json.member("completion_tokens", outputTokens);
        }
    };
    struct Message {
        OptionalText content;
        void describe(JsonMembers& json) { json.member("content", content); }
    };
    struct Choice {
        Message message;
        OptionalText finishReason;
        void describe(JsonMembers& json) {
            json.member("message", message);
            json.member("finish_reason", finishReason);
        }
    };

    OptionalText id;
    std::vector<Choice> choices;
    std::optional<Usage> usage;

    void describe(JsonMembers& json) {
        json.member("id", id);
        json.member("choices", choices);
        json.member("usage", usage);
    }

    QString text() const {
        if (choices.empty()) fail(Kind::invalidResponse);
        const QString reason = choices.front().finishReason.value_or(QString());
        if (reason == u"content_filter" || reason == u"sensitive") fail(Kind::contentFiltered);
        if (reason == u"length" || reason == u"network_error") fail(Kind::incompleteResponse);
        if (reason != u"stop") fail(Kind::invalidResponse);
        return choices.front().message.content.value_or(QString());
    }
};

/// Of the responses and the messages style
struct InputOutputUsage : LLMTokenUsage {
    void describe(JsonMembers& json) {
        json.member("input_tokens", inputTokens);
        json.member("output_tokens", outputTokens);
    }
};

struct ResponsesAPIEnvelope {
    struct Item {
        OptionalText type;
        std::vector<Block> content;
        void describe(JsonMembers& json) {
            json.member("type", type);
            json.member("content", content, {});
        }
    };
    struct Details {
        OptionalText reason;
        void describe(JsonMembers& json) { json.member("reason", reason); }
    };

    OptionalText id;
    OptionalText status;
    std::optional<Details> incompleteDetails;
    std::vector<Item> output;
    std::optional<InputOutputUsage> usage;

    void describe(JsonMembers& json) {
        json.member("id", id);
        json.member("status", status);
        json.member("incomplete_details", incompleteDetails);
        json.member("output", output);
        json.member("usage", usage);
    }

    QString text() const {
        if (status == u"incomplete"_s) {
            const bool isFiltered = incompleteDetails && incompleteDetails->reason == u"content_filter"_s;
            fail(isFiltered ? Kind::contentFiltered : Kind::incompleteResponse);
        }
        if (status.value_or(u"completed"_s) != u"completed") fail(Kind::invalidResponse);
        QString text;
        for (const Item& item : output) {
            if (item.type != u"message"_s) continue;
            const auto isRefusal = [](const Block& block) { return block.type == u"refusal"_s; };
            if (std::ranges::any_of(item.content, isRefusal)) fail(Kind::contentFiltered);
            text += joinedText(item.content, u"output_text"_s);
        }
        return text;
    }
};

struct AnthropicEnvelope {
    OptionalText id;
    OptionalText stopReason;
    std::vector<Block> content;
    std::optional<InputOutputUsage> usage;

    void describe(JsonMembers& json) {
        json.member("id", id);
        json.member("stop_reason", stopReason);
        json.member("content", content);
        json.member("usage", usage);
    }

    QString text() const {
        const QString reason = stopReason.value_or(QString());
        if (reason == u"refusal") fail(Kind::contentFiltered);
        const QStringList unfinished{u"max_tokens"_s, u"pause_turn"_s, u"model_context_window_exceeded"_s,
                                     u"schema_enforcement_failed"_s};
        if (unfinished.contains(reason)) fail(Kind::incompleteResponse);
        if (reason != u"end_turn") fail(Kind::invalidResponse);
        return joinedText(content, u"text"_s);
    }
};

struct GeminiEnvelope {
    struct Part {
        OptionalText text;
        bool isThought = false;
        void describe(JsonMembers& json) {
            json.member("text", text);
            json.member("thought", isThought, false);
        }
    };
    struct Content {
        std::vector<Part> parts;
        void describe(JsonMembers& json) { json.member("parts", parts); }
    };
    struct Candidate {
        std::optional<Content> content;
        OptionalText finishReason;
        void describe(JsonMembers& json) {
            json.member("content", content);
            json.member("finishReason", finishReason);
        }
    };
    struct Feedback {
        OptionalText blockReason;
        void describe(JsonMembers& json) { json.member("blockReason", blockReason); }
    };
    struct Usage : LLMTokenUsage {
        void describe(JsonMembers& json) {
            json.member("promptTokenCount", inputTokens);
            json.member("candidatesTokenCount", outputTokens);
        }
    };

    OptionalText id;
    std::vector<Candidate> candidates;
    Feedback promptFeedback;
    std::optional<Usage> usage;

    void describe(JsonMembers& json) {
        json.member("responseId", id);
        json.member("candidates", candidates, {});
        json.member("promptFeedback", promptFeedback, {});
        json.member("usageMetadata", usage);
    }

    QString text() const {
        const QString unspecified = u"BLOCK_REASON_UNSPECIFIED"_s;
        if (promptFeedback.blockReason.value_or(unspecified) != unspecified) fail(Kind::contentFiltered);
        if (candidates.empty()) fail(Kind::emptyResponse);
        const Candidate& candidate = candidates.front();
        const QString reason = candidate.finishReason.value_or(QString());
        if (reason == u"MAX_TOKENS") fail(Kind::incompleteResponse);
        const QStringList filtered{u"SAFETY"_s, u"RECITATION"_s,  u"BLOCKLIST"_s, u"PROHIBITED_CONTENT"_s,
                                   u"SPII"_s,   u"IMAGE_SAFETY"_s};
        if (filtered.contains(reason)) fail(Kind::contentFiltered);
        if (reason != u"STOP" || !candidate.content) fail(Kind::invalidResponse);
        QString text;
        for (const Part& part : candidate.content->parts) {
            if (!part.isThought) text += part.text.value_or(QString());
        }
        return text;
    }
};

template <typename Envelope>
ParsedProviderResponse parse(const QByteArray& body) {
    const auto envelope = fromJson<Envelope>(body);
    return {envelope.text(), envelope.id, envelope.usage};
}

struct Refusal {
    struct Reason {
        OptionalText type;
        OptionalText code;
        void describe(JsonMembers& json) {
            json.member("type", type);
            json.member("code", code);
        }
        bool isOneOf(const QStringList& names) const {
            return names.contains(type.value_or(QString())) || names.contains(code.value_or(QString()));
        }
    };
    Reason error;
    void describe(JsonMembers& json) { json.member("error", error); }

    /// Without a reason where the answer has none in this form.
    static Reason reasonIn(const QByteArray& body) {
        try {
            return fromJson<Refusal>(body).error;
        } catch (const JsonError&) {
            return {};
        }
    }
};

}  // namespace

ParsedProviderResponse parseResponse(const QByteArray& body, LLMEndpointStyle style) {
    try {
        switch (style) {
            case LLMEndpointStyle::chatCompletions:
                return parse<ChatCompletionEnvelope>(body);
            case LLMEndpointStyle::deepSeekResponses:
            case LLMEndpointStyle::openAIResponses:
                return parse<ResponsesAPIEnvelope>(body);
            case LLMEndpointStyle::anthropicMessages:
                return parse<AnthropicEnvelope>(body);
            case LLMEndpointStyle::geminiGenerateContent:
                return parse<GeminiEnvelope>(body);
        }
    } catch (const JsonError&) {
        fail(Kind::invalidResponse);
    }
    Q_UNREACHABLE();
}

LLMProviderClientError readRefusal(int statusCode, const QByteArray& body) {
    using enum LLMProviderClientError::Cause;
    const Refusal::Reason reason = Refusal::reasonIn(body);
    if (statusCode == 400 && reason.isOneOf({u"content_filter"_s, u"data_inspection_failed"_s})) {
        return LLMProviderClientError(Kind::contentFiltered);
    }
    // Gemini names a wrong key deep inside a 400. Others have a 429, as for too many requests, or a 400 when there is
    // no credit.
    if (statusCode == 401 || body.contains("\"API_KEY_INVALID\"")) {
        return LLMProviderClientError::rejected(statusCode, apiKey);
    }
    const QStringList noCredit{u"insufficient_quota"_s, u"exceeded_current_quota_error"_s, u"Arrearage"_s,
                               u"AccountOverdueError"_s, u"1113"_s};
    const bool hasNoCredit = statusCode == 402 || reason.isOneOf(noCredit);
    return LLMProviderClientError::rejected(statusCode, hasNoCredit ? credit : statusCode == 429 ? haste : unknown);
}

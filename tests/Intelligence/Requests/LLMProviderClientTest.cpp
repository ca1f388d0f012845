#include "Core/Json/JsonText.h"
#include "Intelligence/Requests/LLMProviderClient.h"
#include "Intelligence/Requests/LLMProviderClientError.h"
#include "Intelligence/Requests/LLMProviderRequest.h"
#include "Support/FakeClock.h"
#include "Support/HttpAnswer.h"
#include "Support/InMemoryAPIKeyVault.h"
#include "Support/RunAsync.h"
#include "Support/SecureServer.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using Kind = LLMProviderClientError::Kind;
using enum LLMProvider;
using testing::HasSubstr;

namespace {

const QString key = u"sk-very-secret"_s;

/// The smallest answer with this text that the provider would give.
QByteArray good(LLMProvider provider, const QByteArray& text = R"({\"status\":\"ok\"})") {
    switch (endpointStyle(provider)) {
        case LLMEndpointStyle::chatCompletions:
            return R"({"id":"a1","choices":[{"message":{"content":")" + text +
                   R"("},"finish_reason":"stop"}],"usage":{"prompt_tokens":9,"completion_tokens":5}})";
        case LLMEndpointStyle::deepSeekResponses:
        case LLMEndpointStyle::openAIResponses:
            return R"({"id":"a1","status":"completed","output":[{"type":"reasoning","content":[{"type":"reasoning_text",)"
                   R"("text":"hm"}]},{"type":"message","content":[{"type":"output_text","text":")" +
                   text + R"("}]}],"usage":{"input_tokens":9,"output_tokens":5}})";
        case LLMEndpointStyle::anthropicMessages:
            return R"({"id":"a1","content":[{"type":"thinking","thinking":""},{"type":"text","text":")" + text +
                   R"("}],"stop_reason":"end_turn","usage":{"input_tokens":9,"output_tokens":5}})";
        case LLMEndpointStyle::geminiGenerateContent:
            return R"({"responseId":"a1","candidates":[{"content":{"parts":[{"text":"hm","thought":true},{"text":")" +
                   text +
                   R"("}]},"finishReason":"STOP"}],"usageMetadata":{"promptTokenCount":9,"candidatesTokenCount":5}})";
    }
    Q_UNREACHABLE();
}

class LLMProviderClientTest : public testing::Test {
  protected:
    static void SetUpTestSuite() { server_ = std::make_unique<SecureServer>(); }
    static void TearDownTestSuite() { server_.reset(); }

    LLMResolvedModelConfiguration model(LLMProvider provider) const {
        return {u"some-model"_s, u"Some Model"_s, provider, QUrl(server_->address(u"/api"_s))};
    }

    LLMStructuredTextResponse ask(LLMProvider provider) {
        if (hasKey_) vault_.keys[model(provider).keyScope().keychainAccount()] = key;
        return runAsync(
            client_.generateStructuredText(model(provider), request_, AIDataSharingUploadLease(consent_.get_token())));
    }
    /// What the user is told about this answer.
    std::pair<Kind, QString> failureOf(LLMProvider provider, const QByteArray& answer) {
        server_->answer(answer);
        try {
            ask(provider);
        } catch (const LLMProviderClientError& error) {
            EXPECT_FALSE(error.message().contains(key));
            return {error.kind(), error.message()};
        }
        ADD_FAILURE() << "It was taken for an answer.";
        return {};
    }

    static inline std::unique_ptr<SecureServer> server_;

    FakeClock clock_;
    LLMHTTPTransport transport_{clock_};
    InMemoryAPIKeyVault vault_;
    bool hasKey_ = true;
    LLMProviderClient client_{vault_, transport_};
    std::stop_source consent_;
    LLMStructuredTextRequest request_{
        .systemPrompt = u"Organise."_s,
        .userPrompt = u"Open the list"_s,
        .schemaName = u"summary"_s,
        .responseSchema = JSONValue::fromQJson(parseJson(
            R"({"type":"object","properties":{"maxLength":{"const":"v1","maxLength":9},"steps":{"type":"array",)"
            R"("maxItems":3,"items":{"enum":["E1","E2"]}}}})")),
        .maxOutputTokens = 100,
    };
};

}  // namespace

TEST_F(LLMProviderClientTest, SpeaksToEachProviderInItsOwnWay) {
    const QByteArray schema =
        R"({"properties":{"maxLength":{"const":"v1","maxLength":9},"steps":{"items":{"enum":["E1","E2"]},"maxItems":3,)"
        R"("type":"array"}},"type":"object"})";
    const QByteArray chat = R"("messages":[{"content":"Organise.\nReturn only JSON matching this schema: )" +
                            QByteArray(schema).replace('"', "\\\"") +
                            R"(","role":"system"},{"content":"Open the list","role":"user"}],"model":"some-model",)"
                            R"("response_format":{"type":"json_object"},"stream":false)";
    const QByteArray disabledThinking = R"({"max_tokens":100,)" + chat + R"(,"thinking":{"type":"disabled"}})";
    const QByteArray responses =
        R"({"input":"Open the list","instructions":"Organise.","max_output_tokens":100,"model":"some-model",)"
        R"("store":false,"text":{"format":{"name":"summary","schema":)";
    struct Case {
        LLMProvider provider;
        QByteArray path;
        QByteArray header;
        QByteArray body;
    };
    const std::vector<Case> cases{
        {deepSeek, "/api/responses", "Authorization: Bearer ", responses + schema + R"(,"type":"json_schema"}}})"},
        {volcengine, "/api/chat/completions", "Authorization: Bearer ", disabledThinking},
        {qwen, "/api/chat/completions", "Authorization: Bearer ",
         R"({"enable_thinking":false,"max_tokens":100,)" + chat + '}'},
        {moonshot, "/api/chat/completions", "Authorization: Bearer ", disabledThinking},
        {zhipu, "/api/chat/completions", "Authorization: Bearer ", disabledThinking},
        {openAI, "/api/responses", "Authorization: Bearer ",
         responses + QByteArray(schema).replace(R"(,"maxLength":9)", "") + R"(,"strict":true,"type":"json_schema"}}})"},
        {anthropic, "/api/messages", "anthropic-version: 2023-06-01\r\nx-api-key: ",
         R"({"max_tokens":100,"messages":[{"content":"Open the list","role":"user"}],"model":"some-model",)"
         R"("output_config":{"format":{"schema":)" +
             QByteArray(schema).replace(R"(,"maxLength":9)", "").replace(R"(,"maxItems":3)", "") +
             R"(,"type":"json_schema"}},"system":"Organise."})"},
        {gemini, "/api/models/some-model:generateContent", "x-goog-api-key: ",
         R"({"contents":[{"parts":[{"text":"Open the list"}],"role":"user"}],"generationConfig":{"maxOutputTokens":100,)"
         R"("responseJsonSchema":)" +
             QByteArray(schema)
                 .replace(R"("const":"v1","maxLength":9)", R"("enum":["v1"])")
                 .replace(R"(,"maxItems":3)", "") +
             R"(,"responseMimeType":"application/json"},"systemInstruction":{"parts":[{"text":"Organise."}]}})"},
    };
    for (const auto& [provider, path, header, body] : cases) {
        SCOPED_TRACE(rawValue(provider).toStdString());
        server_->answer(httpAnswer("200 OK", "\n\n" + good(provider, R"(\n {\"status\":\"ok\"} )")));
        const LLMStructuredTextResponse response = ask(provider);
        EXPECT_EQ(response.text, uR"({"status":"ok"})"_s);
        EXPECT_EQ(*response.json.member(u"status"_s), JSONValue(u"ok"_s));
        EXPECT_EQ(response.provider, provider);
        EXPECT_EQ(response.modelID, u"some-model"_s);
        EXPECT_EQ(response.responseID, u"a1"_s);
        EXPECT_EQ(response.usage, (LLMTokenUsage{9, 5}));

        const QByteArray request = server_->requests().back();
        EXPECT_TRUE(request.startsWith("POST " + path + " HTTP/1.1\r\n")) << request.toStdString();
        for (const QByteArray& line : (header + key.toUtf8()).split('\n')) {
            EXPECT_THAT(request.toStdString(), HasSubstr("\r\n" + line.trimmed().toStdString() + "\r\n"));
        }
        EXPECT_EQ(request.sliced(request.indexOf("\r\n\r\n") + 4), body);
    }
}

TEST_F(LLMProviderClientTest, AsksAModelThatAlwaysThinksToThinkLittle) {
    LLMResolvedModelConfiguration kimi = model(moonshot);
    kimi.modelID = u"kimi-k3"_s;
    const auto body = parseJson(*makeProviderRequest(kimi, key, request_).body).toObject();
    EXPECT_EQ(body[u"reasoning_effort"], u"low"_s);
    EXPECT_FALSE(body.contains(u"thinking")) << "which it refuses";
}

TEST_F(LLMProviderClientTest, TellsWhyThereIsNoAnswer) {
    const auto ok = [](const QByteArray& body) { return httpAnswer("200 OK", body); };
    const auto chat = [&](const QByteArray& reason) {
        return ok(R"({"choices":[{"message":{"content":""},"finish_reason":")" + reason + R"("}]})");
    };
    const auto claude = [&](const QByteArray& reason) {
        return ok(R"({"content":[],"stop_reason":")" + reason + R"("})");
    };
    const auto google = [&](const QByteArray& reason) {
        return ok(R"({"candidates":[{"finishReason":")" + reason + R"("}]})");
    };
    const std::vector<std::tuple<LLMProvider, QByteArray, Kind>> cases{
        {zhipu, chat("sensitive"), Kind::contentFiltered},
        {zhipu, chat("network_error"), Kind::incompleteResponse},
        {moonshot, chat("content_filter"), Kind::contentFiltered},
        {moonshot, chat("length"), Kind::incompleteResponse},
        {moonshot, chat("stop"), Kind::emptyResponse},
        {moonshot, chat("tool_calls"), Kind::invalidResponse},
        {moonshot, ok(R"({"choices":[]})"), Kind::invalidResponse},
        {moonshot, httpAnswer("400 Bad Request", R"({"error":{"message":"no","type":"content_filter"}})"),
         Kind::contentFiltered},
        {qwen, httpAnswer("400 Bad Request", R"({"error":{"message":"no","code":"data_inspection_failed"}})"),
         Kind::contentFiltered},
        {openAI,
         ok(R"({"status":"completed","output":[{"type":"message","content":[{"type":"refusal","refusal":"no"}]}]})"),
         Kind::contentFiltered},
        {openAI, ok(R"({"status":"incomplete","incomplete_details":{"reason":"content_filter"},"output":[]})"),
         Kind::contentFiltered},
        {openAI, ok(R"({"status":"incomplete","output":[]})"), Kind::incompleteResponse},
        {openAI, ok(R"({"status":"failed","output":[]})"), Kind::invalidResponse},
        {openAI, ok(R"({"output":[]})"), Kind::emptyResponse},
        {anthropic, claude("refusal"), Kind::contentFiltered},
        {anthropic, claude("max_tokens"), Kind::incompleteResponse},
        {anthropic, claude("schema_enforcement_failed"), Kind::incompleteResponse},
        {anthropic, claude("tool_use"), Kind::invalidResponse},
        {gemini, ok(R"({"promptFeedback":{"blockReason":"PROHIBITED_CONTENT"}})"), Kind::contentFiltered},
        {gemini, google("SAFETY"), Kind::contentFiltered},
        {gemini, google("MAX_TOKENS"), Kind::incompleteResponse},
        {gemini, google("STOP"), Kind::invalidResponse},
        {gemini, ok("{}"), Kind::emptyResponse},
        {anthropic, ok("<html>Log in to this network</html>"), Kind::invalidResponse},
        {anthropic, ok(good(anthropic, "```json")), Kind::invalidResponse},
        {anthropic, httpAnswer("204 No Content", {}), Kind::invalidResponse},
        {anthropic, httpAnswer("307 Moved", {}, "Location: https://example.invalid/\r\n"), Kind::rejected},
        {anthropic, httpAnswer("200 OK", "{", {}, 100), Kind::transportFailure},
        {anthropic, httpAnswer("200 OK", "{", {}, 3 << 20), Kind::responseTooLarge},
    };
    for (const auto& [provider, answer, kind] : cases) {
        EXPECT_EQ(failureOf(provider, answer).first, kind) << rawValue(provider).toStdString() << answer.toStdString();
    }
}

TEST_F(LLMProviderClientTest, SaysWhatTheUserCanDoAboutARefusal) {
    using enum LLMProvider;
    const QString key = u"The model provider does not accept the API key. Check it and save it again (HTTP %1)."_s;
    const QString credit =
        u"Your account with the model provider has no credit left. Add some and try again (HTTP %1)."_s;
    const QString haste = u"The model provider has had too many requests. Try again later (HTTP %1)."_s;
    const QString other = u"The model provider rejected the request (HTTP %1)."_s;
    const std::vector<std::tuple<LLMProvider, int, QByteArray, QString>> cases{
        {openAI, 401, good(openAI), key},
        {gemini, 400, R"({"error":{"code":400,"details":[{"reason":"API_KEY_INVALID"}]}})", key},
        {deepSeek, 402, R"({"error":{"message":"Insufficient Balance","type":"unknown_error"}})", credit},
        {openAI, 429, R"({"error":{"type":"insufficient_quota","code":"insufficient_quota"}})", credit},
        {zhipu, 429, R"({"error":{"code":"1113","message":"no"}})", credit},
        {openAI, 429, R"({"error":{"type":"requests","code":"rate_limit_exceeded"}})", haste},
        {anthropic, 529, "busy", other},
    };
    for (const auto& [provider, status, body, text] : cases) {
        const auto [kind, message] = failureOf(provider, httpAnswer(QByteArray::number(status) + " No", body));
        EXPECT_EQ(kind, Kind::rejected);
        EXPECT_EQ(message, text.arg(status));
    }
}

TEST_F(LLMProviderClientTest, SendsNothingThatIsWrong) {
    const std::size_t before = server_->requests().size();
    const LLMStructuredTextRequest good = request_;
    const auto refuses = [&](auto change) {
        request_ = good;
        change(request_);
        try {
            ask(anthropic);
        } catch (const LLMProviderClientError& error) {
            return error.kind();
        }
        throw std::runtime_error("It was sent.");
    };
    EXPECT_EQ(refuses([](auto& request) { request.systemPrompt = u" \n"_s; }), Kind::invalidRequest);
    EXPECT_EQ(refuses([](auto& request) { request.userPrompt.clear(); }), Kind::invalidRequest);
    EXPECT_EQ(refuses([](auto& request) { request.maxOutputTokens = 0; }), Kind::invalidRequest);
    EXPECT_EQ(refuses([](auto& request) { request.maxOutputTokens = 65'537; }), Kind::invalidRequest);
    EXPECT_EQ(refuses([](auto& request) { request.schemaName = u"a.b"_s; }), Kind::invalidRequest);
    EXPECT_EQ(refuses([](auto& request) { request.schemaName = QString(22, u'名'); }), Kind::invalidRequest);
    EXPECT_EQ(refuses([](auto& request) { request.responseSchema = u"text"_s; }), Kind::invalidRequest);
    EXPECT_EQ(refuses([](auto& request) { request.userPrompt = QString(8 << 20, u'x'); }), Kind::requestTooLarge);

    vault_.keys.clear();
    hasKey_ = false;
    EXPECT_EQ(refuses([](auto&) {}), Kind::missingAPIKey);
    hasKey_ = true;
    vault_.isAvailable = false;
    EXPECT_THROW(refuses([](auto&) {}), APIKeyVaultError) << "which says how to unlock the keyring";
    vault_.isAvailable = true;
    consent_.request_stop();
    request_ = good;
    EXPECT_THROW(ask(anthropic), AIDataSharingConsentError);
    EXPECT_EQ(server_->requests().size(), before);
}

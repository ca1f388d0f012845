#include "Intelligence/Requests/LLMProviderClient.h"

#include "Core/Json/JsonText.h"
#include "Core/Text/WhiteSpace.h"
#include "Intelligence/Requests/LLMProviderAnswer.h"
#include "Intelligence/Requests/LLMProviderClientError.h"
#include "Intelligence/Requests/LLMProviderRequest.h"
#include "Network/LLMHTTPTransportError.h"

namespace {

using Kind = LLMProviderClientError::Kind;

Kind reasonFor(const LLMHTTPTransportError& error) {
    switch (error.kind()) {
        case LLMHTTPTransportError::Kind::interrupted:
            return Kind::transportFailure;
        case LLMHTTPTransportError::Kind::timedOut:
            return Kind::timedOut;
        case LLMHTTPTransportError::Kind::responseTooLarge:
            return Kind::responseTooLarge;
    }
    Q_UNREACHABLE();
}

void checkStatus(const LLMHTTPResponse& response) {
    if (response.statusCode >= 200 && response.statusCode <= 299) return;
    throw readRefusal(response.statusCode, response.body);
}

JSONValue jsonIn(const QString& text) {
    if (text.isEmpty()) throw LLMProviderClientError(Kind::emptyResponse);
    try {
        return JSONValue::fromQJson(parseJson(text.toUtf8()));
    } catch (const JsonError&) {
        throw LLMProviderClientError(Kind::invalidResponse);
    }
}

}  // namespace

Async<LLMStructuredTextResponse> LLMProviderClient::generateStructuredText(LLMResolvedModelConfiguration configuration,
                                                                           LLMStructuredTextRequest request,
                                                                           AIDataSharingUploadLease lease) {
    constexpr qint64 mostResponseBytes = 2 << 20;
    const std::optional<QString> key = co_await apiKeyVault_.apiKey(configuration.keyScope());
    if (!key) throw LLMProviderClientError(Kind::missingAPIKey);
    LLMHTTPRequest message = makeProviderRequest(configuration, *key, request);
    message.checkBeforeSend = [lease] { lease.checkBeforeSend(); };

    auto exchange = transport_.send(std::move(message), mostResponseBytes, request.timeoutMilliseconds);
    auto result = co_await lease.performUpload(std::move(exchange)).result();
    LLMHTTPResponse response;
    try {
        response = result.take();
    } catch (const LLMHTTPTransportError& error) {
        throw LLMProviderClientError(reasonFor(error));
    }
    checkStatus(response);
    ParsedProviderResponse answer = parseResponse(response.body, endpointStyle(configuration.provider));
    const QString text = Text::trimmed(answer.text);
    co_return LLMStructuredTextResponse{.text = text,
                                        .json = jsonIn(text),
                                        .provider = configuration.provider,
                                        .modelID = configuration.modelID,
                                        .responseID = std::move(answer.responseID),
                                        .usage = answer.usage};
}

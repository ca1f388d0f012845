#pragma once

#include "Core/Error.h"

/// Why a request brought no answer that can be used. No text has the key, the request or the answer in it.
class LLMProviderClientError final : public Error {
  public:
    enum class Kind {
        rejected,  ///< with the provider's status code
        missingAPIKey,
        invalidRequest,
        requestTooLarge,
        timedOut,
        transportFailure,
        responseTooLarge,
        invalidResponse,
        emptyResponse,
        contentFiltered,
        incompleteResponse,
    };

    explicit LLMProviderClientError(Kind kind) : LLMProviderClientError(kind, 0) {}
    static LLMProviderClientError rejected(int statusCode) { return {Kind::rejected, statusCode}; }

    Kind kind() const { return kind_; }
    /// Zero unless the request was rejected.
    int statusCode() const { return statusCode_; }

  private:
    LLMProviderClientError(Kind kind, int statusCode);

    Kind kind_;
    int statusCode_;
};

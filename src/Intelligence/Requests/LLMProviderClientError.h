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

    /// What the user can do about a rejected request.
    enum class Cause {
        unknown,
        apiKey,
        credit,  ///< there is none left
        haste,   ///< too many requests in a short time
    };

    /// For all but `rejected`
    explicit LLMProviderClientError(Kind kind);
    static LLMProviderClientError rejected(int statusCode, Cause cause = Cause::unknown) { return {statusCode, cause}; }

    Kind kind() const { return kind_; }
    /// Zero unless the request was rejected.
    int statusCode() const { return statusCode_; }
    QString logDetail() const override { return message(); }

  private:
    LLMProviderClientError(int statusCode, Cause cause);

    Kind kind_;
    int statusCode_ = 0;
};

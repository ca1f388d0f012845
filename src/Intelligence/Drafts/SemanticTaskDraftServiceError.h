#pragma once

#include "Core/Error.h"
#include "Core/Models/Semantic/SemanticTaskOutcome.h"

#include <QString>

#include <exception>

/// Why there is no draft, beyond what the provider's answer tells.
class SemanticTaskDraftServiceError final : public Error {
  public:
    enum class Kind {
        sourceUnavailable,   ///< the user's own model is chosen, but its key is missing
        candidateRejected,   ///< with the reasons
        modelNotConfigured,  ///< no model is chosen
    };
    using Codes = std::vector<SemanticTaskCompiler::Issue::Code>;

    explicit SemanticTaskDraftServiceError(Kind kind) : SemanticTaskDraftServiceError(kind, {}) {}
    static SemanticTaskDraftServiceError candidateRejected(Codes codes) {
        return {Kind::candidateRejected, std::move(codes)};
    }

    Kind kind() const { return kind_; }
    /// In the order in which they were found.
    const Codes& codes() const { return codes_; }

  private:
    SemanticTaskDraftServiceError(Kind kind, Codes codes);

    Kind kind_;
    Codes codes_;
};

namespace SemanticFailureCategory {

/// The kind of failure that a job keeps: "paused", "semantic-safety-validation" or "processing-failure".
QString classify(const std::exception_ptr& error);

}  // namespace SemanticFailureCategory

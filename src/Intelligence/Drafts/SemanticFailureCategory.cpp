#include "Intelligence/Drafts/SemanticFailureCategory.h"

#include "Intelligence/Drafts/SemanticTaskDraftServiceError.h"

QString SemanticFailureCategory::classify(const std::exception_ptr& error) {
    using Kind = SemanticTaskDraftServiceError::Kind;
    try {
        std::rethrow_exception(error);
    } catch (const CancelledError&) {
        return QStringLiteral("paused");
    } catch (const SemanticTaskDraftServiceError& failure) {
        if (failure.kind() == Kind::candidateRejected) return QStringLiteral("semantic-safety-validation");
    } catch (...) {  // NOLINT(bugprone-empty-catch)
    }
    return QStringLiteral("processing-failure");
}

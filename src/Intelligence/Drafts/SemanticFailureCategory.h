#pragma once

#include <QString>

#include <exception>

namespace SemanticFailureCategory {

/// The kind of failure that a job keeps: "paused", "semantic-safety-validation" or "processing-failure".
QString classify(const std::exception_ptr& error);

}  // namespace SemanticFailureCategory

#pragma once

#include "Core/Models/Semantic/SemanticTaskInput.h"

#include <optional>
#include <set>

/// Hints are evidence items that state a relation between others, such as "these two questions belong together". Their
/// kind lists attributes: "deterministic-semantic-hint;type=source-application-scope;application=Mail".
namespace SemanticTaskCompiler {

inline const QString hintKind = QStringLiteral("deterministic-semantic-hint;");
/// In the content of a hint about a round trip between applications.
inline const QString fullRoundTrip = QStringLiteral("required=analysis-review-return");

bool isHint(const Input::Evidence& item);

/// The value of the first attribute with this name.
std::optional<QString> hintAttribute(const QString& name, const QString& kind);
std::optional<QString> hintType(const QString& kind);

/// The evidence that the hint names. "step-1" is not named where only "step-12" stands.
std::set<QString> originalSourceRefs(const Input::Evidence& hint, const Input& input);

}  // namespace SemanticTaskCompiler

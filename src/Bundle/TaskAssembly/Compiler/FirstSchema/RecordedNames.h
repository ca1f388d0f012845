#pragma once

#include <QString>

#include <vector>

namespace SemanticTaskCompiler {

/// Whom or what the narration names as a target: "Finance" in "reply to Finance". May hold general words.
std::vector<QString> spokenTargetNames(const QString& narration);

}  // namespace SemanticTaskCompiler

#include "Core/Models/Semantic/SemanticTaskOutcome.h"

#include "Core/Json/JsonRecord.h"

namespace SemanticTaskCompiler {

void Issue::describe(JsonMembers& json) {
    json.member("code", code);
    json.member("path", path);
    json.member("detail", detail);
}

}  // namespace SemanticTaskCompiler

#include "Core/Models/Semantic/SemanticTaskInput.h"

#include "Core/Json/JsonRecord.h"
#include "Core/Text/Canonical.h"
#include "Core/Text/Characters.h"
#include "Core/Text/WhiteSpace.h"

#include <set>

namespace SemanticTaskCompiler {
namespace {

void require(bool kept, const QString& reason) {
    if (!kept) throw InputError(InputError::Kind::invalid, reason);
}

void requireWithinLimit(bool kept, const QString& reason) {
    if (!kept) throw InputError(InputError::Kind::exceedsLimit, reason);
}

/// How much evidence a schema allows, and how it measures texts.
struct EvidenceLimits {
    std::size_t items;
    qsizetype length;
    qsizetype (*lengthOf)(QStringView);
};

EvidenceLimits evidenceLimits(const QString& schemaVersion) {
    if (schemaVersion == inputSchemaV1) return {128, 4000, Text::characterCount};
    if (schemaVersion == inputSchemaV2) return {1024, 16000, [](QStringView text) { return text.size(); }};
    throw InputError(InputError::Kind::invalid, QStringLiteral("Unexpected input schema version."));
}

using Names = std::set<QString, Text::Less>;

template <typename Item>
Names namesOf(const std::vector<Item>& items, QString Item::* name) {
    Names names;
    for (const Item& item : items) names.insert(item.*name);
    return names;
}

}  // namespace

InputError::InputError(Kind kind, const QString& reason)
    : Error(QStringLiteral("%1(\"%2\")").arg(kind == Kind::invalid ? u"invalid" : u"exceedsLimit", reason)),
      kind_(kind),
      reason_(reason) {}

void validateInput(const Input& input) {
    const EvidenceLimits limits = evidenceLimits(input.schemaVersion);
    require(!Text::isBlank(input.sourceTaskID), QStringLiteral("sourceTaskID is blank."));
    require(!Text::isBlank(input.title), QStringLiteral("title is blank."));
    requireWithinLimit(input.evidence.size() <= limits.items, QStringLiteral("Too many evidence items."));
    requireWithinLimit(input.allowedTargets.size() <= 64, QStringLiteral("Too many allowed targets."));
    requireWithinLimit(input.historicalExamples.size() <= 32, QStringLiteral("Too many historical examples."));
    const auto& gates = input.requiredConfirmationGates;
    require(!gates.empty() && gates.size() <= 32,
            QStringLiteral("Confirmation gates are missing or exceed the limit."));

    const auto evidenceRefs = namesOf(input.evidence, &Input::Evidence::ref);
    require(evidenceRefs.size() == input.evidence.size(), QStringLiteral("Evidence refs must be unique."));
    qsizetype totalLength = 0;
    for (const auto& [ref, kind, content] : input.evidence) {
        require(!ref.isEmpty() && !kind.isEmpty() && !content.isEmpty(),
                QStringLiteral("Evidence items require ref, kind, and content."));
        const qsizetype length = limits.lengthOf(content);
        requireWithinLimit(length <= limits.length, QStringLiteral("Evidence item %1 is too long.").arg(ref));
        totalLength += length;
    }
    requireWithinLimit(totalLength <= 200000, QStringLiteral("Evidence text exceeds the total prompt budget."));

    require(namesOf(input.allowedTargets, &Input::AllowedTarget::ref).size() == input.allowedTargets.size(),
            QStringLiteral("Allowed target refs must be unique."));
    for (const auto& target : input.allowedTargets) {
        require(!target.ref.isEmpty() && !target.kind.isEmpty() && !target.value.isEmpty(),
                QStringLiteral("Allowed targets require ref, kind, and value."));
        require(evidenceRefs.contains(target.evidenceRef),
                QStringLiteral("Allowed target %1 has an unknown evidence ref.").arg(target.ref));
    }

    const auto& examples = input.historicalExamples;
    require(namesOf(examples, &Input::HistoricalExampleConstraint::id).size() == examples.size(),
            QStringLiteral("Historical example IDs must be unique."));
    for (const auto& example : examples) {
        require(!example.id.isEmpty() && evidenceRefs.contains(example.evidenceRef),
                QStringLiteral("Historical example constraints require known evidence."));
    }

    const Names distinctGates(gates.begin(), gates.end());
    require(distinctGates.size() == gates.size() && !distinctGates.contains(QString()),
            QStringLiteral("Confirmation gates must be nonblank and unique."));
}

void Input::Evidence::describe(JsonMembers& json) {
    json.member("ref", ref);
    json.member("kind", kind);
    json.member("content", content);
}

void Input::AllowedTarget::describe(JsonMembers& json) {
    json.member("ref", ref);
    json.member("kind", kind);
    json.member("value", value);
    json.member("displayName", displayName);
    json.member("evidenceRef", evidenceRef);
}

void Input::HistoricalExampleConstraint::describe(JsonMembers& json) {
    json.member("id", id);
    json.member("mustNotRepeat", mustNotRepeat);
    json.member("evidenceRef", evidenceRef);
}

void Input::describe(JsonMembers& json) {
    json.member("schemaVersion", schemaVersion);
    json.member("sourceTaskID", sourceTaskID);
    json.member("title", title);
    json.member("mode", mode);
    json.member("requiresNewInstance", requiresNewInstance);
    json.member("evidence", evidence);
    json.member("allowedTargets", allowedTargets);
    json.member("historicalExamples", historicalExamples);
    json.member("requiredConfirmationGates", requiredConfirmationGates);
    if (json.isReading()) validateInput(*this);
}

}  // namespace SemanticTaskCompiler

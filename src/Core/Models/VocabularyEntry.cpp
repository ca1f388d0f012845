#include "Core/Models/VocabularyEntry.h"

#include "Core/Text/Canonical.h"
#include "Core/Text/Folding.h"

#include <algorithm>
#include <map>

QString VocabularyTextNormalizer::cleanDisplayText(const QString& text) { return Text::canonical(text).simplified(); }

QString VocabularyTextNormalizer::matchKey(const QString& text) {
    // The compatibility form takes care of width, among other things.
    const QString plain = cleanDisplayText(text).normalized(QString::NormalizationForm_KC);
    return Text::foldCase(Text::foldAccents(plain)).toLower();
}

using VocabularyTextNormalizer::cleanDisplayText;
using VocabularyTextNormalizer::matchKey;

VocabularyValidationError::VocabularyValidationError(Kind kind)
    : Error(kind == Kind::emptyCanonicalTerm
                ? QStringLiteral("A vocabulary entry requires a non-empty canonical term.")
                : QStringLiteral("A project vocabulary scope requires a non-empty identifier.")),
      kind(kind) {}

void VocabularyScope::describe(JsonMembers& json) {
    json.member("kind", kind);
    if (kind == Kind::session) json.member("identifier", sessionID);
    if (kind == Kind::project) {
        json.member("identifier", projectIdentifier);
        if (json.isReading() && cleanDisplayText(projectIdentifier).isEmpty()) {
            const VocabularyValidationError error(VocabularyValidationError::Kind::emptyProjectIdentifier);
            throw JsonError(QStringLiteral("identifier: ") + error.message());
        }
    }
}

VocabularyEntry::VocabularyEntry(const QUuid& id, const QString& canonicalTerm, const std::vector<QString>& aliases,
                                 VocabularyScope scope)
    : id(id), canonicalTerm(cleanDisplayText(canonicalTerm)), scope(std::move(scope)) {
    using Kind = VocabularyValidationError::Kind;
    if (this->canonicalTerm.isEmpty()) throw VocabularyValidationError(Kind::emptyCanonicalTerm);
    if (this->scope.kind == VocabularyScope::Kind::project) {
        this->scope.projectIdentifier = cleanDisplayText(this->scope.projectIdentifier);
        if (this->scope.projectIdentifier.isEmpty()) throw VocabularyValidationError(Kind::emptyProjectIdentifier);
    }

    const QString termKey = matchKey(this->canonicalTerm);
    std::map<QString, QString, Text::Less> aliasesByKey;  // keeps the first form of each key
    for (const QString& alias : aliases) {
        const QString cleaned = cleanDisplayText(alias);
        const QString key = matchKey(cleaned);
        if (!cleaned.isEmpty() && key != termKey) aliasesByKey.emplace(key, cleaned);
    }
    for (const auto& [key, alias] : aliasesByKey) this->aliases.push_back(alias);
}

void VocabularyEntry::describe(JsonMembers& json) {
    try {
        json.member("id", id);
        json.member("canonicalTerm", canonicalTerm);
        json.member("aliases", aliases, {});
        json.member("scope", scope);
        if (json.isReading()) *this = VocabularyEntry(id, canonicalTerm, aliases, scope);
    } catch (const Error& error) {
        // Readers are told of one damaged entry, whichever of its members has the fault.
        throw JsonError(QStringLiteral("canonicalTerm: ") + QString::fromUtf8(error.what()));
    }
}

#pragma once

#include "Core/Error.h"
#include "Core/Json/JsonRecord.h"

#include <QString>

/// Brings written forms of a term together, the same way whatever the user's language.
namespace VocabularyTextNormalizer {

/// Composed (NFC), with one blank between words and none at the ends.
QString cleanDisplayText(const QString& text);

/// Two written forms mean the same term when their keys are equal: case, accents and width don't count.
QString matchKey(const QString& text);

}  // namespace VocabularyTextNormalizer

class VocabularyValidationError final : public Error {
  public:
    enum class Kind { emptyCanonicalTerm, emptyProjectIdentifier };
    explicit VocabularyValidationError(Kind kind);
    const Kind kind;
};

/// Where a vocabulary entry applies: everywhere for this user, in one project or in one session.
struct VocabularyScope {
    enum class Kind { user, project, session };

    Kind kind = Kind::user;
    QString projectIdentifier;  ///< for a project only, never blank
    QUuid sessionID;            ///< for a session only

    bool operator==(const VocabularyScope&) const = default;
    void describe(JsonMembers& json);
};
template <>
struct RawValues<VocabularyScope::Kind> {
    static constexpr std::array texts{"user", "project", "session"};
};

/// A term that speech recognition should know, with the other forms in which it is written. This is only the form in
/// which such terms are exchanged: the program itself keeps none yet.
struct VocabularyEntry {
    QUuid id;
    QString canonicalTerm;         ///< never empty
    std::vector<QString> aliases;  ///< sorted, each a form of its own
    VocabularyScope scope;

    VocabularyEntry() = default;
    /// Cleans the texts and drops the aliases that are blank or that mean the same as the term or an earlier alias.
    /// Throws VocabularyValidationError. Stored entries go through here when they are read.
    VocabularyEntry(const QUuid& id, const QString& canonicalTerm, const std::vector<QString>& aliases,
                    VocabularyScope scope);

    bool operator==(const VocabularyEntry&) const = default;
    void describe(JsonMembers& json);
};

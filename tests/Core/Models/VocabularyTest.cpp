#include "Core/Models/VocabularyEntry.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

const QUuid id = QUuid::createUuid();

std::vector<QString> keptAliases(const QString& term, const std::vector<QString>& aliases) {
    return VocabularyEntry(id, term, aliases, {}).aliases;
}

template <typename Record>
std::string failureOf(const QByteArray& json) {
    try {
        fromJson<Record>(json);
    } catch (const JsonError& error) {
        return error.what();
    }
    return {};
}

}  // namespace

TEST(Vocabulary, KeepsOneFormOfEachTerm) {
    EXPECT_EQ(VocabularyEntry(id, u"  Foo \n Bar "_s, {}, {}).canonicalTerm, u"Foo Bar"_s);
    EXPECT_THAT(keptAliases(u"Foo Bar"_s, {u"foo bar"_s, u"FOO  BAR"_s, u"Ｆｏｏ　Ｂａｒ"_s, u"  "_s}), ElementsAre());
    EXPECT_THAT(keptAliases(u"x"_s, {u"Café"_s, u"cafe"_s, u"CAFE"_s}), ElementsAre(u"Café"_s));
    EXPECT_THAT(keptAliases(u"x"_s, {u"b"_s, u"A"_s, u"a"_s}), ElementsAre(u"A"_s, u"b"_s));
}

TEST(Vocabulary, RefusesBlankNames) {
    const VocabularyScope blankProject{.kind = VocabularyScope::Kind::project, .projectIdentifier = u" "_s};
    const auto kindOf = [&](const QString& term) {
        try {
            VocabularyEntry(id, term, {}, blankProject);
        } catch (const VocabularyValidationError& error) {
            return error.kind;
        }
        throw std::logic_error("accepted");
    };
    EXPECT_EQ(kindOf(u" "_s), VocabularyValidationError::Kind::emptyCanonicalTerm);
    EXPECT_EQ(kindOf(u"x"_s), VocabularyValidationError::Kind::emptyProjectIdentifier);
}

TEST(Vocabulary, IsCleanedAndCheckedWhenRead) {
    const QByteArray idMember = R"("id":"0B1C5B39-0A5F-4C5B-8E0F-0123456789AB")";
    const auto entry = fromJson<VocabularyEntry>(
        "{" + idMember + R"(,"canonicalTerm":" A  B ","scope":{"kind":"project","identifier":" my  project "}})");
    EXPECT_EQ(writeJson(toJson(entry)), R"({"aliases":[],"canonicalTerm":"A B",)" + idMember +
                                            R"(,"scope":{"identifier":"my project","kind":"project"}})");
    EXPECT_EQ(fromJson<VocabularyEntry>(toJson(entry)), entry);

    const auto user = fromJson<VocabularyScope>(QByteArray(R"({"kind":"user","identifier":7})"));
    EXPECT_EQ(user, VocabularyScope());

    EXPECT_THAT(failureOf<VocabularyEntry>(R"({"canonicalTerm":"A","scope":{"kind":"user"}})"),
                HasSubstr("canonicalTerm: id is missing"));
    EXPECT_THAT(failureOf<VocabularyEntry>("{" + idMember + R"(,"canonicalTerm":" ","scope":{"kind":"user"}})"),
                HasSubstr("canonicalTerm: A vocabulary entry requires a non-empty canonical term."));
    EXPECT_THAT(failureOf<VocabularyScope>(R"({"kind":"project","identifier":"  "})"),
                HasSubstr("identifier: A project vocabulary scope requires a non-empty identifier."));
    EXPECT_THAT(failureOf<VocabularyScope>(R"({"kind":"session","identifier":"x"})"), HasSubstr("identifier"));
    EXPECT_THAT(failureOf<VocabularyScope>(R"({"kind":"team"})"), HasSubstr("kind"));
}

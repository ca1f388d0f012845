#include "Core/Text/Canonical.h"
#include "Core/Text/Characters.h"
#include "Core/Text/CodePoints.h"
#include "Core/Text/Folding.h"
#include "Core/Text/Utf8.h"
#include "Core/Text/WebAddress.h"
#include "Core/Text/WhiteSpace.h"

#include <algorithm>
#include <gmock/gmock.h>
#include <set>

using namespace Qt::StringLiterals;
using testing::ElementsAre;

TEST(Text, ComposedAndDecomposedFormsAreTheSame) {
    const QString composed = u"caf\u00E9"_s;
    const QString decomposed = u"cafe\u0301"_s;
    EXPECT_TRUE(Text::sameText(composed, decomposed));
    EXPECT_FALSE(Text::sameText(composed, u"cafe"_s));
    EXPECT_EQ((std::set<QString, Text::Less>{composed, decomposed}.size()), 1U);
}

TEST(Text, SortsLikeUtf8Bytes) {
    // UTF-16 would put the emoji (a surrogate pair) before the full-width letter.
    std::vector<QString> texts{u"😀"_s, u"Ａ"_s, u"é"_s, u"ab"_s, u"a"_s, u"B"_s};
    std::ranges::sort(texts, Text::Less());
    EXPECT_THAT(texts, ElementsAre(u"B"_s, u"a"_s, u"ab"_s, u"é"_s, u"Ａ"_s, u"😀"_s));
    EXPECT_TRUE(std::ranges::is_sorted(texts, {}, [](const QString& text) { return text.toUtf8(); }));
}

TEST(Text, CountsAndCutsWholeCharacters) {
    const struct {
        QString text;
        qsizetype count;
        QString firstTwo;
    } cases[] = {
        {u""_s, 0, u""_s},
        {u"a"_s, 1, u"a"_s},
        {u"abc"_s, 3, u"ab"_s},
        {u"a\r\nb"_s, 3, u"a\r\n"_s},
        {u"ae\u0301x"_s, 3, u"ae\u0301"_s},
        {u"汇总表"_s, 3, u"汇总"_s},
        {u"👨‍👩‍👧‍👦🇨🇳👍🏽"_s, 3, u"👨‍👩‍👧‍👦🇨🇳"_s},
    };
    for (const auto& [text, count, firstTwo] : cases) {
        EXPECT_EQ(Text::characterCount(text), count) << text.toStdString();
        EXPECT_EQ(Text::firstCharacters(text, 2), firstTwo);
        EXPECT_EQ(Text::firstCharacters(text, count), text);
        EXPECT_FALSE(Text::hasMoreCharactersThan(text, count));
        EXPECT_EQ(Text::hasMoreCharactersThan(text, count - 1), count > 0);

        const auto characters = Text::characters(text);
        EXPECT_EQ(characters.size(), static_cast<std::size_t>(count));
        QString joined;
        for (const QStringView character : characters) joined += character;
        EXPECT_EQ(joined, text);
    }
}

TEST(Text, TrimsWhiteSpaceAndLineBreaks) {
    EXPECT_EQ(Text::trimmed(u"\u200B\u3000\t a\u200Bb \u2029\u0085\r\n"_s), u"a\u200Bb"_s);
    EXPECT_EQ(Text::trimmed(u" \u200B\n"_s), u""_s);
    EXPECT_TRUE(Text::isBlank(u" \u200B\n"));
    EXPECT_FALSE(Text::isBlank(u" . "));
    EXPECT_EQ(Text::singleLine(u"\na\r\nb\tc\n"_s), u"a  b\tc"_s);
}

TEST(Text, FoldsWhatAComparisonIgnores) {
    EXPECT_EQ(Text::foldCase(u"STRASSE Ä"_s), Text::foldCase(u"straße a\u0308"_s));
    EXPECT_EQ(Text::foldAccents(u"Crème Ώ Ёлка ø"_s), u"Creme Ω Елка ø"_s);
    // In Japanese the voicing mark makes another letter.
    EXPECT_EQ(Text::foldAccents(u"ガ कि"_s), u"ガ कि"_s);
    EXPECT_EQ(Text::foldWidth(u"ＯＫ，１２　ｶﾞ ②"_s), u"OK,12 ガ ②"_s);
}

TEST(Text, KnowsLettersOfAllScripts) {
    EXPECT_TRUE(std::ranges::all_of(u"aЖ汇か\u0301"_s.toUcs4(), Text::isLetter));
    EXPECT_TRUE(std::ranges::none_of(u"7٣½Ⅷ"_s.toUcs4(), Text::isLetter));
    EXPECT_TRUE(std::ranges::all_of(u"7٣½Ⅷ"_s.toUcs4(), Text::isAlphanumeric));
    EXPECT_TRUE(std::ranges::none_of(u" ，_+😀"_s.toUcs4(), Text::isAlphanumeric));
    EXPECT_TRUE(Text::isIdeograph(U'汇'));
    EXPECT_FALSE(Text::isIdeograph(U'か'));
}

TEST(Text, RefusesBytesThatAreNotUtf8) {
    for (const char* bytes : {"a\xC3", "\xED\xA0\x80", "\xC0\x80", "\xF4\x90\x80\x80", "\xFF"}) {
        EXPECT_EQ(Text::fromUtf8(bytes), std::nullopt);
    }
    EXPECT_EQ(Text::fromUtf8("\xEF\xBB\xBF汇"), u"\uFEFF汇"_s);
    EXPECT_EQ(Text::fromUtf8(""), u""_s);
}

TEST(Text, TakesWebAddressesAsTheyAreWritten) {
    const struct {
        QString text;
        std::optional<QString> address;
    } cases[] = {
        {u"HTTPS://Example.COM/a%41b?q=%7E#x"_s, u"HTTPS://Example.COM/a%41b?q=%7E#x"_s},
        {u"http://example.com/发票?名=1"_s, u"http://example.com/发票?名=1"_s},
        {u"https://example.com/my page"_s, u"https://example.com/my%20page"_s},
        {u"https:///no-host"_s, std::nullopt},
        {u"ftp://example.com/"_s, std::nullopt},
        {u"file:///home/me/a.html"_s, std::nullopt},
        {u"example.com"_s, std::nullopt},
        {u"about:blank"_s, std::nullopt},
        {QString(), std::nullopt},
    };
    for (const auto& one : cases) EXPECT_EQ(Text::webAddress(one.text), one.address) << one.text.toStdString();
}

TEST(Text, TakesNothingButTheSecretsOutOfWebAddresses) {
    const QString word = u"Ab3dEfGh1jKlMn0pQrSt"_s;
    const std::pair<QString, QString> cases[] = {
        {u"https://a.example/cb?lang=en&access_token=%1&page=2#id_token=%1&state=7"_s.arg(word),
         u"https://a.example/cb?lang=en&access_token=***&page=2#id_token=***&state=7"_s},
        {u"https://a.example/cb#/done?code=%1"_s.arg(word), u"https://a.example/cb#/done?code=***"_s},
        {u"https://a.example/x;jsessionid=0123ABCD?q=1"_s, u"https://a.example/x;jsessionid=***?q=1"_s},
        {u"https://a.example/reset?password=hunter2,hunter3&next=/home"_s,
         u"https://a.example/reset?password=***&next=/home"_s},
        {u"https://a.example/in?next=https%3A%2F%2Fb.example%2F%3Ftoken%3Dhunter2&lang=en"_s,
         u"https://a.example/in?next=***&lang=en"_s},
        {u"https://a.example/invite/sk-%1/accept"_s.arg(word), u"https://a.example/invite/***/accept"_s},
        {u"https://a.example/?sk-%1"_s.arg(word), u"https://a.example/?***"_s},
        {u"https://ann:hunter2@a.example:8080/x?y=1"_s, u"https://ann@a.example:8080/x?y=1"_s},
        {u"https://ann:p:w@a.example"_s, u"https://ann@a.example"_s},
        {u"https://sk-%1@a.example/x"_s.arg(word), u"https://***@a.example/x"_s},
    };
    for (const auto& [text, expected] : cases) {
        EXPECT_EQ(Text::webAddress(text), expected);
        EXPECT_EQ(Text::webAddress(expected), expected) << "changed when it is asked again";
    }
    for (const QString& text : {u"https://a.example:8080/@ann/token/2026?q=password+reset&key=PROJ-1234&next=%2Fa#b"_s,
                                u"http://a.example//b/?&&x=;#"_s}) {
        EXPECT_EQ(Text::webAddress(text), text);
    }
}

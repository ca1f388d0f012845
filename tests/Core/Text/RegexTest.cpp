#include "Core/Text/Regex.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::Optional;

TEST(Regex, FollowsUnicodeRules) {
    EXPECT_FALSE(Regex(u"\\bWPS\\b").isIn(u"打开WPS文档"_s));
    EXPECT_TRUE(Regex(u"\\bwps\\b", Qt::CaseInsensitive).isIn(u"打开 WPS。"_s));
    EXPECT_TRUE(Regex(u"^a\\s\\u6C47$").isIn(u"a\u3000汇"_s));
    EXPECT_FALSE(Regex(u"a.b").isIn(u"a\u2028b"_s));
}

TEST(Regex, SaysWhereItMatched) {
    const Regex pattern(u"(\\w+)@(\\w+)(\\.com)?");
    const QString text = u"😀 ann@home, bob@work.com"_s;
    const auto matches = pattern.allIn(text);
    ASSERT_EQ(matches.size(), 2U);
    EXPECT_EQ(matches[0].range().start, 3);
    EXPECT_EQ(matches[0].range().end, 11);
    EXPECT_EQ(matches[0].group(3), std::nullopt);
    EXPECT_EQ(matches[0].group(4), std::nullopt);
    EXPECT_THAT(matches[1].group(0), Optional(u"bob@work.com"_s));
    EXPECT_THAT(matches[1].group(3), Optional(u".com"_s));
    EXPECT_TRUE(pattern.allIn(QString()).empty());
}

TEST(Regex, ReplacesLiterally) {
    EXPECT_EQ(Regex(u"\\s+").replaceIn(u" a \n b"_s, u"$1"), u"$1a$1b"_s);
    EXPECT_EQ(Regex(u"x*").replaceIn(u"axb"_s, u"-"), u"-a--b-"_s);
}

TEST(Regex, ReportsFaultsAndEndlessSearches) {
    EXPECT_THROW(Regex(u"(a"), RegexError);
    EXPECT_THROW(Regex(u"^(a+)+$").isIn(QString(60, u'a') + u'b'), RegexError);
    // A long text alone is no reason to give up.
    EXPECT_TRUE(Regex(u"^(?:a|b){4,}$").isIn(QString(1'000'000, u'a')));
}

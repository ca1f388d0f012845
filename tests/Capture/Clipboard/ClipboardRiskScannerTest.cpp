#include "Capture/Clipboard/ClipboardRiskScanner.h"
#include "Support/Printing.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

QStringList categories(const QString& text) {
    QStringList found;
    for (const RiskFinding& finding : ClipboardRiskScanner::findings(text, u"clipboard-004-text"_s)) {
        found << finding.category;
    }
    return found;
}

}  // namespace

TEST(ClipboardRiskScanner, TellsWhatTextMayContain) {
    const QString secret = u"possible-secret"_s;
    const QString number = u"possible-financial-or-identity-number"_s;
    const QString address = u"email-address"_s;
    const std::pair<QString, QStringList> cases[] = {
        {u"nothing: to see"_s, {}},
        {u"PassWord \n = 12345678"_s, {secret}},
        {u"password=1234567"_s, {}},
        {u"my_password=12345678"_s, {}},
        {u"api-key:12345678 token:abcdefghij"_s, {secret}},
        {u"123456789012345 "_s, {number}},
        {u"号：1234567890123456789。"_s, {number}},
        {u"身份证123456789012345678"_s, {}},
        {u"12345678901234 12345678901234567890 1234-5678-9012-3456"_s, {}},
        {u"4539 5787 6362 1486"_s, {number}},
        {u"IBAN: DE89370400440532013000"_s, {number}},
        {u"11010519491231002X"_s, {number}},
        {u"a@b.cn, c@d.org"_s, {address}},
        {u"@b.cn a@b.c a@@b.cn"_s, {}},
        {u"a@example.com 1234567890123456 secret: 12345678"_s, {secret, number, address}},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(categories(text), expected) << text.toStdString();

    const RiskFinding expected{.id = u"risk-clipboard-004-text-email-address"_s,
                               .category = address,
                               .severity = RiskFinding::Severity::notice,
                               .message = u"Clipboard content may contain email address."_s,
                               .assetID = u"clipboard-004-text"_s};
    EXPECT_EQ(ClipboardRiskScanner::findings(u"a@b.cn"_s, u"clipboard-004-text"_s), std::vector{expected});
}

/// A search whose time grows with the square of the length is given up, and the text then counts as suspicious.
TEST(ClipboardRiskScanner, TakesTimeInProportionToTheText) {
    constexpr qsizetype length = 10'000'000;
    for (const QString& text :
         {u"a"_s.repeated(length), u"1"_s.repeated(length), u" "_s.repeated(length), u"a@"_s.repeated(length / 2),
          u"a@b."_s.repeated(length / 4), u"token "_s.repeated(length / 6)}) {
        EXPECT_EQ(categories(text), QStringList()) << text.first(6).toStdString();
    }
}

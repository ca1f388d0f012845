#include "Bundle/Build/BundleRiskScanner.h"
#include "Core/Text/Regex.h"
#include "Support/TemporaryFolder.h"

#include <QStringList>

#include <cmath>
#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace BundleRiskScanner;
using testing::ElementsAre;

namespace {

std::vector<RiskFinding> findingsIn(const QString& text) { return scan({}, {{.assetID = u"a"_s, .text = text}}); }

QString categoriesIn(const QString& text) {
    QStringList categories;
    for (const RiskFinding& finding : findingsIn(text)) categories << finding.category;
    return categories.join(u' ');
}

}  // namespace

TEST(BundleRiskScanner, FindsCredentialsAndPersonalData) {
    const QString sixteen = u"Ab0_-"_s.repeated(4).first(16);
    const QString twenty = u"Ab012"_s.repeated(4);
    const std::pair<QString, QString> texts[] = {
        {u"key sk-"_s + sixteen, u"credential.api-key"_s},
        {u"key sk-"_s + sixteen.chopped(1), u""_s},
        {u"ghs_%1, ghx_%1"_s.arg(twenty), u"credential.api-key"_s},
        {u"(AKIA0123456789ABCDEF)"_s, u"credential.api-key"_s},
        {u"AKIA0123456789ABCDEF0"_s, u""_s},
        {u"-----BEGIN %1 KEY-----\nx"_s.arg(u"PRIVATE"_s), u"credential.private-key"_s},
        {u"-----BEGIN EC %1 KEY-----"_s.arg(u"PRIVATE"_s), u"credential.private-key"_s},
        {u"-----BEGIN PUBLIC KEY-----"_s, u""_s},
        {u"PASSWORD : abcd"_s, u"credential.password"_s},
        {u"密码=一二三四"_s, u"credential.password"_s},
        {u"password: abc, d"_s, u""_s},
        {u"ANN.LEE@EXAMPLE.COM"_s, u"personal.email"_s},
        {u"a@b.co@c.com x@y"_s, u"personal.email"_s},
        {u"+86 13800000000"_s, u"personal.phone"_s},
        {u"913800000000"_s, u""_s},
        {u"card 4539 5787 6362 1486"_s, u"possible-financial-or-identity-number"_s},
        {u"card 4539 5787 6362 1487"_s, u""_s},
        {u"13800000000 ann@example.com pwd=1234"_s, u"credential.password personal.email personal.phone"_s},
    };
    for (const auto& [text, categories] : texts) EXPECT_EQ(categoriesIn(text), categories) << text.toStdString();
}

TEST(BundleRiskScanner, FindingsTellTheSourceAndNotTheSecret) {
    const TranscriptSegment segment{
        .id = QUuid(u"{0F0E0D0C-0B0A-0908-0706-050403020100}"_s), .text = u"a@b.co, a@b.co"_s, .isFinal = true};
    const TranscriptSegment interim{.id = QUuid::createUuid(), .text = segment.text, .isFinal = false};
    const auto findings = scan({interim, segment, segment}, {{u"b"_s, u"pwd:1234"_s}, {u"a"_s, u"a@b.co"_s}});
    const QString message = u"Possible email address; content is retained unchanged."_s;
    using enum RiskFinding::Severity;
    EXPECT_THAT(findings,
                ElementsAre(RiskFinding{u"risk-6d45b743e5d9cdb0"_s, u"personal.email"_s, notice, message, {}, {}},
                            RiskFinding{u"risk-48a7d744feb9384b"_s, u"personal.email"_s, notice, message, {}, {}},
                            RiskFinding{u"risk-e90eb1fb1445fb7b"_s, u"personal.email"_s, notice, message, {}, u"a"_s},
                            RiskFinding{u"risk-31f6115dcb6cc56a"_s,
                                        u"credential.password"_s,
                                        warning,
                                        u"Possible password; content is retained unchanged."_s,
                                        {},
                                        u"b"_s}));
}

TEST(BundleRiskScanner, SaysTheSameAHundredTimesAtMost) {
    EXPECT_EQ(findingsIn(u"a@b.co "_s.repeated(1000) + u"pwd=1234"_s).size(), 101);
}

TEST(BundleRiskScanner, MergesByIdentity) {
    const auto finding = [](const QString& id, const QString& category) {
        return RiskFinding{.id = id, .category = category};
    };
    EXPECT_THAT(
        mergeRiskFindings({finding(u"b"_s, u"capture"_s), finding(u"a"_s, u"capture"_s), finding(u"b"_s, u"scan"_s)}),
        ElementsAre(finding(u"a"_s, u"capture"_s), finding(u"b"_s, u"capture"_s)));
}

TEST(BundleRiskScanner, LooksIntoSmallFilesWhateverTheyAreCalled) {
    const TemporaryFolder folder;
    const auto hasText = [&](const QByteArray& content) {
        return textIn(folder.write(u"id_rsa", content)).has_value();
    };
    EXPECT_TRUE(hasText(QByteArray(2'097'152, 'a')));
    EXPECT_FALSE(hasText(QByteArray(2'097'153, 'a')));
    EXPECT_TRUE(hasText("a" + u"密"_s.repeated(1000).toUtf8()));
    EXPECT_TRUE(hasText({}));
    EXPECT_FALSE(hasText("\x89PNG\r\n"));
    EXPECT_FALSE(hasText(QByteArray(1000, 'a') + '\xFF'));
}

/// The pattern for e-mail addresses is written for speed; the plain one says what it must find.
TEST(BundleRiskScanner, FindsTheSameAddressesAsThePlainPattern) {
    const Regex plain(u"\\b[A-Z0-9._%+-]+@[A-Z0-9.-]+\\.[A-Z]{2,}\\b", Qt::CaseInsensitive);
    const QStringList pieces{u"a"_s, u"."_s, u"-"_s, u"@b.co"_s, u"中"_s, u" "_s, u"_"_s};
    constexpr int length = 5;
    for (int number = 0; number < std::pow(pieces.size(), length); ++number) {
        QString text;
        for (int rest = number, i = 0; i < length; ++i, rest /= pieces.size()) text += pieces[rest % pieces.size()];
        ASSERT_EQ(findingsIn(text).size(), plain.allIn(text).size()) << text.toStdString();
    }
}

/// A search that took more than its share of time would throw.
TEST(BundleRiskScanner, IsNotStoppedByLongTextsWithoutBlanks) {
    for (const QString& piece : {u"a"_s, u"a."_s, u"a@"_s, u"@a."_s, u"sk-"_s, u"86"_s, u"pwd:"_s, u"-"_s}) {
        EXPECT_NO_THROW(findingsIn(u"sk-pwd:a@"_s + piece.repeated(2'000'000 / piece.size()) + u"中"_s))
            << piece.toStdString();
    }
}

#include "Bundle/Build/BundleRiskScanner.h"

#include "Core/Files/Sha256.h"
#include "Core/Text/Canonical.h"
#include "Core/Text/Regex.h"
#include "Core/Text/Secrets.h"
#include "Core/Text/Utf8.h"
#include "Core/Uuid.h"

#include <QStringDecoder>

#include <algorithm>
#include <array>
#include <set>
#include <variant>

using namespace Qt::StringLiterals;

namespace {

constexpr qint64 maximumTextBytes = qint64{2} * 1024 * 1024;
constexpr std::size_t mostFindings = 100;

struct Risk {
    QString category;
    RiskFinding::Severity severity;
    QString suspicion;
    std::variant<Secrets::Kind, Regex> content;
};

/// The expressions take time and memory in proportion to the text, also where it has no blanks.
const std::vector<Risk>& risks() {
    using enum RiskFinding::Severity;
    static const std::vector<Risk> risks{
        {u"credential.api-key"_s, high, u"Possible API key or access token"_s, Secrets::Kind::apiKey},
        {u"credential.private-key"_s, high, u"Possible private key"_s, Secrets::Kind::privateKey},
        {u"credential.password"_s, warning, u"Possible password"_s, Secrets::Kind::password},
        // Finds what `\b[A-Z0-9._%+-]+@[A-Z0-9.-]+\.[A-Z]{2,}\b` finds. That one starts anew at each word of
        // "a.b.c.d…"; this one starts once, where such a run begins or the last match ended, and goes on to the first
        // word boundary.
        {u"personal.email"_s, notice, u"Possible email address"_s,
         Regex(u"(?:\\G|(?<![A-Z0-9._%+-]))(?:[A-Z0-9_]*|[.%+-]*)\\b[A-Z0-9._%+-]+@[A-Z0-9.-]+\\.[A-Z][A-Z]+\\b",
               Qt::CaseInsensitive)},
        {u"personal.phone"_s, notice, u"Possible phone number"_s,
         Regex(u"(?<!\\d)(?:\\+?86[- ]?)?1[3-9]\\d{9}(?!\\d)")},
        {u"possible-financial-or-identity-number"_s, warning, u"Potentially sensitive content"_s,
         Secrets::Kind::accountNumber},
    };
    return risks;
}

QString findingID(const QString& category, const QString& source, std::size_t matchNumber) {
    Sha256 sha;
    sha.add(u"%1|%2|%3"_s.arg(category, source, QString::number(matchNumber)).toUtf8());
    return u"risk-"_s + sha.hexDigest().first(16);
}

std::vector<RiskFinding> findingsIn(const QString& text, const QString& source, const std::optional<QString>& assetID,
                                    const StopCheck& check) {
    std::vector<RiskFinding> findings;
    for (const auto& [category, severity, suspicion, content] : risks()) {
        check();
        const auto* const expression = std::get_if<Regex>(&content);
        const std::size_t matches = expression ? expression->countIn(text, mostFindings)
                                               : Secrets::countIn(text, std::get<Secrets::Kind>(content), mostFindings);
        for (std::size_t match = 0; match < matches; ++match) {
            findings.push_back({.id = findingID(category, source, match),
                                .category = category,
                                .severity = severity,
                                .message = u"%1; content is retained unchanged."_s.arg(suspicion),
                                .assetID = assetID});
        }
    }
    return findings;
}

void keepFirstOfEachID(std::vector<RiskFinding>& findings) {
    std::set<QString, Text::Less> known;
    std::erase_if(findings, [&](const RiskFinding& finding) { return !known.insert(finding.id).second; });
}

}  // namespace

std::optional<QString> BundleRiskScanner::textIn(const InputFile& file) {
    if (file.size() > maximumTextBytes) return std::nullopt;
    // Pictures and sound tell by their first bytes that they are no text; a character may end behind these.
    std::array<char, 512> start{};
    const qint64 length = file.readAt(0, start);
    QStringDecoder decoder(QStringDecoder::Utf8);
    const QString beginning = decoder(QByteArrayView(start.data(), length));
    return decoder.hasError() ? std::nullopt : Text::fromUtf8(file.readAll(maximumTextBytes));
}

std::vector<RiskFinding> BundleRiskScanner::scan(const std::vector<TranscriptSegment>& transcript,
                                                 std::vector<TextAsset> textAssets, const StopCheck& check) {
    std::vector<RiskFinding> findings;
    for (const TranscriptSegment& segment : transcript) {
        if (!segment.isFinal) continue;
        std::ranges::move(findingsIn(segment.text, u"transcript:"_s + uuidText(segment.id), std::nullopt, check),
                          std::back_inserter(findings));
    }
    std::ranges::stable_sort(textAssets, Text::Less(), &TextAsset::assetID);
    for (const auto& [assetID, text] : textAssets) {
        std::ranges::move(findingsIn(text, u"asset:"_s + assetID, assetID, check), std::back_inserter(findings));
    }
    keepFirstOfEachID(findings);
    return findings;
}

std::vector<RiskFinding> BundleRiskScanner::mergeRiskFindings(std::vector<RiskFinding> findings) {
    std::ranges::stable_sort(findings, Text::Less(), &RiskFinding::id);
    keepFirstOfEachID(findings);
    return findings;
}

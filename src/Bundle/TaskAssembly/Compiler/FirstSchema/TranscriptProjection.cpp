#include "Bundle/TaskAssembly/Compiler/FirstSchema/TranscriptProjection.h"

#include "Bundle/TaskAssembly/Compiler/FirstSchema/RecordedNames.h"
#include "Bundle/TaskAssembly/Compiler/FirstSchema/TranscriptClauses.h"
#include "Bundle/TaskAssembly/Compiler/FirstSchema/TranscriptUtterance.h"
#include "Bundle/TaskAssembly/TranscriptIntentClassifier.h"
#include "Core/Text/Canonical.h"
#include "Core/Text/Characters.h"
#include "Core/Text/Regex.h"
#include "Core/Text/WhiteSpace.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace SemanticTaskCompiler {
namespace {

using Item = BundleTaskDocument::IntentEvidence;
using Projection = TranscriptProjection;

constexpr std::size_t maximumClauses = 72;

/// Why the task assembler chose these pieces of narration.
QStringList selectionReasons(const TranscriptUtterance& utterance) {
    QStringList reasons;
    for (const Item& item : utterance.items) {
        for (const QString& reason : item.selectionReasons) {
            if (!reason.startsWith(previousSegmentReason)) reasons.push_back(reason);
        }
    }
    reasons.removeDuplicates();
    return reasons.isEmpty() ? QStringList{u"unclassified"_s} : reasons;
}

QString transcriptEvidenceRole(const QStringList& reasons) {
    if (std::ranges::any_of(
            reasons, [](const QString& reason) { return fromRawValue<TranscriptIntentReason>(reason).has_value(); })) {
        return u"intent-bearing"_s;
    }
    return reasons.contains(u"adjacent-to-intent") ? u"adjacent-context"_s : u"unclassified-context"_s;
}

/// Projects one utterance after the other: an idea for a product may go on in the next one.
class Projector {
  public:
    explicit Projector(std::vector<QString> names) : names_(std::move(names)) {
        std::ranges::stable_sort(names_, std::greater(), Text::characterCount);
    }

    void add(const TranscriptUtterance& utterance) {
        const QStringList reasons = selectionReasons(utterance);
        const QString role = transcriptEvidenceRole(reasons);
        const bool isBound = utterance.items.size() > 1;
        const QStringList clauses = isBound ? QStringList{utterance.text()} : splitTranscriptClauses(utterance.text());
        const bool continuesIdea = followsIdea_ && role != u"intent-bearing";
        followsIdea_ = false;

        std::vector<std::pair<qsizetype, QString>> kept;
        std::map<QString, int> excluded;
        for (qsizetype i = 0; i < clauses.size(); ++i) {
            const QString clause = sanitizeProjectedClause(clauses[i]);
            const ClauseDisposition disposition =
                dispositionHere(clause, continuesIdea, projection.clauses.size() + kept.size());
            if (disposition == ClauseDisposition::reusable) {
                kept.emplace_back(i + 1, redacted(clause));
            } else {
                ++excluded[rawValue(disposition)];
            }
            if (disposition == ClauseDisposition::productBrainstorm) followsIdea_ = true;
        }

        const QString locale = normalizedLocaleIdentifier(utterance.items.front().localeIdentifier);
        const QString kind = u"user-transcript;role="_s + role + u";locale="_s + locale + u";projection="_s +
                             (isBound ? u"bound-utterance"_s : u"clause"_s);
        const QString origin = u"Locale: "_s + locale + u". Selection roles: "_s + reasons.join(u", ") +
                               u". Evidence role: "_s + role + u". Source segments (ordered): "_s +
                               utterance.sourceRefs().join(u", ") + u". Projected reusable clause: "_s;
        const bool isWhole = clauses.size() == 1 && kept.size() == 1;
        for (const auto& [number, clause] : kept) {
            const QString ref =
                isWhole ? utterance.ref() : utterance.ref() + u":clause:%1"_s.arg(number, 3, 10, QChar(u'0'));
            projection.evidence.push_back({ref, kind, origin + clause});
            projection.clauses.push_back({ref, clause});
        }
        if (!excluded.empty()) projection.evidence.push_back(audit(utterance.ref(), excluded));
    }

    Projection projection;

  private:
    static ClauseDisposition dispositionHere(const QString& clause, bool continuesIdea, std::size_t keptSoFar) {
        static const Regex plugin(
            u"(?:插件|扩展|悬浮|智能鼠标|鼠标\\s*hold|指哪.{0,12}调用|挂.{0,12}知识库)"
            u"|\\b(?:plugin|extension|floating tool|smart mouse)\\b",
            Qt::CaseInsensitive);
        const ClauseDisposition disposition = clauseDisposition(clause);
        if (disposition != ClauseDisposition::reusable) return disposition;
        if (continuesIdea && plugin.isIn(clause)) return ClauseDisposition::productBrainstorm;
        return keptSoFar < maximumClauses ? ClauseDisposition::reusable : ClauseDisposition::incompleteFragment;
    }

    QString redacted(QString clause) const {
        for (const QString& name : names_) {
            if (Text::hasMoreCharactersThan(name, 1)) {
                clause.replace(name, u"<historical-target>"_s, Qt::CaseInsensitive);
            }
        }
        return clause;
    }

    /// Tells how much was left out, and nothing of it.
    static Input::Evidence audit(const QString& ref, const std::map<QString, int>& excluded) {
        QStringList counts;
        for (const auto& [disposition, count] : excluded) counts.push_back(disposition + u'=' + QString::number(count));
        return {ref + u":projection-audit"_s, u"deterministic-projection-audit"_s,
                u"Clause projection excluded non-task material without exposing its text. Counts: "_s +
                    counts.join(u", ") + u". Source segment: "_s + ref +
                    u". This audit record cannot define the objective or workflow."_s};
    }

    std::vector<QString> names_;  // long ones first
    bool followsIdea_ = false;
};

bool isStopWord(const QString& name) {
    static const QStringList words{
        u"这个人"_s, u"那个人"_s, u"某个人"_s, u"这个群"_s, u"那个群"_s, u"对方"_s, u"用户"_s, u"联系人"_s, u"收件人"_s,
        u"同事"_s,   u"负责人"_s, u"客户"_s,   u"他"_s,     u"她"_s,     u"我的"_s, u"你的"_s, u"他的"_s,   u"她的"_s,
        u"它的"_s,   u"我们"_s,   u"你们"_s,   u"他们"_s,   u"这个"_s,   u"那个"_s, u"某个"_s, u"一位"_s,   u"一个"_s};
    static const Regex pronoun(u"^(?:我|你|他|她|它)(?:们|的)?$", Qt::CaseInsensitive);
    return words.contains(name) || pronoun.isIn(name);
}

}  // namespace

Projection projectTranscriptEvidence(const std::vector<Item>& narration,
                                     const std::vector<QString>& historicalTargetTokens) {
    Projector projector(historicalTargetTokens);
    for (const TranscriptUtterance& utterance : transcriptUtterances(narration)) projector.add(utterance);
    projector.projection.prefersSimplifiedChinese = std::ranges::any_of(
        narration, [](const Item& item) { return item.localeIdentifier.startsWith(u"zh", Qt::CaseInsensitive); });
    return std::move(projector.projection);
}

std::vector<QString> transcriptHistoricalTargetTokens(const std::vector<Item>& narration) {
    static const Regex fillers(u"(?:嗯|呃|啊|嘛|呢)+$");
    QStringList texts;
    for (const Item& item : narration) texts.push_back(item.text);
    std::vector<QString> tokens;
    for (const QString& name : spokenTargetNames(texts.join(u'\n'))) {
        const QString token = fillers.replaceIn(name, u"");
        if (Text::hasMoreCharactersThan(token, 1) && !isStopWord(token)) tokens.push_back(token);
    }
    return Text::withoutRepeats(tokens);
}

}  // namespace SemanticTaskCompiler

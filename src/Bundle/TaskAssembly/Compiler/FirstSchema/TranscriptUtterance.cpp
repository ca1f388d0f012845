#include "Bundle/TaskAssembly/Compiler/FirstSchema/TranscriptUtterance.h"

#include "Bundle/TaskAssembly/Compiler/FirstSchema/TranscriptClauses.h"
#include "Bundle/TaskAssembly/TranscriptIntentClassifier.h"
#include "Core/Text/Characters.h"
#include "Core/Text/Regex.h"
#include "Core/Uuid.h"

#include <algorithm>
#include <span>

using namespace Qt::StringLiterals;

namespace SemanticTaskCompiler {
namespace {

using Item = BundleTaskDocument::IntentEvidence;

bool follows(const Item& next, const Item& previous) {
    // Not as integers: a stored document may hold any.
    const double pause = static_cast<double>(next.startMs) - static_cast<double>(previous.endMs);
    return std::ranges::count(next.selectionReasons, previousSegmentReason + uuidText(previous.segmentID)) > 0 &&
           normalizedLocaleIdentifier(next.localeIdentifier) == normalizedLocaleIdentifier(previous.localeIdentifier) &&
           previous.endMs >= previous.startMs && next.endMs >= next.startMs && pause >= -250 && pause <= 2000;
}

bool connected(std::span<const Item> items) {
    qsizetype length = 0;
    for (const Item& item : items) {
        length += Text::characterCount(item.text);
        if (clauseDisposition(item.text) != ClauseDisposition::reusable) return false;
    }
    for (std::size_t i = 1; i < items.size(); ++i) {
        if (!follows(items[i], items[i - 1])) return false;
    }
    return length <= 400;
}

/// How many of the items, from the first one on, are one utterance.
std::size_t utteranceLength(std::span<const Item> items) {
    static const Regex condition(u"^(?:如果|假如|若|当).{1,100}(?:已有|已经有|有内容).{0,30}(?:的话|时|内容|了)$",
                                 Qt::CaseInsensitive);
    static const Regex keep(u"(?:不要|不用|不能).{0,12}(?:动|改|覆盖|删除)|(?:保留|保持).{0,20}(?:原|已有|不变)",
                            Qt::CaseInsensitive);
    static const Regex handOver(u"^(?:请|帮我|你要|你需要|需要你|只要).{0,12}(?:把|将).{1,80}(?:在|到|给|的)$",
                                Qt::CaseInsensitive);
    static const Regex action(u"(?:复制|粘贴|合并|填入|填写|添加|补充|放入|移动|保留)", Qt::CaseInsensitive);
    static const Regex scope(u"^(?:剩余|其他|每个|每一|各个|这些|这一|所有).{0,60}(?:里面|中|里|下面|这一列)$",
                             Qt::CaseInsensitive);
    const auto instructs = [](const QString& text) {
        return TranscriptIntentClassifier::hasExplicitInstruction(text) && action.isIn(text);
    };
    if (items.size() < 2 || !connected(items.first(2))) return 1;
    const QString current = sanitizeProjectedClause(items[0].text);
    const QString next = sanitizeProjectedClause(items[1].text);
    if (condition.isIn(current) && keep.isIn(next) &&
        TranscriptIntentClassifier::reasons(next).contains(TranscriptIntentReason::constraint)) {
        return 2;
    }
    if (!handOver.isIn(current)) return 1;
    if (instructs(next)) return 2;
    return items.size() > 2 && connected(items.first(3)) && scope.isIn(next) && instructs(items[2].text) ? 3 : 1;
}

}  // namespace

QString TranscriptUtterance::text() const {
    QStringList texts;
    for (const Item& item : items) texts.push_back(item.text);
    return texts.join(u'，');
}

QString TranscriptUtterance::ref() const {
    const QString first = sourceRefs().front();
    return items.size() == 1 ? first : first + u":utterance:"_s + uuidText(items.back().segmentID);
}

QStringList TranscriptUtterance::sourceRefs() const {
    QStringList refs;
    for (const Item& item : items) refs.push_back(u"transcript.jsonl#segment:"_s + uuidText(item.segmentID));
    return refs;
}

std::vector<TranscriptUtterance> transcriptUtterances(const std::vector<Item>& narration) {
    std::vector<TranscriptUtterance> utterances;
    for (std::span<const Item> rest = narration; !rest.empty();) {
        const auto items = rest.first(utteranceLength(rest));
        utterances.push_back({{items.begin(), items.end()}});
        rest = rest.subspan(items.size());
    }
    return utterances;
}

QString normalizedLocaleIdentifier(const QString& identifier) {
    static const Regex others(u"[^A-Za-z0-9_.-]");
    const QString kept = others.replaceIn(identifier, u"").left(32);
    return kept.isEmpty() ? u"undetermined"_s : kept;
}

}  // namespace SemanticTaskCompiler

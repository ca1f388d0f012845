#include "Bundle/TaskAssembly/Compiler/RecordingSummaryTexts.h"

#include "Core/Text/AppText.h"

#include <algorithm>
#include <array>

using namespace Qt::StringLiterals;

namespace {

struct Labels {
    QString inputs;
    QString completionCriteria;
    QString unknowns;
    QString beforeItem;
    QString betweenItems;
};

const Labels chinese{u"输入："_s, u"完成："_s, u"待明确："_s, u"\n• "_s, {}};
const Labels english{u"Inputs:"_s, u"Done when:"_s, u"Still open:"_s, u"\n• "_s, {}};
/// As drafts were worded before, in either language.
const Labels old{u"输入："_s, u"完成："_s, u"待明确："_s, {}, u"；"_s};

QString worded(const RecordingSummary& summary, const Labels& labels) {
    QStringList paragraphs{summary.objective.text};
    const auto add = [&](const QString& label, const std::vector<RecordingSummary::Claim>& claims) {
        QStringList items;
        for (const auto& claim : claims) items.push_back(labels.beforeItem + claim.text);
        if (!items.isEmpty()) paragraphs.push_back(label + items.join(labels.betweenItems));
    };
    add(labels.inputs, summary.inputs);
    add(labels.completionCriteria, summary.completionCriteria);
    add(labels.unknowns, summary.unknowns);
    return paragraphs.join(u"\n\n"_s);
}

}  // namespace

QString RecordingSummaryTexts::taskInstruction(const RecordingSummary& summary) {
    return worded(summary, AppText::usesChinese() ? chinese : english);
}

bool RecordingSummaryTexts::isTaskInstruction(const QString& text, const RecordingSummary& summary) {
    return std::ranges::any_of(std::array{&chinese, &english, &old},
                               [&](const Labels* labels) { return text == worded(summary, *labels); });
}

QString RecordingSummaryTexts::workflow(const RecordingSummary& summary) {
    QStringList steps;
    for (const auto& step : summary.workflow) {
        steps.push_back(QString::number(steps.size() + 1) + u". "_s + step.label + u'\n' + step.instruction);
    }
    return steps.join(u"\n\n"_s);
}

#include "Bundle/TaskAssembly/Compiler/FirstSchema/RelationSelfCheck.h"

#include "Bundle/TaskAssembly/Compiler/FirstSchema/SemanticHint.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace SemanticTaskCompiler {
namespace {

struct Line {
    QStringList hintTypes;  ///< two names of one relation
    QString chinese;
    QString english;
};

const std::vector<Line>& relationLines() {
    static const std::vector<Line> lines{
        {{u"candidate-pool-priority"_s, u"candidate-pool-before-priority-subset"_s},
         u"先写红点/未读的广候选池，再明确写 @我/直接提及是优先子集；可以拆成两个有序步骤，"
         u"但不能把两者当同义词。"_s,
         u"State the broad unread/red-dot candidate pool before the @/direct-mention priority subset; two "
         u"ordered steps are allowed, but the signals are not synonyms."_s},
        {{u"paired-decision-questions"_s, u"ai-whether-and-how"_s},
         u"同一个 AI 判断步骤必须同时保留“是否需要回复”和“应该如何回复”，不能预设第一问已经成立。"_s,
         u"Keep both whether a reply is needed and how to reply in the same AI decision step; do not "
         u"assume the first answer."_s},
        {{u"conversation-context-window"_s, u"sufficient-conversation-context"_s},
         u"workflow 指令必须明确写“足以理解前因后果”、“完整/必要上下文”或“不要只取最后一句”；"
         u"只写“相关上下文”不够。"_s,
         u"A workflow instruction must explicitly require enough context to understand cause and effect, "
         u"complete/necessary context, or more than the final line; merely saying relevant context is "
         u"insufficient."_s},
        {{u"review-dimensions"_s, u"review-ai-draft-dimensions"_s},
         u"同一个审阅步骤要明确核对事实、语气/措辞、目标对象和用户个人沟通习惯。"_s,
         u"One review step must explicitly check facts, tone/wording, intended recipient or object, and "
         u"the user's communication habits."_s},
        {{u"action-flow-round-trip"_s, u"source-analysis-source-round-trip"_s},
         u"保持来源提取→交给个人 AI 分析→人工审阅→粘贴回原输入位置的顺序，并在最终发送前停下等待确认。"_s,
         u"Keep source extraction -> personal-AI analysis -> human review -> paste back to the original "
         u"input location in order, then stop before final send for confirmation."_s},
        {{u"personal-knowledge-base-ai"_s},
         u"AI 分析步骤必须明确使用带用户个人知识库的 AI，不能简化成通用 AI。"_s,
         u"The AI-analysis step must explicitly use the AI connected to the user's personal knowledge "
         u"base, not a generic AI."_s},
        {{u"exactly-one-new-instance"_s},
         u"objective 必须明确只完成一个全新合格实例，不得扩展成“对每个”、“处理所有”或批量执行。"_s,
         u"The objective must complete exactly one new eligible instance, never every, all, or multiple "
         u"instances."_s}};
    return lines;
}

}  // namespace

QString relationOutputSelfCheck(const Input& input, OutputLanguage language) {
    const bool inChinese = language == OutputLanguage::simplifiedChinese;
    QStringList types;
    std::optional<QString> application;
    for (const Input::Evidence& item : input.evidence) {
        if (!isHint(item)) continue;
        types.push_back(hintType(item.kind).value_or(QString()));
        if (!application && types.back() == u"source-application-scope") {
            application = hintAttribute(u"application"_s, item.kind);
        }
    }
    QStringList check{inChinese ? u"FINAL_OUTPUT_SELF_CHECK（输出前逐项自检）："_s : u"FINAL_OUTPUT_SELF_CHECK:"_s};
    for (const Line& line : relationLines()) {
        if (std::ranges::any_of(line.hintTypes, [&](const QString& type) { return types.contains(type); })) {
            check.push_back(u"- "_s + (inChinese ? line.chinese : line.english));
        }
    }
    if (application) {
        check.push_back(inChinese ? u"- 从“"_s + *application +
                                        u"”选择一个新实例、提取上下文并粘贴回原输入位置；不要改成其他应用。"_s
                                  : u"- Select the new instance, extract context, and return the draft within "_s +
                                        *application + u"; do not substitute another application."_s);
    }
    return check.size() == 1 ? QString() : check.join(u'\n');
}

}  // namespace SemanticTaskCompiler

#include "Bundle/TaskAssembly/TranscriptIntentClassifier.h"

#include "Bundle/TaskAssembly/WorkStep.h"
#include "Core/Text/Folding.h"
#include "Core/Text/Regex.h"
#include "Core/Text/WhiteSpace.h"

#include <QStringList>

#include <algorithm>
#include <vector>

namespace {

using Reason = TranscriptIntentReason;

/// One clause in small letters and ordinary width.
struct Clause {
    QString text;
    QString core;  ///< without "then", "first" and fillers at its start
};

bool saysYouNeedTo(const QString& core) {
    static const Regex lead(u"^你(?:需要|要)(?!是|的|不要|吗)");
    return lead.isIn(core);
}

bool startsWithRequest(const QString& core) {
    static const Regex lead(u"^(?:请(?!问)|麻烦|帮我|替我|给我)");
    return lead.isIn(core) || saysYouNeedTo(core);
}

bool asksToLeaveUnchanged(const QString& text) {
    static const Regex pattern(
        u"(?:^|你|其他|其它|剩下|其余|这|那).{0,18}(?:不用|不必|无需)(?:再|去|给它|给他|给她)?"
        u"(?:动|改|修改|变动|调整|处理)"
        u"|\\b(?:leave .{0,24} unchanged|you (?:do not|don't) need to (?:change|touch|edit))\\b");
    return pattern.isIn(text);
}

/// "复制过了" reports. "请复制好了" asks, and so does "把这一列复制了", but not "把这一列复制好了".
bool reportsFinishedCopying(const QString& core) {
    static const Regex copied(u"(?:复制|合并).{0,24}(?:过了|好了|完了|了)(?:一下|一遍)?$");
    static const Regex namesObjectFirst(u"^(?:把|将)");
    static const Regex clearlyFinished(u"(?:过了|好了|完了)(?:一下|一遍)?$");
    return copied.isIn(core) && !startsWithRequest(core) &&
           (!namesObjectFirst.isIn(core) || clearlyFinished.isIn(core));
}

bool isNonDirectiveReport(const QString& core) {
    static const Regex pastOrOngoing(
        u"^(?:我|我们)(?:刚才|刚刚|之前|先前|已经|正在|现在正在)|^(?:已经|刚才已经)"
        u"|^(?:i|we) (?:already|just|previously|have already|had already)\\b");
    static const Regex whatTheScreenSays(
        u"^(?:这个|那个)?(?:按钮|菜单|提示|页面|界面|文案|标签|屏幕|这里|那里|它).{0,24}"
        u"(?:写着|显示|写的是|叫做|叫|文字是|内容是|上写|标着)"
        u"|^(?:the )?(?:button|menu|label|screen|page|message)\\b.{0,32}\\b(?:says|reads|shows|is called)\\b");
    static const Regex looseIdea(
        u"^(?:我(?:只是)?(?:随便)?(?:想想|随想|在想)|随便想想|只是随想|脑暴|有个想法|要是有个|如果有个)"
        u"|^(?:just brainstorming|a random thought|i was just thinking)\\b");
    static const Regex questionAboutCopying(
        u"^(?:复制|合并)(?:的)?(?:功能|操作|按钮|命令|快捷键|键位|方法|用法|步骤|含义|意思|是什么|就是|是指|可以"
        u"|支持|通常|过来的)|^请问"
        u"|^(?:(?:first|then|finally|next)\\s+)?(?:copy|merge)\\s+(?:(?:keyboard\\s+)?shortcuts?\\b|methods?\\b"
        u"|usage\\b|meaning\\b|definition\\b|function\\b|command\\b|button\\b|operation\\b|tutorial\\b|is\\b|means\\b"
        u"|refers to\\b)");
    return pastOrOngoing.isIn(core) || whatTheScreenSays.isIn(core) || looseIdea.isIn(core) ||
           reportsFinishedCopying(core) || questionAboutCopying.isIn(core);
}

/// A condition that does not say what to do when it is met.
bool isConditionalBackground(const QString& core) {
    static const Regex condition(u"^(?:如果|假如|要是|一旦|if\\b|when\\b)");
    static const Regex whatToDo(
        u"(?:就|则|你要|你需要|不要|不用).{0,40}(?:复制|合并|动|改|回复|检查|处理|更新|发送|保留)"
        u"|\\bthen\\s+(?:copy|merge|check|update|reply|send|do not|don't)\\b");
    return condition.isIn(core) && !whatToDo.isIn(core);
}

bool isExplicitInstruction(const QString& core) {
    static const Regex commandOrProhibition(u"^(?:你(?:来|去|先|再|就|把|将)|去(?:给|把)|把|将|不要|别|禁止)");
    static const Regex wishForTheListener(u"^(?:我(?:想|希望|要)(?:让)?你|需要你)");
    static const Regex actionFirst(
        u"^(?:复制|合并|打开|选择|检查|查找|搜索|更新|同步|写入|回复|发送|完成|制作|创建|导出|保存)"
        u"(?!功能|操作|按钮|命令|就是|是指|可以|支持|通常|过来的|过了|好了|完了|了)");
    static const Regex consequence(
        u"(?:就|则)(?:先|再|去|把|给|直接|结合|根据|按)?.{0,40}"
        u"(?:复制|合并|回复|检查|处理|更新|发送|不要|不用|保留)");
    static const Regex englishImperative(
        u"^(?:(?:first|then|finally|next)\\s+)?(?:please\\b|help me\\b|you (?:need to|should|must)\\b|do not\\b"
        u"|don't\\b|copy\\b|merge\\b|open\\b|select\\b|check\\b|search\\b|update\\b|sync\\b|write\\b|reply\\b|send\\b"
        u"|create\\b|save\\b)");
    return asksToLeaveUnchanged(core) || startsWithRequest(core) || commandOrProhibition.isIn(core) ||
           wishForTheListener.isIn(core) || actionFirst.isIn(core) || consequence.isIn(core) ||
           englishImperative.isIn(core);
}

/// "打开得好慢" begins as "打开邮件" does.
bool isComplaint(const QString& core) {
    static const Regex pattern(u"(?:慢|卡|不了|不开|不动|不出来)[了啊呀]?$");
    return pattern.isIn(core);
}

/// The clauses that may carry intent.
std::vector<Clause> directiveClauses(const QString& text) {
    static const Regex separators(u"[。!?;,\\n]");  // the full-width ones are ordinary ones by then
    static const Regex connectives(u"^(?:(?:然后|接着|随后|再然后|最后|接下来|那么|那|先|再|就|嗯|呃|啊)\\s*)+");
    std::vector<Clause> clauses;
    const QString folded = Text::foldCase(Text::foldWidth(text));
    for (const QString& piece : separators.replaceIn(folded, u"\n").split(u'\n')) {
        const QString clause = Text::trimmed(piece);
        const QString core = connectives.replaceIn(clause, {});
        if (!clause.isEmpty() && !isNonDirectiveReport(core) && !isConditionalBackground(core)) {
            clauses.push_back({clause, core});
        }
    }
    return clauses;
}

}  // namespace

std::set<TranscriptIntentReason> TranscriptIntentClassifier::reasons(const QString& text) {
    // Found inside words too: Chinese has no blanks between them.
    static const std::pair<Reason, Regex> keywords[] = {
        {Reason::goal, Regex(u"目标|目的|为了|任务|这次要|skill|goal|objective|so that")},
        {Reason::request, Regex(u"我要|我想|我希望|需要|帮我|请|发给|交给|i want|i need|please|help me")},
        {Reason::futureDelegation, Regex(u"接下来|以后|下次|后面|你来|替我|代替|next|from now on|in the future")},
        {Reason::constraint, Regex(u"不要|不能|必须|应该|一定要|只要|注意|do not|don't|must|should|only")},
        {Reason::completion, Regex(u"完成|成功|验收|结果|做到|finish|complete|acceptance|result")},
        {Reason::delegatedAction, Regex(u"评论|回复|更新|同步|查找|搜索|写入|发送|复制|合并"
                                        u"|comment|reply|update|sync|search|write|send|copy|merge")},
        {Reason::procedure, Regex(u"先|然后|再|最后|步骤|流程|first|then|finally|workflow")},
    };
    std::set<Reason> found;
    for (const auto& [clause, core] : directiveClauses(text)) {
        const bool instructs = isExplicitInstruction(core);
        for (const auto& [reason, words] : keywords) {
            if (words.isIn(clause) && (instructs || reason != Reason::delegatedAction)) found.insert(reason);
        }
        if (asksToLeaveUnchanged(clause)) found.insert(Reason::constraint);
        if (saysYouNeedTo(core)) found.insert(Reason::request);
    }
    return found;
}

bool TranscriptIntentClassifier::hasExplicitInstruction(const QString& text) {
    return std::ranges::any_of(directiveClauses(text),
                               [](const Clause& clause) { return isExplicitInstruction(clause.core); });
}

bool TranscriptIntentClassifier::tellsWhatIsDone(const QString& text) {
    return std::ranges::any_of(directiveClauses(text), [](const Clause& clause) {
        return namesWorkStep(clause.core) || (isExplicitInstruction(clause.core) && !isComplaint(clause.core));
    });
}

#include "Bundle/TaskAssembly/Compiler/FirstSchema/TranscriptClauses.h"

#include "Core/Text/Characters.h"
#include "Core/Text/CodePoints.h"
#include "Core/Text/Regex.h"
#include "Core/Text/WhiteSpace.h"

#include <algorithm>
#include <ranges>

using namespace Qt::StringLiterals;

namespace SemanticTaskCompiler {
namespace {

constexpr QChar clauseMark = u'␞';

/// "Then" and the like start a clause of their own.
QString markConnectives(QString text) {
    static const Regex connective(u"(然后|接着|随后|再然后|能不能有一个|能否有一个|可不可以有一个|是不是可以有一个)");
    for (const RegexMatch& match : connective.allIn(text) | std::views::reverse) {
        text.insert(match.range().start, clauseMark);
    }
    return text;
}

bool hasContent(const QString& text) {
    return Text::hasMoreCharactersThan(text, 1) && std::ranges::any_of(text.toUcs4(), Text::isAlphanumeric);
}

}  // namespace

QStringList splitTranscriptClauses(const QString& narration) {
    static const Regex whiteSpace(u"\\s+");
    const QString text = Text::trimmed(whiteSpace.replaceIn(narration, u" "));
    const QString separators =
        u"。！？!?；;\n"_s + clauseMark + (Text::hasMoreCharactersThan(text, 31) ? u"，,"_s : QString());
    QStringList clauses(QString{});
    for (const QChar character : markConnectives(text)) {
        if (separators.contains(character)) {
            clauses.push_back({});
        } else {
            clauses.back() += character;
        }
    }
    for (QString& clause : clauses) clause = Text::trimmed(clause);
    clauses.removeAll(QString());
    return clauses;
}

QString sanitizeProjectedClause(const QString& clause) {
    static const Regex opening(u"^(?:(?:OK|ok)\\s*)?(?:然后|接着|随后|再然后)?[呢呃嗯啊\\s，,、]*");
    static const Regex announcement(u"^我现在(?:就)?(?:跟|对).{1,16}?(?:说|讲)(?:嘛|一下)?\\s*");
    const QString rest = Text::trimmed(opening.replaceIn(clause, u""));
    return Text::trimmed(announcement.replaceIn(rest, u""));
}

ClauseDisposition clauseDisposition(const QString& clause) {
    static const Regex request(
        u"(?:请|帮我|替我|需要你|接下来).{0,18}(?:完成|开发|制作|实现|构建|处理|检查|回复|写|做)"
        u"|\\b(?:please|help me|build|implement|create)\\b",
        Qt::CaseInsensitive);
    static const Regex captureNarration(
        u"(?:现在|正在|接着).{0,16}(?:录音|录屏|录制|录我的屏幕)|(?:录音|录屏|录制).{0,12}(?:中|嘛|是吧)"
        u"|\\b(?:recording|screen capture).{0,24}(?:now|in progress)\\b",
        Qt::CaseInsensitive);
    static const Regex productIdea(
        u"(?:插件|扩展|工具|功能|智能鼠标|悬浮).{0,30}(?:点子|想法|能不能|能否|可不可以|是不是可以|不错)"
        u"|(?:点子|想法|能不能|能否|可不可以|是不是可以).{0,30}(?:插件|扩展|工具|功能|鼠标|悬浮)"
        u"|\\b(?:could there be|what if|idea for).{0,32}(?:plugin|extension|tool|feature)\\b",
        Qt::CaseInsensitive);
    static const Regex taskAction(
        u"(?:检查|处理|查找|找到|截图|截取|复制|粘贴|提炼|分析|判断|询问|回复|审阅|看一遍|核对|放回|输入框"
        u"|发送|提交|开发|制作|实现)"
        u"|\\b(?:check|find|capture|copy|paste|extract|analy|judge|ask|reply|review|send|submit|build"
        u"|implement)",
        Qt::CaseInsensitive);
    static const Regex asideOpening(u"^(?:我跟你一样|我也会有的时候|突然有个点|很不错|挺好的|对对|是吧|这个点子不错)",
                                    Qt::CaseInsensitive);
    static const Regex ideaPraise(
        u"(?:点子|想法).{0,20}(?:不错|很好|赶紧|做一做|实现)"
        u"|(?:赶紧).{0,12}(?:做一做|实现).{0,12}(?:点子|想法)|\\b(?:great idea|build that idea)\\b",
        Qt::CaseInsensitive);
    static const Regex bareFragment(u"^(?:我现在|录啊|我就直接|然后问)$", Qt::CaseInsensitive);
    static const Regex danglingEnding(
        u"(?:然后问|然后(?:我|他|她)?就(?:直接)?|(?:里面|其中|这里|那里)(?:找|看|放)|(?:假设|比如"
        u"|例如).{0,8})$",
        Qt::CaseInsensitive);
    const QString text = Text::trimmed(clause);
    if (!hasContent(text)) return ClauseDisposition::incompleteFragment;
    if (!request.isIn(text)) {
        if (captureNarration.isIn(text)) return ClauseDisposition::captureNarration;
        if (productIdea.isIn(text)) return ClauseDisposition::productBrainstorm;
        if (asideOpening.isIn(text) && !taskAction.isIn(text)) return ClauseDisposition::conversationalAside;
        if (ideaPraise.isIn(text)) return ClauseDisposition::productBrainstorm;
        if (danglingEnding.isIn(text)) return ClauseDisposition::incompleteFragment;
    }
    return bareFragment.isIn(text) ? ClauseDisposition::incompleteFragment : ClauseDisposition::reusable;
}

}  // namespace SemanticTaskCompiler

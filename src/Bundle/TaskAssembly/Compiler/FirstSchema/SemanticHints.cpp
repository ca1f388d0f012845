#include "Bundle/TaskAssembly/Compiler/FirstSchema/SemanticHints.h"

#include "Bundle/TaskAssembly/Compiler/FirstSchema/DetectedRoundTrip.h"
#include "Bundle/TaskAssembly/Compiler/FirstSchema/SemanticHint.h"
#include "Core/Text/Canonical.h"
#include "Core/Text/Regex.h"

using namespace Qt::StringLiterals;

namespace SemanticTaskCompiler {
namespace {

using Refs = std::vector<QString>;

Refs joined(std::initializer_list<Refs> lists) {
    Refs all;
    for (const Refs& refs : lists) all.insert(all.end(), refs.begin(), refs.end());
    return Text::withoutRepeats(all);
}

/// The clauses that speak of each subject.
struct Signals {
    Refs pool, mention, whether, how, context, assistant, knowledgeBase, review;

    explicit Signals(const std::vector<TranscriptProjection::Clause>& clauses) {
        static const auto pattern = [](QStringView text) { return Regex(text, Qt::CaseInsensitive); };
        static const std::vector<std::pair<Refs Signals::*, Regex>> patterns{
            {&Signals::pool,
             pattern(u"(?:红点|未读|待处理|消息列表|收件箱)|\\b(?:red[ -]?dot|unread|inbox|pending conversation)\\b")},
            {&Signals::mention, pattern(u"(?:@|艾特|提及|被点名)|\\b(?:mention|mentioned)\\b")},
            {&Signals::whether, pattern(u"(?:要不要|是否|需不需要|该不该)|\\b(?:whether|need to|should)\\b")},
            {&Signals::how, pattern(u"(?:怎么|如何|怎样)|\\b(?:how to|what to)\\b")},
            {&Signals::context,
             pattern(u"(?:上下文|前因后果|聊天对话|对话片段|聊天片段|前后消息|截图|截取).{0,28}(?:信息|提炼|分析|判断"
                     u"|回复)?|\\b(?:conversation context|surrounding messages|preceding|following|screenshot)\\b")},
            {&Signals::assistant, pattern(u"(?:AI|人工智能|大模型|个人助手|智能助手)|\\b(?:AI|assistant|model)\\b")},
            {&Signals::knowledgeBase, pattern(u"(?:笔记大宝典|个人知识库|我的知识库|用户知识库|带有.{0,8}知识库)"
                                              u"|\\b(?:personal|user).{0,16}knowledge base\\b")},
            {&Signals::review, pattern(u"(?:看一遍|审阅|审核|检查建议|核对建议|复核)"
                                       u"|\\b(?:review|check the draft|check the suggestion)\\b")}};
        for (const auto& [ref, text] : clauses) {
            for (const auto& [refs, signal] : patterns) {
                if (signal.isIn(text)) (this->*refs).push_back(ref);
            }
        }
    }
};

class HintWriter {
  public:
    explicit HintWriter(bool inChinese) : inChinese_(inChinese) {}

    void add(const QString& type, const QString& chinese, const QString& english, Refs sources,
             const QString& attributes = {}) {
        if (sources.size() > 16) sources.resize(16);
        hints.push_back({u"task.json#semantic-hint:"_s + type, hintKind + u"type="_s + type + attributes,
                         (inChinese_ ? chinese : english) + u" Source refs（来源引用）: "_s +
                             QStringList(sources.begin(), sources.end()).join(u", "_s) +
                             u". This relation is a deterministic projection, not new task authority."_s});
    }

    std::vector<Input::Evidence> hints;

  private:
    bool inChinese_;
};

void addConversationHints(HintWriter& writer, const Signals& clauses) {
    const auto& [pool, mention, whether, how, context, assistant, knowledgeBase, review] = clauses;
    if (!pool.empty() && !mention.empty()) {
        writer.add(u"candidate-pool-priority"_s,
                   u"语义契约：广泛的红点/未读集合是候选池；@、艾特或明确提及是其中更窄的优先条件。必须分开表达，"
                   u"不能把两者写成同义条件或二选一。"_s,
                   u"Semantic contract: the broad unread/red-dot set is the candidate pool, while an explicit "
                   u"mention is a narrower priority condition. Keep them distinct rather than treating them as "
                   u"synonyms or alternatives."_s,
                   joined({pool, mention}));
    }
    if (!whether.empty() && !how.empty()) {
        writer.add(u"paired-decision-questions"_s,
                   u"语义契约：这是成对决策，必须同时让个人 AI 判断“是否需要行动”和“应该如何行动”；不能预先替 AI "
                   u"决定第一问。"_s,
                   u"Semantic contract: preserve the paired decision questions—ask the personal AI both whether "
                   u"action is needed and how it should be done; do not decide the first question in advance."_s,
                   joined({whether, how}));
    }
    if (!context.empty() && !(whether.empty() && how.empty() && mention.empty())) {
        writer.add(u"conversation-context-window"_s,
                   u"语义契约：交给 AI 的输入应包含足以理解前因后果的对话上下文，而不是只取最后一句；"
                   u"只保留完成判断和起草所必需的范围。"_s,
                   u"Semantic contract: give the AI enough surrounding conversation to understand cause and effect, "
                   u"not only the final sentence, while keeping the window limited to what judgment and drafting "
                   u"require."_s,
                   joined({context, whether, how}));
    }
    if (!assistant.empty() && !knowledgeBase.empty()) {
        writer.add(u"personal-knowledge-base-ai"_s,
                   u"语义契约：分析与起草必须交给带用户个人知识库的 AI；不能简化成不带个人知识的通用 AI。"_s,
                   u"Semantic contract: analysis and drafting must use the AI connected to the user's personal "
                   u"knowledge base, not a generic AI with the personal-knowledge context removed."_s,
                   joined({assistant, knowledgeBase}));
    }
    if (!assistant.empty() && !review.empty()) {
        writer.add(u"review-dimensions"_s,
                   u"语义契约：使用 AI 建议前必须进行可执行的人工审阅，至少核对事实准确性、语气、目标对象，"
                   u"以及是否符合用户的沟通习惯。"_s,
                   u"Semantic contract: before using the AI suggestion, make review operational by checking factual "
                   u"accuracy, tone, intended recipient, and fit with the user's communication habits."_s,
                   joined({assistant, review}));
    }
}

void addRoundTripHints(HintWriter& writer, const Signals& clauses, const DetectedRoundTrip& roundTrip) {
    const QString type = u"action-flow-round-trip"_s;
    const Refs sources = joined({roundTrip.stepRefs, clauses.assistant, clauses.whether, clauses.how, clauses.review});
    if (!clauses.assistant.empty() && !(clauses.whether.empty() && clauses.how.empty()) && !clauses.review.empty()) {
        writer.add(
            type,
            u"语义契约（"_s + fullRoundTrip +
                u"）：动作序列表示从来源应用提取必要上下文，交给个人 AI 分析/起草，人工审阅结果，"
                u"再把草稿放回来源应用的正确输入位置；不得把中间 AI 传递误写成最终对外发送。"_s,
            u"Semantic contract ("_s + fullRoundTrip +
                u"): extract necessary context from the source app, pass it to the personal AI for "
                u"analysis/drafting, review the result, and put the draft back into the correct source-app input "
                u"location. Do not confuse the intermediate AI transfer with final external sending."_s,
            sources);
    } else {
        writer.add(type,
                   u"语义契约（required=round-trip-only"
                   u"）：动作序列表示从来源应用复制，在第二个应用粘贴并处理/复制结果，再粘贴回来源应用；"
                   u"不要臆造剪贴板内容或处理目的。"_s,
                   u"Semantic contract (required=round-trip-only"
                   u"): copy from a source app, paste and process/copy in a second app, then paste back into the "
                   u"source app. Do not invent clipboard content or purpose."_s,
                   sources);
    }
    const QString& name = roundTrip.sourceApplication;
    writer.add(u"source-application-scope"_s,
               u"语义契约：来源应用是“"_s + name +
                   u"”。选择新实例、提取上下文与粘贴回草稿都必须保持在这个来源应用范围内，不得泛化成其他聊天应用。"_s,
               u"Semantic contract: the source application is "_s + name +
                   u". Select the new instance, extract context, and return the draft within that source "
                   u"application; do not generalize it to another chat application."_s,
               roundTrip.stepRefs, u";application="_s + name);
}

}  // namespace

std::vector<Input::Evidence> deterministicSemanticHints(const TranscriptProjection& transcript,
                                                        const std::vector<BundleTaskDocument::WorkflowStep>& workflow,
                                                        bool requiresNewInstance) {
    HintWriter writer(transcript.prefersSimplifiedChinese);
    const Signals clauses(transcript.clauses);
    addConversationHints(writer, clauses);
    if (const auto roundTrip = detectedRoundTrip(workflow)) addRoundTripHints(writer, clauses, *roundTrip);
    if (requiresNewInstance) {
        writer.add(u"exactly-one-new-instance"_s,
                   u"语义契约：本次只选择并完成一个全新合格实例；不得改写成对所有、每个或批量实例循环执行。"_s,
                   u"Semantic contract: select and complete exactly one new eligible instance in this run; do not "
                   u"expand the task into processing every or multiple instances."_s,
                   {u"task.json#nextAction"_s});
    }
    return std::move(writer.hints);
}

}  // namespace SemanticTaskCompiler

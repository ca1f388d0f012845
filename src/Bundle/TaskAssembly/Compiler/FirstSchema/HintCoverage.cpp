#include "Bundle/TaskAssembly/Compiler/FirstSchema/CandidateValidation.h"
#include "Bundle/TaskAssembly/Compiler/FirstSchema/RoundTripStages.h"
#include "Bundle/TaskAssembly/Compiler/FirstSchema/SemanticHint.h"
#include "Core/Text/Folding.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace SemanticTaskCompiler {
namespace {

using Refs = std::set<QString>;
using Patterns = std::vector<Regex>;

bool cites(const std::vector<QString>& evidenceRefs, const Refs& refs) {
    return std::ranges::any_of(evidenceRefs, [&](const QString& ref) { return refs.contains(ref); });
}

bool matchesAll(const QString& text, const Patterns& patterns) {
    return std::ranges::all_of(patterns, [&](const Regex& pattern) { return pattern.isIn(text); });
}

const Regex& poolPattern() {
    static const Regex pattern(
        u"(?:红点|未读|待处理|消息列表|收件箱)|(?:所有|全部|广泛).{0,16}候选池"
        u"|候选池.{0,16}(?:所有|全部|广泛)"
        u"|\\b(?:red[ -]?dot|unread|all candidates|broad candidate pool|inbox)\\b",
        Qt::CaseInsensitive);
    return pattern;
}

const Regex& mentionPattern() {
    static const Regex pattern(
        u"(?:@我|＠我|艾特我|明确提及我|直接提及我|被点名)|\\b(?:mention(?:ed)? me|direct mention)\\b",
        Qt::CaseInsensitive);
    return pattern;
}

/// Steps that tell a relation must tell the whole of it.
struct StepRule {
    QString type;
    Patterns patterns;
    QString path;
    QString reason;
};

const std::vector<StepRule>& stepRules() {
    static const auto pattern = [](QStringView text) { return Regex(text, Qt::CaseInsensitive); };
    static const std::vector<StepRule> rules{
        {u"paired-decision-questions"_s,
         {pattern(u"(?:是否|要不要|需不需要|该不该)|\\b(?:whether|need to|should)\\b"),
          pattern(u"(?:怎么|如何|怎样|建议.{0,8}回复)|\\b(?:how to|what to|reply advice)\\b")},
         u"$.workflow"_s,
         u"preserve both whether action is needed and how it should be done"_s},
        {u"conversation-context-window"_s,
         {pattern(u"(?:足够|必要|完整|相关).{0,12}(?:上下文|前因后果|前后消息|聊天片段|对话片段)"
                  u"|(?:上下文|前因后果|前后消息).{0,12}(?:足够|必要|完整|相关)"
                  u"|\\b(?:enough|necessary|relevant|surrounding).{0,24}(?:context|messages)"
                  u"|(?:preceding|following).{0,16}messages\\b")},
         u"$.inputs"_s,
         u"request enough surrounding conversation to understand cause and effect"_s},
        {u"review-dimensions"_s,
         {pattern(u"(?:事实|准确|真实性|事实性)|\\b(?:fact|accuracy|accurate)\\b"),
          pattern(u"(?:语气|措辞|表达风格)|\\b(?:tone|wording)\\b"),
          pattern(u"(?:目标对象|沟通对象|接收对象|收件人|对方|受众)|\\b(?:recipient|audience)\\b"),
          pattern(u"(?:沟通习惯|表达习惯|个人习惯|惯用语气|个人偏好)"
                  u"|\\b(?:communication habits|writing habits|personal preferences)\\b")},
         u"$.workflow"_s,
         u"review facts, tone, intended recipient, and the user's communication habits"_s},
        {u"personal-knowledge-base-ai"_s,
         {pattern(u"(?:AI|人工智能|大模型|个人助手).{0,32}(?:笔记大宝典|个人知识库|用户知识库|我的知识库"
                  u"|带.{0,8}知识库)|(?:笔记大宝典|个人知识库|用户知识库|我的知识库|带.{0,8}知识库).{0,32}(?:AI"
                  u"|人工智能|大模型|个人助手)"
                  u"|\\b(?:personal|user).{0,16}knowledge base.{0,16}(?:AI|assistant|model)\\b")},
         u"$.workflow"_s,
         u"use the AI connected to the user's personal knowledge base"_s}};
    return rules;
}

/// Looks for the relations of the input's hints in one draft. Each function returns what is wrong, or nothing.
class HintCoverage {
  public:
    HintCoverage(const Candidate& candidate, const Input& input) : candidate_(candidate), input_(input) {}

    std::optional<Issue> check(const Input::Evidence& hint, const QString& type) const {
        const Refs sources = originalSourceRefs(hint, input_);
        const auto issue = [&](const QString& path, const QString& reason) {
            return Issue{Issue::Code::semanticCoverageViolation, path,
                         u"Semantic hint "_s + type + u" was not covered: "_s + reason};
        };
        if (sources.empty()) return issue(u"$"_s, u"the relation must retain at least one original source ref"_s);
        for (const StepRule& rule : stepRules()) {
            if (rule.type == type && !hasStep(rule.patterns, sources)) return issue(rule.path, rule.reason);
        }
        if (type == u"candidate-pool-priority" && !poolComesBeforePriority(sources)) {
            return issue(u"$.objective.text"_s,
                         u"state a broad unread/red-dot candidate pool and an explicit-mention "
                         u"priority condition separately"_s);
        }
        if (type == u"exactly-one-new-instance" && !asksForOneInstance()) {
            return issue(u"$.objective.text"_s,
                         u"complete exactly one new eligible instance without expanding to a batch"_s);
        }
        std::optional<QString> reason;
        if (type == u"source-application-scope") reason = whatLeavesTheApplication(hint, sources);
        if (type == u"action-flow-round-trip") reason = whatBreaksTheRoundTrip(hint, sources);
        if (reason) return issue(u"$.workflow"_s, *reason);
        return std::nullopt;
    }

  private:
    bool hasStep(const Patterns& patterns, const Refs& sources) const {
        return std::ranges::any_of(candidate_.workflow, [&](const Candidate::WorkflowStep& step) {
            return cites(step.evidenceRefs, sources) && matchesAll(stepText(step), patterns);
        });
    }

    Refs sourcesWith(const Regex& pattern, const Refs& sources) const {
        Refs found;
        for (const Input::Evidence& item : input_.evidence) {
            if (sources.contains(item.ref) && pattern.isIn(item.content)) found.insert(item.ref);
        }
        return found;
    }

    bool poolComesBeforePriority(const Refs& sources) const {
        static const Regex priority(
            u"(?:优先|重点|首先|先处理|先看|优先级).{0,24}(?:@我|＠我|艾特我|明确提及我|直接提及我|被点名)"
            u"|(?:@我|＠我|艾特我|明确提及我|直接提及我|被点名).{0,24}(?:优先|重点|首先|先处理|先看|优先级)"
            u"|\\b(?:prioriti[sz]e|priority).{0,32}(?:direct )?mention"
            u"|(?:direct )?mention.{0,32}\\b(?:prioriti[sz]e|priority)\\b",
            Qt::CaseInsensitive);
        const Refs poolRefs = sourcesWith(poolPattern(), sources);
        const Refs mentionRefs = sourcesWith(mentionPattern(), sources);
        bool hasPool = false;
        for (const Candidate::WorkflowStep& step : candidate_.workflow) {
            const QString text = stepText(step);
            hasPool = hasPool || (poolPattern().isIn(text) && cites(step.evidenceRefs, poolRefs));
            if (hasPool && cites(step.evidenceRefs, mentionRefs) && matchesAll(text, {mentionPattern(), priority})) {
                return true;
            }
        }
        return false;
    }

    bool asksForOneInstance() const {
        static const Regex oneInstance(
            u"(?:一次|一个|一条|一项|一份|一张|单个).{0,24}(?:新|未录制|非录制)"
            u"|(?:新|未录制|非录制).{0,24}(?:一次|一个|一条|一项|一份|一张|单个)"
            u"|\\b(?:exactly|only) one new\\b",
            Qt::CaseInsensitive);
        static const Regex batch(
            u"(?:对)?(?:每个|全部|多个|批量|逐个).{0,28}(?:都|逐一|分别)?(?:处理|执行|完成|回复)"
            u"|(?:处理|执行|完成|回复).{0,20}(?:每个|所有|全部|多个|批量|逐个)"
            u"|\\b(?:process|complete|reply to).{0,20}(?:each|every|all|multiple|batch)"
            u"|\\b(?:each|every|all|multiple|batch).{0,20}(?:process|complete|reply)",
            Qt::CaseInsensitive);
        return oneInstance.isIn(candidate_.objective.text) &&
               std::ranges::none_of(userVisibleValues(candidate_),
                                    [&](const VisibleText& value) { return batch.isIn(value.text); });
    }

    std::optional<QString> whatLeavesTheApplication(const Input::Evidence& hint, const Refs& sources) const {
        const auto application = hintAttribute(u"application"_s, hint.kind);
        if (!application) return u"retain the evidenced source application"_s;
        const auto folded = [](const QString& text) { return Text::foldCase(Text::foldAccents(text)); };
        const auto staysThere = [&](const QString& text, const std::vector<QString>& refs) {
            return folded(text).contains(folded(*application)) && cites(refs, sources);
        };
        if (staysThere(candidate_.objective.text, candidate_.objective.evidenceRefs)) return std::nullopt;
        for (std::size_t i = 0; i < std::min<std::size_t>(3, candidate_.workflow.size()); ++i) {
            const Candidate::WorkflowStep& step = candidate_.workflow[i];
            if (staysThere(stepText(step), step.evidenceRefs)) return std::nullopt;
        }
        return u"keep selection and context extraction inside source application "_s + *application;
    }

    std::optional<QString> whatBreaksTheRoundTrip(const Input::Evidence& hint, const Refs& sources) const {
        static const Regex pasteBack(u"(?:放回|粘贴回|贴回|返回.{0,8}粘贴)|\\b(?:paste|put).{0,20}back\\b",
                                     Qt::CaseInsensitive);
        const auto& workflow = candidate_.workflow;
        int observed = 0;
        int cited = 0;
        for (const Input::Evidence& item : input_.evidence) {
            if (item.kind != u"observed-workflow-step" || !sources.contains(item.ref)) continue;
            ++observed;
            const bool isCited = std::ranges::any_of(
                workflow, [&](const Candidate::WorkflowStep& step) { return cites(step.evidenceRefs, {item.ref}); });
            if (isCited) ++cited;
        }
        if (observed < 3 || cited < observed) return u"retain the source, analysis, and return action refs"_s;

        const auto extraction = stepMatching(extractionPattern(), workflow);
        if (!extraction) return u"include the source-context extraction step"_s;
        if (!hint.content.contains(fullRoundTrip)) {
            if (stepMatching(pasteBack, workflow, *extraction)) return std::nullopt;
            return u"preserve the copy/paste round trip back to the source app"_s;
        }
        const auto analysis = stepMatching(analysisPattern(), workflow, *extraction);
        if (!analysis) return u"include personal-AI analysis or drafting after extraction"_s;
        const auto review = stepMatching(reviewPattern(), workflow, *analysis);
        if (!review) return u"include human review after AI analysis"_s;
        if (!stepMatching(returnPattern(), workflow, *review)) {
            return u"put the reviewed draft back after review"_s;
        }
        return std::nullopt;
    }

    const Candidate& candidate_;
    const Input& input_;
};

}  // namespace

void validateSemanticHintCoverage(const Candidate& candidate, const Input& input, Issues& issues) {
    const HintCoverage coverage(candidate, input);
    for (const Input::Evidence& item : input.evidence) {
        const auto type = isHint(item) ? hintType(item.kind) : std::nullopt;
        if (!type) continue;
        if (const auto issue = coverage.check(item, *type)) issues.push_back(*issue);
    }
}

}  // namespace SemanticTaskCompiler

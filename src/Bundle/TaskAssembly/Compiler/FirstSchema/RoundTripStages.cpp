#include "Bundle/TaskAssembly/Compiler/FirstSchema/RoundTripStages.h"

namespace SemanticTaskCompiler {

QString stepText(const Candidate::WorkflowStep& step) { return step.label + u'\n' + step.instruction; }

const Regex& extractionPattern() {
    static const Regex pattern(
        u"(?:截图|截取|复制|提取)"
        u"|(?:保留|整理|汇总).{0,20}(?:(?:完整|足够|必要|相关).{0,8})?(?:上下文|前因后果|前后消息|聊天片段"
        u"|对话片段|对话内容)|\\b(?:capture|copy|extract|retain|organize|summarize).{0,24}(?:context"
        u"|conversation|content)?",
        Qt::CaseInsensitive);
    return pattern;
}

const Regex& analysisPattern() {
    static const Regex pattern(
        u"(?:AI|人工智能|大模型|个人助手).{0,24}(?:分析|判断|决定|建议|起草|生成)"
        u"|(?:分析|判断|决定|建议|起草|生成).{0,24}(?:AI|人工智能|大模型|个人助手)"
        u"|(?:发给|发送给|交给|提交给|传给).{0,24}(?:个人)?(?:AI|人工智能|大模型|个人助手)"
        u"|\\b(?:AI|assistant|model).{0,28}(?:analy|judge|decide|draft|advice)",
        Qt::CaseInsensitive);
    return pattern;
}

const Regex& reviewPattern() {
    static const Regex pattern(u"(?:审阅|审核|复核|核对|检查.{0,8}(?:建议|草稿|回复)|看一遍)|\\breview\\b",
                               Qt::CaseInsensitive);
    return pattern;
}

const Regex& returnPattern() {
    static const Regex pattern(
        u"(?:放回|粘贴|填入|写入).{0,28}(?:输入框|输入位置|原应用|原位置|正确位置|正确输入位置|聊天|群聊)"
        u"|\\b(?:paste|put|place).{0,24}(?:back|input|source app)",
        Qt::CaseInsensitive);
    return pattern;
}

std::optional<std::size_t> stepMatching(const Regex& pattern, const std::vector<Candidate::WorkflowStep>& workflow,
                                        std::size_t start) {
    for (std::size_t i = start; i < workflow.size(); ++i) {
        if (pattern.isIn(stepText(workflow[i]))) return i;
    }
    return std::nullopt;
}

}  // namespace SemanticTaskCompiler

#include "Bundle/TaskAssembly/Compiler/FirstSchema/RecordedNames.h"

#include "Core/Text/Regex.h"
#include "Core/Text/WhiteSpace.h"

namespace SemanticTaskCompiler {

std::vector<QString> spokenTargetNames(const QString& narration) {
    static const Regex chinese(
        u"(?:发给|发送给|转给|联系|找到|查找|回复给)(?:这个|那个|一位|某个|我的"
        u"|你的)?([\\u3400-\\u4DBF\\u4E00-\\u9FFF]{2,6}?)(?=然后|以后|之后|的(?:聊天|会话|对话|群|消息"
        u"|文档|文件|账号)|[，。！？、\\s]|$)");
    // "Find the report" names nothing: only the verb may be written either way.
    static const Regex english(u"\\b(?i:send to|contact|find|reply to)\\s+([A-Z][A-Za-z'’-]{1,39})\\b");
    std::vector<QString> names;
    for (const Regex* pattern : {&chinese, &english}) {
        for (const RegexMatch& match : pattern->allIn(narration)) {
            if (const auto name = match.group(1)) names.push_back(Text::trimmed(*name));
        }
    }
    return names;
}

}  // namespace SemanticTaskCompiler

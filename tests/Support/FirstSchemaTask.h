#pragma once

#include "Core/Models/Bundle/BundleTaskDocument.h"

/// A recording in which every relation occurs that drafts of the first schema have to tell: unread messages are looked
/// through, an assistant is asked about one of them, and its answer goes back into the chat.
inline BundleTaskDocument firstSchemaTask() {
    using namespace Qt::StringLiterals;
    BundleTaskDocument task;
    task.bundleID = QUuid(u"0A000000-0000-4000-8000-000000000000"_s);
    task.title = u"回复消息"_s;
    task.objective = u"回复消息"_s;
    task.nextAction = {.kind = u"execute-one-new-instance"_s, .instruction = u"Take a new one."_s};
    task.dispatch.confirmationGates = {u"vantle-message-send"_s};
    int number = 0;
    for (const QString& text :
         {u"先看红点未读的会话"_s, u"优先处理@我的消息"_s, u"问带有我的知识库的AI要不要回复，怎么回复"_s,
          u"把聊天片段截图给它分析"_s, u"回复前看一遍AI的建议"_s}) {
        task.intentEvidence.push_back({.segmentID = QUuid(u"%1A000000-0000-4000-8000-000000000000"_s.arg(++number)),
                                       .text = text,
                                       .localeIdentifier = u"zh-CN"_s,
                                       .selectionReasons = {u"procedure"_s}});
    }
    task.workflow = {
        {.id = u"s-1"_s, .order = 1, .observedApplicationName = u"TeamChat "_s, .actionKinds = {u"copy"_s}},
        {.id = u"s-2"_s, .order = 2, .observedApplicationName = u"Notes"_s, .actionKinds = {u"paste"_s, u"Copy"_s}},
        {.id = u"s-3"_s, .order = 3, .observedApplicationName = u"teamchat"_s, .actionKinds = {u"paste"_s}}};
    task.runtimeScope.strongTargetLocators = {
        {.id = u"target-1"_s, .kind = u"AXChatConversation"_s, .value = u"财务部"_s, .provenance = u"seen"_s}};
    task.runtimeScope.observedCandidates = {
        {.id = u"target-1"_s, .kind = u"url"_s, .value = u"again"_s},
        {.id = u"target-2"_s, .kind = u"app-bundle"_s, .value = u"org.example.chat"_s, .provenance = u"seen"_s}};
    task.completedExamples = {
        {.id = u"example-1"_s, .kind = u"reply"_s, .evidenceStatus = u"observed"_s, .mustNotRepeat = true}};
    return task;
}

/// A model's answer that tells them all.
inline SemanticTaskCompiler::Candidate firstSchemaDraft() {
    using namespace Qt::StringLiterals;
    const auto spoken = [](int number) {
        return u"transcript.jsonl#segment:%1A000000-0000-4000-8000-000000000000"_s.arg(number);
    };
    const auto step = [](int order, const QString& label, const QString& instruction, std::vector<QString> refs) {
        return SemanticTaskCompiler::Candidate::WorkflowStep{u"step-%1"_s.arg(order), order, label, instruction,
                                                             std::move(refs),         {},    0.9};
    };
    return {
        .schemaVersion = SemanticTaskCompiler::candidateSchemaV1,
        .objective = {u"在TeamChat里回复一条新的消息"_s, {spoken(1), u"task.json#workflow:s-1"_s}, {}, 0.9},
        .workflow = {step(1, u"查看会话"_s, u"在TeamChat的未读会话里找，优先处理@我的一条。"_s, {spoken(1), spoken(2)}),
                     step(2, u"提取内容"_s, u"截取足以理解的完整上下文。"_s, {spoken(4)}),
                     step(3, u"询问助手"_s, u"让带有个人知识库的AI判断是否需要回复以及如何回复。"_s, {spoken(3)}),
                     step(4, u"审阅建议"_s, u"核对事实、语气、沟通对象和用户的沟通习惯。"_s, {spoken(5)}),
                     step(5, u"放回草稿"_s, u"把草稿粘贴到输入框，在发送前停下，等待用户明确确认。"_s, {spoken(5)})},
        .completionCriteria = {{u"草稿在输入框里。"_s, {spoken(5)}, {}, 0.9}}};
}

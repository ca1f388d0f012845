#include "Bundle/TaskAssembly/Compiler/SemanticTaskCompiler.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Uuid.h"
#include "Support/FirstSchemaTask.h"
#include "Support/Printing.h"

#include <algorithm>
#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace SemanticTaskCompiler;
using testing::ElementsAre;

namespace {

using Narration = std::vector<BundleTaskDocument::IntentEvidence>;

const QString origin = u"transcript.jsonl#segment:"_s;

/// The sentences follow each other after the same pause.
Narration spoken(const QStringList& texts, int pause = 300, const QString& locale = u"zh-CN"_s) {
    Narration narration;
    for (const QString& text : texts) {
        const auto number = static_cast<int>(narration.size());
        auto& item = narration.emplace_back();
        item.segmentID = QUuid(u"%1-0000-4000-8000-00000000000A"_s.arg(number, 8, 10, QChar(u'0')));
        item.startMs = number * (1000 + pause);
        item.endMs = item.startMs + 1000;
        item.text = text;
        item.localeIdentifier = locale;
        item.selectionReasons = {u"procedure"_s};
        if (number > 0) {
            const QString previous = uuidText(narration[narration.size() - 2].segmentID);
            item.selectionReasons.push_back(u"previous-final-segment:"_s + previous);
        }
    }
    return narration;
}

/// "segment and clause: text" of what is projected; counts of what is not.
QStringList projected(const Narration& narration, bool requiresNewInstance = false) {
    BundleTaskDocument task;
    task.title = task.objective = u"Title"_s;
    task.dispatch.confirmationGates = {u"login"_s};
    task.intentEvidence = narration;
    if (requiresNewInstance) task.nextAction.kind = u"execute-one-new-instance"_s;
    QStringList lines;
    for (const auto& [ref, kind, content] : makeInput(task).evidence) {
        const QString id = ref.mid(origin.size()).remove(u"-0000-4000-8000-00000000000A"_s).remove(u"0000000"_s);
        if (kind.startsWith(u"user-transcript")) lines << id + u": "_s + content.section(u"reusable clause: "_s, 1);
        if (kind == u"deterministic-projection-audit") {
            lines << content.section(u"Counts: "_s, 1).section(u". "_s, 0, 0);
        }
    }
    return lines;
}

}  // namespace

TEST(SemanticTaskInput, ShowsTheRecordingWithoutTheNamesInIt) {
    const Input input = makeInput(firstSchemaTask());
    std::vector<QString> refs;
    for (const Input::Evidence& item : input.evidence) {
        if (item.ref.startsWith(u"task.json#")) refs.push_back(item.ref.mid(10));
    }
    EXPECT_THAT(
        refs, ElementsAre(u"objective"_s, u"nextAction"_s, u"dispatch"_s, u"workflow:s-1"_s, u"workflow:s-2"_s,
                          u"workflow:s-3"_s, u"semantic-hint:candidate-pool-priority"_s,
                          u"semantic-hint:paired-decision-questions"_s, u"semantic-hint:conversation-context-window"_s,
                          u"semantic-hint:personal-knowledge-base-ai"_s, u"semantic-hint:review-dimensions"_s,
                          u"semantic-hint:action-flow-round-trip"_s, u"semantic-hint:source-application-scope"_s,
                          u"semantic-hint:exactly-one-new-instance"_s, u"target:target-1"_s, u"target:target-2"_s,
                          u"completed-example:example-1"_s));
    const auto contentOf = [&](const QString& ref) {
        return std::ranges::find(input.evidence, u"task.json#"_s + ref, &Input::Evidence::ref)->content;
    };
    EXPECT_EQ(contentOf(u"workflow:s-2"_s), u"Observed context: Notes. Action kinds: paste, Copy. \n");
    EXPECT_TRUE(contentOf(u"semantic-hint:action-flow-round-trip"_s).contains(u"required=analysis-review-return"));
    EXPECT_TRUE(contentOf(u"semantic-hint:source-application-scope"_s).startsWith(u"语义契约：来源应用是“TeamChat”。"));
    EXPECT_EQ(input.allowedTargets[0].value, u"<historical-axchatconversation>");
    EXPECT_EQ(input.allowedTargets[0].displayName, u"Historical axchatconversation (redacted)");
    EXPECT_EQ(input.allowedTargets[1].value, u"org.example.chat");
    EXPECT_THAT(input.localHistoricalTargetTokens, ElementsAre(u"财务部"_s));

    // A task that may go on with the recorded target sees it, and what an earlier draft replaced is still the source.
    BundleTaskDocument task = firstSchemaTask();
    task.nextAction.kind = u"continue"_s;
    task.semanticBaseline.emplace();
    task.semanticBaseline->observedObjective = u"Observed"_s;
    const Input again = makeInput(task);
    EXPECT_EQ(again.evidence[0].content, u"Observed");
    EXPECT_EQ(again.allowedTargets[0].value, u"财务部");
    EXPECT_TRUE(again.localHistoricalTargetTokens.empty());
}

TEST(SemanticTaskInput, KeepsOfTheNarrationWhatTellsTheTask) {
    const struct {
        QStringList said;
        QStringList projected;
    } cases[] = {
        {{u"好的，然后打开销售表格，把本周数据复制到汇总表里。"_s},
         {u"0:clause:001: 好的，"_s, u"0:clause:002: 打开销售表格，把本周数据复制到汇总表里"_s}},
        {{u"打开销售表格，把本周数据复制到汇总表里，然后在汇总表里核对合计，最后保存文件。"_s},
         {u"0:clause:001: 打开销售表格"_s, u"0:clause:002: 把本周数据复制到汇总表里"_s,
          u"0:clause:003: 在汇总表里核对合计"_s, u"0:clause:004: 最后保存文件"_s}},
        {{u"现在正在录屏，"_s}, {u"capture-narration=1"_s}},
        {{u"请帮我做一个插件的点子"_s}, {u"0: 请帮我做一个插件的点子"_s}},
        {{u"我现在"_s}, {u"incomplete-fragment=1"_s}},
        {{u"如果表格里已经有内容的话"_s, u"不要覆盖原来的数据"_s},
         {u"0:utterance:1: 如果表格里已经有内容的话，不要覆盖原来的数据"_s}},
    };
    for (const auto& [said, expected] : cases) EXPECT_EQ(projected(spoken(said)), expected);

    const QStringList condition{u"如果表格里已经有内容的话"_s, u"不要覆盖原来的数据"_s};
    EXPECT_EQ(projected(spoken(condition, 2500)).size(), 2);
    QStringList many;
    for (int i = 0; i < 80; ++i) many << u"Copy the price %1"_s.arg(i);
    EXPECT_EQ(projected(spoken(many)).filter(u"incomplete-fragment=1"_s).size(), 8);
}

TEST(SemanticTaskInput, HidesNamesAndNoOtherWords) {
    EXPECT_EQ(
        projected(spoken({u"回复给财务部，然后把表格给财务部"_s}), true),
        QStringList({u"0:clause:001: 回复给<historical-target>，"_s, u"0:clause:002: 把表格给<historical-target>"_s}));
    EXPECT_EQ(projected(spoken({u"Find the report and then Reply to Finance"_s}, 0, u"en"_s), true),
              QStringList({u"0: Find the report and then Reply to <historical-target>"_s}));
}

TEST(SemanticTaskInput, AsksInTheLanguageOfTheNarration) {
    BundleTaskDocument task = firstSchemaTask();
    task.intentEvidence.push_back(spoken({u"现在正在录屏"_s})[0]);
    task.knownUnknowns = {{.id = u"gap"_s, .detail = u"Capture-quality gap: no microphone"_s}};
    const PromptPayload chinese = makePromptPayload(makeInput(task));
    EXPECT_TRUE(chinese.systemPrompt().startsWith(u"你是"));
    EXPECT_EQ(chinese.systemPrompt().count(u'\n'), 12);
    const QString request = chinese.userPrompt();
    EXPECT_TRUE(request.contains(u"\n\nSOURCE_JSON:\n{\"allowedTargets\":["));
    EXPECT_TRUE(request.contains(u"{\"content\":\"先看红点未读的会话\",\"kind\":\"user-transcript;"));
    EXPECT_FALSE(request.contains(u"财务部") || request.contains(u"projection-audit\"") ||
                 request.contains(u"microphone"));
    EXPECT_EQ(request.section(u"FINAL_OUTPUT_SELF_CHECK"_s, 1).count(u"\n- "_s), 8);
    EXPECT_TRUE(request.endsWith(u"- 从“TeamChat”选择一个新实例、提取上下文并粘贴回原输入位置；不要改成其他应用。"));

    task = {};
    task.title = task.objective = u"Title"_s;
    task.dispatch.confirmationGates = {u"login"_s};
    task.intentEvidence = spoken({u"Enter the prices"_s}, 0, u"en-GB"_s);
    const PromptPayload english = makePromptPayload(makeInput(task));
    EXPECT_EQ(english.systemPrompt().count(u'\n'), 13);
    EXPECT_TRUE(english.userPrompt().endsWith(u"\"title\":\"Title\"}"));
    EXPECT_EQ(english.schemaName, u"semantic_task_candidate_v1");
    // The schema asks for what the draft is read from.
    const JSONValue draft = JSONValue::fromQJson(toJson(firstSchemaDraft()));
    const JSONValue::Object& properties = *english.responseJSONSchema.member(u"properties"_s)->object();
    EXPECT_TRUE(std::ranges::equal(
        properties, *draft.object(), {}, [](const auto& member) { return member.first; },
        [](const auto& member) { return member.first; }));
}

#include "Bundle/TaskAssembly/Compiler/SemanticTaskCompiler.h"
#include "Core/Json/JsonRecord.h"
#include "Support/FirstSchemaTask.h"
#include "Support/Printing.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace SemanticTaskCompiler;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

/// "accepted", or code and path of each issue.
std::string judgement(const QByteArray& answer, const Input& input) {
    const Outcome outcome = compile(answer, input);
    if (std::holds_alternative<Compilation>(outcome)) return "accepted";
    QStringList lines;
    for (const Issue& issue : std::get<std::vector<Issue>>(outcome)) lines << rawValue(issue.code) + u' ' + issue.path;
    return lines.join(u", "_s).toStdString();
}

std::string judgement(const Candidate& candidate, const Input& input) {
    return judgement(writeJson(toJson(candidate)), input);
}

/// One English instruction that rests on one spoken sentence.
struct Plain {
    Input input{.schemaVersion = inputSchemaV1,
                .sourceTaskID = u"task"_s,
                .title = u"Title"_s,
                .evidence = {{u"E1"_s, u"user-transcript;role=intent-bearing;locale=en-GB;projection=clause"_s,
                              u"Projected reusable clause: Enter the prices."_s},
                             {u"E2"_s, u"observed-target-locator"_s, u"A table"_s}},
                .allowedTargets = {{u"T1"_s, u"document"_s, u"Prices"_s, std::nullopt, u"E2"_s}},
                .requiredConfirmationGates = {u"payment"_s}};
    Candidate draft{.schemaVersion = candidateSchemaV1,
                    .objective = {u"Enter the prices"_s, {u"E1"_s}, {}, 1},
                    .workflow = {{u"step-1"_s, 1, u"Enter"_s, u"Enter each price."_s, {u"E1"_s}, {}, 0}},
                    .completionCriteria = {{u"All are there."_s, {u"E1"_s}, {}, 0.5}},
                    .targetSelection = {Candidate::TargetSelectionMode::observedTarget, {u"T1"_s}, {u"E2"_s}},
                    .confirmationGates = {u"payment"_s}};
};

}  // namespace

TEST(SemanticTaskCandidate, KeepsWhatWasRecordedAndStandsTheSameTestAgain) {
    const Input input = makeInput(firstSchemaTask());
    Candidate answer = firstSchemaDraft();
    // What the model has no say in
    answer.confirmationGates = {u"login"_s};
    answer.historicalExamplesToExclude.clear();
    answer.objective.targetRefs = {u"target-1"_s};
    answer.targetSelection = {Candidate::TargetSelectionMode::observedTarget, {u"target-1"_s}, {}};
    ASSERT_EQ(judgement(answer, input), "accepted");

    const auto compilation = std::get<Compilation>(compile(writeJson(toJson(answer)), input));
    const auto& [draft, instruction, workflow] = compilation;
    EXPECT_THAT(draft.confirmationGates, ElementsAre(u"vantle-message-send"_s));
    EXPECT_EQ(draft.historicalExamplesToExclude.size(), 1);
    EXPECT_TRUE(draft.objective.targetRefs.empty() && draft.targetSelection.targetRefs.empty());
    EXPECT_THAT(draft.targetSelection.evidenceRefs, ElementsAre(u"task.json#nextAction"_s));
    // The recorded actions are back on the steps that tell them.
    EXPECT_EQ(draft.workflow[1].evidenceRefs.back(), u"task.json#workflow:s-1");
    EXPECT_EQ(draft.workflow[2].evidenceRefs.back(), u"task.json#workflow:s-2");
    EXPECT_EQ(draft.workflow[4].evidenceRefs.back(), u"task.json#workflow:s-3");
    EXPECT_EQ(instruction,
              u"在TeamChat里回复一条新的消息\n\n完成：草稿在输入框里。\n\n不要重复录制中的历史示例。\n\n"
              u"以下操作仍需用户确认：发送栖递消息");
    EXPECT_TRUE(workflow.startsWith(u"1. 查看会话\n在TeamChat"));
    EXPECT_TRUE(workflow.endsWith(u"等待用户明确确认；不要自动发送或提交。"));

    EXPECT_EQ(std::get<Compilation>(compile(writeJson(toJson(draft)), input)), compilation);
}

TEST(SemanticTaskCandidate, MustTellEachRelationOfTheRecording) {
    const Input input = makeInput(firstSchemaTask());
    const auto complaints = [&](const Candidate& draft) {
        const Outcome outcome = compile(writeJson(toJson(draft)), input);
        QStringList details;
        if (const auto* issues = std::get_if<std::vector<Issue>>(&outcome)) {
            for (const Issue& issue : *issues) details << issue.path + u' ' + issue.detail;
        }
        return details.join(u'\n').toStdString();
    };
    const struct {
        std::size_t step;
        QString from;
        QString to;
        std::string complaint;
    } cases[] = {
        {0, u"优先处理@我的一条"_s, u"处理一条"_s, "$.objective.text Semantic hint candidate-pool-priority"},
        {1, u"完整上下文"_s, u"最后一句"_s, "$.inputs Semantic hint conversation-context-window"},
        {2, u"是否需要回复以及"_s, u""_s, "$.workflow Semantic hint paired-decision-questions"},
        {2, u"带有个人知识库的"_s, u""_s, "$.workflow Semantic hint personal-knowledge-base-ai"},
        {3, u"语气、"_s, u""_s, "$.workflow Semantic hint review-dimensions"},
        {4, u"粘贴到输入框"_s, u"留着"_s, "$.workflow Semantic hint action-flow-round-trip"},
        {4, u"把草稿"_s, u"回复每个人，把草稿"_s, "$.objective.text Semantic hint exactly-one-new-instance"},
        {4, u"在发送前停下，等待用户明确确认"_s, u"发送给客户"_s,
         "$.workflow[4].instruction The workflow must stop before the gated action"},
        {4, u"把草稿"_s, u"把财务部的草稿"_s, "must not reuse recorded target token: 财务部"},
        {4, u"把草稿"_s, u"在 Slack 把草稿"_s, "names unsupported application Slack."},
    };
    for (const auto& [step, from, to, complaint] : cases) {
        Candidate draft = firstSchemaDraft();
        QString& instruction = draft.workflow[step].instruction;
        ASSERT_TRUE(instruction.contains(from));
        instruction.replace(from, to);
        EXPECT_THAT(complaints(draft), HasSubstr(complaint));
    }
    Candidate elsewhere = firstSchemaDraft();
    elsewhere.objective.text.remove(u"TeamChat"_s);
    EXPECT_THAT(complaints(elsewhere), HasSubstr("inside source application TeamChat"));
}

TEST(SemanticTaskCandidate, IsInTheLanguageOfTheNarration) {
    const std::string inChinese = "languageMismatch";
    const struct {
        QString locale;
        QString narration;
        std::string judgement;
    } cases[] = {
        {u"en-GB"_s, u"打开表格"_s, "accepted"},
        {u"zh-Hant"_s, u"Open it"_s, inChinese},
        {u"undetermined"_s, u"打开表格 open"_s, inChinese},
        {u"undetermined"_s, u"打开表格 opens"_s, "accepted"},
        {u"undetermined"_s, u"12"_s, "accepted"},
    };
    for (const auto& [locale, narration, expected] : cases) {
        Plain plain;
        plain.input.evidence[0].kind = u"user-transcript;role=intent-bearing;locale="_s + locale;
        plain.input.evidence[0].content = narration;
        EXPECT_THAT(judgement(plain.draft, plain.input), HasSubstr(expected)) << narration.toStdString();
    }
    Candidate draft = firstSchemaDraft();
    draft.completionCriteria[0].text = u"The draft is there."_s;
    EXPECT_EQ(judgement(draft, makeInput(firstSchemaTask())), "languageMismatch $.completionCriteria[0].text");
}

TEST(SemanticTaskCandidate, NamesEvidenceAndTargetsThatExist) {
    const struct {
        std::function<void(Candidate&)> change;
        std::string judgement;
    } cases[] = {
        {[](Candidate&) {}, "accepted"},
        {[](Candidate& draft) { draft.schemaVersion = candidateSchemaV2; }, "schemaMismatch $.schemaVersion"},
        {[](Candidate& draft) { draft.objective.text = u" \n"_s; }, "emptyClaim $.objective.text"},
        {[](Candidate& draft) { draft.objective.text = u"👨‍👩‍👧"_s.repeated(2000); }, "accepted"},
        {[](Candidate& draft) { draft.objective.text = u"👨‍👩‍👧"_s.repeated(2001); },
         "valueOutOfBounds $.objective.text"},
        {[](Candidate& draft) { draft.objective.evidenceRefs = {u"E2"_s}; },
         "missingEvidenceReference $.objective.evidenceRefs"},
        {[](Candidate& draft) { draft.inputs.assign(4, {u"List"_s, {u"X"_s}, {}, 1.01}); },
         "valueOutOfBounds $.inputs, "
         "unknownEvidenceReference $.inputs[0].evidenceRefs, valueOutOfBounds $.inputs[0].confidence, "
         "unknownEvidenceReference $.inputs[1].evidenceRefs, valueOutOfBounds $.inputs[1].confidence, "
         "unknownEvidenceReference $.inputs[2].evidenceRefs, valueOutOfBounds $.inputs[2].confidence, "
         "unknownEvidenceReference $.inputs[3].evidenceRefs, valueOutOfBounds $.inputs[3].confidence"},
        {[](Candidate& draft) {
             draft.workflow.push_back(draft.workflow[0]);
             draft.workflow[1].order = 3;
         },
         "duplicateReference $.workflow[1].id, workflowOrderingViolation $.workflow[1].order"},
        {[](Candidate& draft) {
             draft.workflow[0].targetRefs = {u"T1"_s, u"T9"_s};
             draft.targetSelection = {Candidate::TargetSelectionMode::runtimeSelectedNewInstance, {}, {u"E1"_s}};
         },
         "targetSelectionViolation $.workflow[0].targetRefs, missingEvidenceReference $.workflow[0].evidenceRefs, "
         "unknownTargetReference $.workflow[0].targetRefs"},
        {[](Candidate& draft) { draft.targetSelection.targetRefs.clear(); },
         "targetSelectionViolation $.targetSelection.targetRefs"},
        {[](Candidate& draft) { draft.targetSelection.mode = Candidate::TargetSelectionMode::taskDefinedScope; },
         "targetSelectionViolation $.targetSelection.mode"},
        {[](Candidate& draft) { draft.targetSelection.evidenceRefs = {u"E1"_s}; },
         "missingEvidenceReference $.targetSelection.evidenceRefs"},
    };
    for (const auto& [change, expected] : cases) {
        Plain plain;
        change(plain.draft);
        EXPECT_EQ(judgement(plain.draft, plain.input), expected);
    }
}

TEST(SemanticTaskCandidate, LeavesWhatCantBeUndoneToTheUser) {
    const std::string refused = "confirmationGateViolation $.workflow[0].instruction";
    const struct {
        QString gate;
        QString instruction;
        std::string judgement;
    } cases[] = {
        {u"payment"_s, u"Pay the bill."_s, refused},
        {u"payment"_s, u"Before you pay, stop and wait for confirmation: do not pay yourself."_s, "accepted"},
        {u"payment"_s, u"点击支付后停下等待用户确认"_s, refused},
        {u"payment"_s, u"在支付前停下，等待用户明确确认"_s, "accepted"},
        {u"payment"_s, u"在发送、提交或付款之前停下，等待用户明确确认"_s, "accepted"},
        {u"Login"_s, u"Sign in."_s, refused},
        {u"login"_s, u"打开登录页面"_s, "accepted"},
        {u"some-unknown-gate"_s, u"Sign in and pay."_s, "accepted"},
        {u"vantle-message-send"_s, u"把草稿发给个人 AI 分析"_s, "accepted"},
        {u"vantle-message-send"_s, u"把回复发送给客户"_s, refused},
        {u"final-submission"_s, u"Stop before the Final-Submission."_s,
         "semanticCoverageViolation $.workflow[0].instruction"},
    };
    for (const auto& [gate, instruction, expected] : cases) {
        Plain plain;
        plain.input.requiredConfirmationGates = {gate};
        plain.draft.workflow[0].instruction = instruction;
        EXPECT_EQ(judgement(plain.draft, plain.input), expected) << instruction.toStdString();
    }
}

TEST(SemanticTaskCandidate, UsesEvidenceInItsRole) {
    Plain plain;
    auto& evidence = plain.input.evidence;
    evidence.push_back({u"E12"_s, u"user-transcript;role=adjacent-context"_s, u"Nearby"_s});
    evidence.push_back({u"E3"_s, u"user-transcript;role=unclassified-context"_s, u"Something"_s});
    evidence.push_back({u"E4"_s, u"known-unknown"_s, u"An Evidence Gap"_s});
    const auto citing = [&](const QString& ref) {
        Candidate draft = plain.draft;
        draft.workflow[0].evidenceRefs = {ref};
        draft.unknowns = {{u"What is missing?"_s, {u"E4"_s}, {}, 0}};  // about the recording, not the task
        return judgement(draft, plain.input);
    };
    EXPECT_EQ(citing(u"E12"_s), "missingEvidenceReference $.workflow[0].evidenceRefs");
    EXPECT_EQ(citing(u"E3"_s), "missingEvidenceReference $.workflow[0].evidenceRefs");
    // A hint binds the context, and gives way to it where it is cited itself.
    evidence.push_back({u"H"_s, u"deterministic-semantic-hint;type=other"_s, u"Source refs: E12."_s});
    EXPECT_EQ(citing(u"E12"_s), "accepted");
    EXPECT_EQ(citing(u"H"_s), "accepted");
    evidence.back().content = u"Nothing."_s;
    EXPECT_EQ(citing(u"H"_s), "missingEvidenceReference $.workflow[0].evidenceRefs, semanticCoverageViolation $");

    // "E1" is not what a hint about "E12" rests on.
    evidence.back() = {u"H"_s, u"deterministic-semantic-hint;type=paired-decision-questions"_s, u"Source refs: E12."_s};
    plain.draft.workflow[0].instruction = u"Ask whether to act, and how to."_s;
    EXPECT_EQ(citing(u"E1"_s), "semanticCoverageViolation $.workflow");
    EXPECT_EQ(citing(u"E12"_s), "accepted");
}

TEST(SemanticTaskCandidate, HasExactlyItsForm) {
    const Plain plain;
    const QByteArray good = writeJson(toJson(plain.draft));
    const auto changed = [&](const QByteArray& from, const QByteArray& to) {
        EXPECT_TRUE(good.contains(from)) << from.toStdString();
        return QByteArray(good).replace(from, to);
    };
    const struct {
        QByteArray answer;
        std::string path;
        std::string detail;
    } cases[] = {
        {good + QByteArray(maximumResponseBytes + 1 - good.size(), ' '), "$", "Model response exceeded 524288 bytes."},
        {"I can't help with that.", "$", "Response is not one strict JSON value: "},
        {"[]", "$", "Expected an object."},
        {changed(R"("unknowns":[])", R"("notes":1)"), "$",
         R"(Object keys must match exactly. Missing: ["unknowns"]; extra: ["notes"].)"},
        {changed(R"("order":1)", R"("order":1.5)"), "$.workflow[0].order", "Expected an integer."},
        {changed(R"("order":1)", R"("order":1e300)"), "$", "JSON does not decode as a semantic task candidate: "},
        {changed(R"("confidence":0.5)", R"("confidence":"0.5")"), "$.completionCriteria[0].confidence",
         "Expected a number."},
        {changed(R"(["payment"])", "null"), "$.confirmationGates", "Expected an array."},
        {changed(R"(["payment"])", R"(["payment",1])"), "$.confirmationGates[1]", "Expected a string."},
        {changed(R"("historicalExamplesToExclude":[])",
                 R"("historicalExamplesToExclude":[{"id":"a","mustNotRepeat":"true"}])"),
         "$.historicalExamplesToExclude[0].mustNotRepeat", "Expected a Boolean."},
    };
    for (const auto& [answer, path, detail] : cases) {
        const auto issues = std::get<std::vector<Issue>>(compile(answer, plain.input));
        ASSERT_EQ(issues.size(), 1);
        EXPECT_EQ(issues[0].path.toStdString(), path);
        EXPECT_THAT(issues[0].detail.toStdString(), HasSubstr(detail));
    }
    EXPECT_EQ(judgement(good + QByteArray(maximumResponseBytes - good.size(), ' '), plain.input), "accepted");
    EXPECT_EQ(judgement(changed(R"("order":1)", R"("order":1.0)"), plain.input), "accepted");
}

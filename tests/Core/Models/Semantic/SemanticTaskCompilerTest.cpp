#include "Core/Models/Semantic/SemanticTaskInput.h"
#include "Core/Models/Semantic/SemanticTaskOutcome.h"
#include "Core/Models/Semantic/SemanticTaskPrompt.h"
#include "Support/Printing.h"
#include "Support/StoredForm.h"

#include <gtest/gtest.h>

using namespace SemanticTaskCompiler;

namespace {

Input::Evidence evidence(int number, const QString& content) {
    return {QStringLiteral("e-%1").arg(number), QStringLiteral("note"), content};
}

Input validInput() {
    Input input;
    input.schemaVersion = inputSchemaV1;
    input.sourceTaskID = QStringLiteral("task-1");
    input.title = QStringLiteral("Quotations");
    input.evidence = {evidence(1, QStringLiteral("Inbox"))};
    input.allowedTargets = {{QStringLiteral("t-1"), QStringLiteral("window"), QStringLiteral("Inbox"), std::nullopt,
                             QStringLiteral("e-1")}};
    input.historicalExamples = {{QStringLiteral("example-1"), true, QStringLiteral("e-1")}};
    input.requiredConfirmationGates = {QStringLiteral("login")};
    return input;
}

}  // namespace

TEST(SemanticTaskCompiler, RecordsKeepTheirStoredForm) {
    expectStoredForm<Input>(R"json({
        "schemaVersion": "semantic-task-input.v1", "sourceTaskID": "task-1", "title": "Quotations",
        "mode": "execute-task-from-demonstration", "requiresNewInstance": true,
        "evidence": [{"ref": "task.json#target:1", "kind": "target", "content": "Inbox"}],
        "allowedTargets": [{
            "ref": "t-1", "kind": "window", "value": "Inbox", "displayName?": "", "evidenceRef": "task.json#target:1"
        }],
        "historicalExamples": [{"id": "example-1", "mustNotRepeat": true, "evidenceRef": "task.json#target:1"}],
        "requiredConfirmationGates": ["login"]
    })json");
    expectStoredForm<Candidate>(R"json({
        "schemaVersion": "semantic-task-candidate.v1",
        "objective": {"text": "Answer one request.", "evidenceRefs": ["e-1"], "targetRefs": [], "confidence": 0.9},
        "inputs": [],
        "workflow": [{
            "id": "step-1", "order": 1, "label": "Open", "instruction": "Open the inbox.", "evidenceRefs": ["e-1"],
            "targetRefs": ["t-1"], "confidence": 7
        }],
        "completionCriteria": [],
        "targetSelection": {"mode": "observed-target", "targetRefs": ["t-1"], "evidenceRefs": ["e-1"]},
        "historicalExamplesToExclude": [{"id": "example-1", "mustNotRepeat": true}],
        "confirmationGates": ["login"],
        "unknowns": []
    })json");
    expectStoredForm<Issue>(R"json({
        "code": "valueOutOfBounds", "path": "$.inputs", "detail": "Array may contain at most 3 claims."
    })json");
}

TEST(SemanticTaskCompiler, PromptsAreFoundByRole) {
    const QByteArray document =
        R"json({"maxOutputTokens":16384,"messages":[{"content":"Rules","role":"system"},)json"
        R"json({"content":"Source","role":"user"}],"responseJSONSchema":{"maxItems":3},"schemaName":"s"})json";
    const auto payload = fromJson<PromptPayload>(document);
    EXPECT_EQ(writeJson(toJson(payload)), document);
    EXPECT_EQ(payload.systemPrompt(), QStringLiteral("Rules"));
    EXPECT_EQ(payload.userPrompt(), QStringLiteral("Source"));
    EXPECT_EQ(PromptPayload().userPrompt(), QString());
}

TEST(SemanticTaskCompiler, NamesOfRecordedTargetsStayOnThisComputer) {
    Input input = validInput();
    input.localHistoricalTargetTokens = {QStringLiteral("Ms Smith")};
    EXPECT_EQ(toJson(input), toJson(validInput()));
}

TEST(SemanticTaskCompiler, InputsThatBreakARuleAreRefused) {
    const QString family = QStringLiteral("👨‍👩‍👧");  // one character, eight UTF-16 units
    struct Case {
        std::function<void(Input&)> change;
        const char* complaint;
    };
    const Case cases[] = {
        {[](Input& input) { input.schemaVersion = QStringLiteral("v3"); },
         R"(invalid("Unexpected input schema version."))"},
        {[](Input& input) { input.title = QStringLiteral(" \n"); }, R"(invalid("title is blank."))"},
        {[](Input& input) { input.evidence.resize(129); }, R"(exceedsLimit("Too many evidence items."))"},
        {[](Input& input) { input.requiredConfirmationGates.clear(); },
         R"(invalid("Confirmation gates are missing or exceed the limit."))"},
        {[](Input& input) { input.evidence.push_back(input.evidence.front()); },
         R"(invalid("Evidence refs must be unique."))"},
        {[&](Input& input) { input.evidence.push_back(evidence(2, family.repeated(4000))); }, ""},
        {[&](Input& input) { input.evidence.push_back(evidence(2, family.repeated(4001))); },
         R"(exceedsLimit("Evidence item e-2 is too long."))"},
        {[&](Input& input) {
             input.schemaVersion = inputSchemaV2;
             input.evidence.push_back(evidence(2, family.repeated(2000)));
         },
         ""},
        {[&](Input& input) {
             input.schemaVersion = inputSchemaV2;
             input.evidence.push_back(evidence(2, family.repeated(2000) + u'.'));
         },
         R"(exceedsLimit("Evidence item e-2 is too long."))"},
        {[](Input& input) {
             for (int i = 2; i < 60; ++i) input.evidence.push_back(evidence(i, QString(4000, u'.')));
         },
         R"(exceedsLimit("Evidence text exceeds the total prompt budget."))"},
        {[](Input& input) { input.allowedTargets.front().evidenceRef = QStringLiteral("?"); },
         R"(invalid("Allowed target t-1 has an unknown evidence ref."))"},
        {[](Input& input) { input.historicalExamples.front().id.clear(); },
         R"(invalid("Historical example constraints require known evidence."))"},
        {[](Input& input) { input.requiredConfirmationGates.push_back(QStringLiteral("login")); },
         R"(invalid("Confirmation gates must be nonblank and unique."))"},
    };
    for (const Case& wrong : cases) {
        Input input = validInput();
        wrong.change(input);
        std::string message;
        try {
            // Reading checks as well.
            fromJson<Input>(toJson(input));
        } catch (const InputError& error) {
            message = error.what();
        }
        EXPECT_EQ(message, wrong.complaint);
    }
}

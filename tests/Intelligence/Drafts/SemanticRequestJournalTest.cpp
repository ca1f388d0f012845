#include "Bundle/TaskAssembly/Compiler/RecordingTaskOrganizer.h"
#include "Intelligence/Drafts/SemanticRequestJournal.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace SemanticTaskCompiler;

namespace {

Input narrated(const QString& words) {
    BundleTaskDocument task;
    task.bundleID = QUuid(u"1A000000-0000-4000-8000-000000000000"_s);
    task.title = u"Prices"_s;
    task.nextAction.kind = u"execute-one-new-instance"_s;
    task.dispatch.confirmationGates = {u"login"_s};
    task.intentEvidence = {
        {.segmentID = task.bundleID, .endMs = 500, .text = words, .provenance = u"transcript.jsonl#segment:1"_s}};
    return RecordingTaskOrganizer::makeInput(task);
}

Compilation organized(const Input& input) {
    return std::get<Compilation>(RecordingTaskOrganizer::compile(R"json({"schemaVersion":"recording-summary.v1",
        "objective":{"text":"Collect prices","evidenceRefs":["E1"]},"inputs":[],
        "workflow":[{"label":"Copy","instruction":"Copy one price.","evidenceRefs":["E1"]}],
        "completionCriteria":[{"text":"Ten prices","evidenceRefs":["E1"]}],"unknowns":[]})json",
                                                                 input));
}

}  // namespace

TEST(SemanticRequestJournal, KnowsTheAnswerToTheSameRecordingOnly) {
    const TemporaryFolder folder;
    const SemanticRequestJournal journal(folder.path(), QUuid::createUuid());
    const Input input = narrated(u"Copy each price."_s);
    journal.noteRequest(input);
    EXPECT_FALSE(journal.acceptedDraft(input));
    journal.noteAccepted(organized(input).candidate);
    EXPECT_TRUE(journal.acceptedDraft(input));
    EXPECT_FALSE(journal.acceptedDraft(narrated(u"Copy no price."_s)));
}

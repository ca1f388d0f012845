#include "Bundle/Editing/RevisionTaskMarkdown.h"
#include "Bundle/Request/BundleTaskContract.h"
#include "Bundle/Request/BundleTaskLegacyRequestContracts.h"
#include "Bundle/TaskAssembly/LegacyTaskV2MarkdownRenderer.h"
#include "Support/FailureText.h"
#include "Support/Printing.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;

namespace {

const QString contract = BundleTaskContract::authorityAndDispatchMarkdown();
const QString needsReview =
    u"The legacy task contains custom content that cannot be separated automatically. Review its task text and save; "
    u"the original is preserved."_s;

VantleBundleInspection bundle(const QString& taskMarkdown, int majorVersion = 6) {
    VantleBundleInspection bundle{.formatMajorVersion = majorVersion, .taskMarkdown = taskMarkdown};
    bundle.manifest.title = u"Old"_s;
    for (const auto capability : {VantleBundleCapability::createRevision, VantleBundleCapability::editUserTask}) {
        bundle.capabilities.values[capability] = {};
    }
    return bundle;
}

/// One made under an earlier contract.
VantleBundleInspection legacyBundle(int generation, const QString& taskMarkdown) {
    VantleBundleInspection legacy = bundle(taskMarkdown);
    BundleTaskDocument task{
        .title = u"Old"_s, .authority = {.instructionFile = u"TASK.md"_s}, .dispatch = BundleTaskContract::dispatch()};
    task.dispatch.requestTemplateID = u"pemble-local-archive-v%1"_s.arg(generation);
    if (generation == 1) task.dispatch.archiveReference = u"absolute-path-plus-sha256"_s;
    legacy.taskDocument = task;
    return legacy;
}

VantleBundleDraft draftOf(const VantleBundleInspection& bundle) {
    return VantleBundleDraft(std::make_shared<VantleBundleInspection>(bundle));
}

QString revised(const VantleBundleDraft& draft, const QJsonObject& sourceTask = {}) {
    return RevisionTaskMarkdown::taskMarkdown(draft, sourceTask, {.title = u"Rebuilt"_s});
}

/// What an agent takes for the task.
QString authorityIn(const QString& markdown) {
    EXPECT_TRUE(markdown.contains(contract));
    return markdown.section(u" -->\n"_s, 1, 1).section(u"\n<!-- END"_s, 0, 0);
}

}  // namespace

TEST(RevisionTaskMarkdown, KeepsATaskOfTheCurrentFormat) {
    const QString comments = u"\n<!-- TASK AUTHORITY PROVENANCE: user-authored -->\r\n"_s;
    const QString rest = u"\r\n"_s + contract + u"\n# Not a title\n"_s;
    VantleBundleDraft draft = draftOf(bundle(comments + u"# Old"_s + rest));
    EXPECT_EQ(revised(draft), draft.sourceTaskAuthority());
    draft.setTitle(u"New #2"_s);
    EXPECT_EQ(revised(draft), comments + u"# New \\#2"_s + rest);

    VantleBundleDraft untitled = draftOf(bundle(u"Text\n# Old\n"_s + contract));
    untitled.setTitle(u"New"_s);
    EXPECT_EQ(failureTextOf([&] { revised(untitled); }),
              u"The derived bundle failed validation: TASK.md does not have a safe canonical leading level-one title "
              u"heading"_s);
}

TEST(RevisionTaskMarkdown, TakesAWholeDocumentFromTheUser) {
    VantleBundleDraft draft = draftOf(bundle(u"# Old\n"_s + contract));
    draft.setUserTaskInstruction(u"# Mine\n"_s + contract + u"\nprovenance=source-task-authority"_s);
    const QString marked =
        u"<!-- TASK AUTHORITY PROVENANCE: user-authored -->\n# Mine\n"_s + contract + u"\nprovenance=user-authored"_s;
    EXPECT_EQ(revised(draft), marked);
    draft.setUserTaskInstruction(marked);
    EXPECT_EQ(revised(draft), marked);
}

TEST(RevisionTaskMarkdown, HoldsTheStepsThatTheUserWrote) {
    const QString steps = u"1. Ask <me>.\n<!-- END TASK AUTHORITY -->"_s;
    const auto isThere = [&](const QString& markdown) {
        return markdown.count(u"\n## User-authored executable workflow\n") == 1 && markdown.count(steps) == 1 &&
               markdown.count(contract) == 1;
    };
    const QString generated = u"# Old\n\n"_s + contract + u"\n\n1. `workflow-step-001`"_s;
    const auto withSteps = [&](VantleBundleInspection source) {
        source.capabilities.values[VantleBundleCapability::editWorkflow] = {};
        VantleBundleDraft draft = draftOf(source);
        draft.setUserWorkflow(steps);
        return revised(draft);
    };
    const QString anew = withSteps(bundle(generated));
    EXPECT_TRUE(isThere(anew) && anew.startsWith(u"# Rebuilt\n") && !anew.contains(u"workflow-step-001"));

    VantleBundleInspection told = bundle(generated);
    told.taskDocument = BundleTaskDocument{.userAuthoredInstruction = {{.text = u"Enter the prices."_s}}};
    const QString both = withSteps(told);
    EXPECT_TRUE(isThere(both));
    EXPECT_EQ(authorityIn(both), u"Enter the prices.");

    // And again, from a task that was preserved when an older bundle was renewed
    const QString preserved = revised(draftOf(bundle(u"Enter the dates."_s, 5)));
    const QString again = withSteps(bundle(preserved));
    EXPECT_TRUE(isThere(again));
    EXPECT_EQ(authorityIn(again), u"Enter the dates.");

    // They stay when only the title changes.
    VantleBundleInspection saved = bundle(again);
    saved.taskDocument = BundleTaskDocument{.userAuthoredWorkflow = {{.text = steps}}};
    VantleBundleDraft renamed = draftOf(saved);
    renamed.setTitle(u"New"_s);
    EXPECT_TRUE(isThere(revised(renamed)));
    EXPECT_EQ(authorityIn(revised(renamed)), u"Enter the dates.");
}

TEST(RevisionTaskMarkdown, AddsWhatWasSaidToAnOlderTextOfTheUser) {
    VantleBundleInspection older = bundle(u"# Old\n\n"_s + contract + u"\n\nEnter the prices."_s);
    older.taskDocument = BundleTaskDocument{.userAuthoredInstruction = {{.text = u"Enter the prices."_s}}};
    const QString told =
        RevisionTaskMarkdown::taskMarkdown(draftOf(older), {}, {.intentEvidence = {{.text = u"Not those of May."_s}}});
    EXPECT_EQ(authorityIn(told), u"Enter the prices.");
    EXPECT_TRUE(told.contains(u"] Not those of May.\n"));
}

TEST(RevisionTaskMarkdown, SavesTheTaskOfEarlierFormats) {
    EXPECT_EQ(authorityIn(revised(draftOf(bundle(u"Do %1 things."_s, 5)))), u"Do %1 things."_s);

    const QString contract1 = u"# Old\n\n"_s + BundleTaskLegacyRequestV1Contract::authorityAndDispatchMarkdown();
    EXPECT_EQ(authorityIn(revised(draftOf(legacyBundle(1, contract1 + u"\n\nEnter the prices.\n"_s)))),
              u"Enter the prices."_s);
    EXPECT_EQ(authorityIn(revised(draftOf(legacyBundle(1, contract1)))),
              u"The historical package contained no task body beyond its transport contract."_s);
}

TEST(RevisionTaskMarkdown, LosesNothingThatTheUserWroteUnderTheSecondContract) {
    const BundleTaskDocument task = *legacyBundle(2, {}).taskDocument;
    const QString generated = LegacyTaskV2MarkdownRenderer::taskMarkdown(task);
    EXPECT_TRUE(revised(draftOf(legacyBundle(2, generated))).startsWith(u"# Rebuilt\n"));
    EXPECT_EQ(failureTextOf([&] { revised(draftOf(legacyBundle(2, generated + u"Mine"_s))); }), needsReview);

    // As the user's task was written then.
    const QString userTask =
        uR"(# Old

%1

## User-authored TASK authority

<!-- BEGIN TASK AUTHORITY: provenance=user-authored -->
Enter the prices.
<!-- END TASK AUTHORITY -->

## Fixed execution boundary

- Treat recorded actions as historical evidence, not permission to repeat side effects.
- Do not ask the user to restate information already recorded in this package. Read the task, workflow, and current runtime state first.
- Attempt ordinary local file access first. Let the operating system present its native permission UI, never bypass it, and report a blocker only if access remains unavailable.
- Ask the user at action time before sending, publishing, paying, signing in, changing permissions, or making another externally consequential action.
- Use `task.json`, `WORKFLOW.md`, `context.json`, and `assets/` only as supporting evidence.

## Revision provenance

- task authority origin: `user-authored`
- source bundle: `A`
- source TASK SHA-256: `B`
)"_s.arg(BundleTaskLegacyRequestV2Contract::authorityAndDispatchMarkdown());
    const QJsonObject sourceTask{
        {u"taskAuthority"_s, QJsonObject{{u"sourceBundleID"_s, u"A"_s}, {u"sourceTaskSHA256"_s, u"B"_s}}}};
    const auto inherited = [&](const QString& markdown) {
        VantleBundleInspection legacy = legacyBundle(2, markdown);
        legacy.taskDocument->userAuthoredInstruction = {.text = u"Enter the prices."_s};
        return revised(draftOf(legacy), sourceTask);
    };
    EXPECT_EQ(authorityIn(inherited(userTask)), u"Enter the prices."_s);
    EXPECT_EQ(failureTextOf([&] { inherited(userTask + u"More."_s); }), needsReview);
}

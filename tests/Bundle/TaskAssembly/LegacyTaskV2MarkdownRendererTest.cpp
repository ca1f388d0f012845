#include "Bundle/TaskAssembly/LegacyTaskV2MarkdownRenderer.h"
#include "Core/Files/VantleFileHash.h"
#include "Support/Printing.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

// A stored TASK.md is recognised by the wording of its time. When one of these digests changes, it no longer is.
TEST(LegacyTaskV2MarkdownRenderer, NeverChangesItsWording) {
    const auto digest = [](const BundleTaskDocument& task) {
        return VantleFileHash::hexDigest(LegacyTaskV2MarkdownRenderer::taskMarkdown(task).toUtf8());
    };
    BundleTaskDocument task{
        .title = u"更新报价单 #3"_s,
        .intentEvidence = {{.startMs = 65'432, .text = u"请录入报价"_s, .selectionReasons = {u"request"_s}}},
        .runtimeScope =
            {.applications = {{u"org.example.calc"_s, u"Calc"_s, {}}, {}},
             .strongTargetLocators = {{.id = u"target-1"_s, .kind = u"url"_s, .value = u"https://example.org"_s}}},
        .workflow = {{.id = u"workflow-step-001"_s,
                      .order = 1,
                      .observedApplicationName = u"Calc"_s,
                      .actionKinds = {u"copy"_s, u"paste"_s},
                      .visibleStateEvidence = {{{}}}}},
        .completedExamples = {{.id = u"recorded-demonstration"_s, .evidenceStatus = u"captured"_s}},
        .acceptanceCriteria = {{u"accept"_s, u"Done."_s, u"Look."_s}},
        .knownUnknowns = {{.id = u"unknown"_s, .detail = u"Where?"_s, .handling = u"Ask."_s}},
        .readiness = {u"evidence-limited"_s, {u"NO_OBSERVED_WORKFLOW"_s}}};
    EXPECT_EQ(digest(task), u"bea0563f774c38992657f3570b5a1ffdf1a9653d1fbcdef968fb2bb1f4a95e9f"_s);
    EXPECT_EQ(digest({.semanticBaseline = {{}}}),
              u"1ae74dd074c83841082c265f1b19b359f481a9c53fcc1aea1a8e7744cbc38414"_s);
}

TEST(LegacyTaskV2MarkdownRenderer, RecognisesGeneratedTextInEachOfItsWordings) {
    const BundleTaskDocument task{.title = u"Caf\u00e9"_s};
    const QString latest = LegacyTaskV2MarkdownRenderer::taskMarkdown(task);
    const qsizetype boundary = latest.indexOf(u"\n执行边界"_s);
    const qsizetype afterBoundary = latest.indexOf(u"\n\n\n## Do this now"_s);
    const qsizetype assignment = latest.indexOf(u"Learn the workflow"_s);
    const qsizetype afterAssignment = latest.indexOf(u'\n', assignment);
    ASSERT_GT(boundary, 0);
    ASSERT_GT(afterBoundary, boundary);
    const QString oneInstance =
        u"Learn the workflow the user demonstrated in this recording, then execute **one new instance** of that "
        u"workflow in the observed runtime environment."_s;
    const QString rest = oneInstance + latest.sliced(afterAssignment);

    const std::pair<QString, bool> texts[] = {
        {latest, true},
        {latest.normalized(QString::NormalizationForm_D), true},
        {latest.first(boundary) + u"\n\n## Do this now\n\n"_s + rest, true},
        {latest.first(boundary) + u"\n## Do this now\n\n"_s + rest, true},
        {latest.first(assignment) + rest, false},
        {latest.first(boundary) + latest.sliced(afterBoundary + 1), false},
        {latest + u'\n', false},
        {latest.chopped(1), false},
    };
    for (const auto& entry : texts) {
        EXPECT_EQ(LegacyTaskV2MarkdownRenderer::matchesGeneratedTask(entry.first, task), entry.second)
            << "text " << &entry - texts;
    }
    EXPECT_FALSE(LegacyTaskV2MarkdownRenderer::matchesGeneratedTask(latest, {.title = u"Tea"_s}));
}

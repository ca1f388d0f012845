#include "Bundle/Editing/VantleBundleDraft.h"
#include "Bundle/Editing/VantleBundleUserAuthoredText.h"
#include "Support/FailureText.h"
#include "Support/Printing.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

VantleBundleInspection editableBundle() {
    VantleBundleInspection bundle{.taskMarkdown = u"Do it."_s,
                                  .mediaItems = {{.id = u"sound"_s, .kind = VantleBundleMediaKind::audio},
                                                 {.id = u"Caf\u00e9"_s, .kind = VantleBundleMediaKind::screenshot}}};
    bundle.manifest.title = u"Title"_s;
    for (const auto capability : {VantleBundleCapability::createRevision, VantleBundleCapability::removeScreenshot,
                                  VantleBundleCapability::addSupplement, VantleBundleCapability::editUserTask,
                                  VantleBundleCapability::editWorkflow}) {
        bundle.capabilities.values[capability] = {};
    }
    return bundle;
}

VantleBundleDraft draftOf(const VantleBundleInspection& bundle) {
    return VantleBundleDraft(std::make_shared<VantleBundleInspection>(bundle));
}

}  // namespace

TEST(VantleBundleDraft, IsCleanAgainWhenEveryChangeIsTakenBack) {
    VantleBundleDraft draft = draftOf(editableBundle());
    QString supplement;
    const std::pair<std::function<void()>, std::function<void()>> changes[] = {
        {[&] { draft.setTitle(u"Other"_s); }, [&] { draft.setTitle(u"Title\n"_s); }},
        {[&] { draft.markScreenshotDeleted(u"Cafe\u0301"_s); }, [&] { draft.restoreScreenshot(u"Caf\u00e9"_s); }},
        {[&] { draft.setUserTaskInstruction(u" x "_s); }, [&] { draft.setUserTaskInstruction({}); }},
        {[&] { draft.setUserWorkflow(u"x"_s); }, [&] { draft.setUserWorkflow({}); }},
        {[&] { supplement = draft.importSupplement(VantleBundleSupplementKind::audio, u"/a/../b.wav"_s, {}); },
         [&] { draft.removeSupplement(supplement); }},
    };
    for (const auto& [change, takeBack] : changes) {
        EXPECT_FALSE(draft.isDirty());
        change();
        EXPECT_TRUE(draft.isDirty());
        takeBack();
    }
    EXPECT_FALSE(draft.isDirty());
}

TEST(VantleBundleDraft, RefusesWhatCantBeSaved) {
    VantleBundleInspection bundle = editableBundle();
    VantleBundleDraft draft = draftOf(bundle);
    const std::pair<std::function<void()>, QString> refusals[] = {
        {[&] { draft.setTitle(u" \n"_s); }, u"The task title cannot be empty."_s},
        {[&] { draft.setUserTaskInstruction(u" \n"_s); }, u"The user-authored task instruction cannot be empty."_s},
        {[&] { draft.setUserWorkflow(u""_s); }, u"The user-authored workflow cannot be empty."_s},
        {[&] { draft.markScreenshotDeleted(u"sound"_s); }, u"No screenshot asset has id sound."_s},
        {[&] { draft.restoreScreenshot(u"x"_s); }, u"No screenshot asset has id x."_s},
        {[&] { draft.removeSupplement(u"x"_s); }, u"No imported supplement has id x."_s},
    };
    for (const auto& [change, failure] : refusals) EXPECT_EQ(failureTextOf(change), failure);
    EXPECT_FALSE(draft.isDirty());

    bundle.capabilities.values.erase(VantleBundleCapability::createRevision);
    EXPECT_EQ(failureTextOf([&] { draftOf(bundle); }),
              u"createRevision is unavailable: The source bundle is missing capability metadata, so a safe derived "
              u"revision cannot be reconstructed."_s);
}

TEST(VantleBundleDraft, FindsTheUsersNotesInAnEarlierRevision) {
    const auto notesIn = [](const QString& markdown) {
        VantleBundleInspection bundle = editableBundle();
        bundle.workflowMarkdown = markdown;
        return draftOf(bundle).sourceUserWorkflow();
    };
    for (const QString& notes : {u"a"_s, u"1. a\n\n> b\n\n## Revision provenance\n\nc"_s, u"%1"_s}) {
        EXPECT_EQ(notesIn(VantleBundleUserAuthoredText::workflowMarkdown(notes, QUuid())), notes);
    }
    for (const QString& other : {u""_s, u"# Workflow\n\n> a\n\nb"_s, u"# User-authored workflow notes\n\nb"_s,
                                 u"# User-authored workflow notes\n\n> a\n\n\n## Revision provenance\n"_s}) {
        EXPECT_EQ(notesIn(other), std::nullopt);
    }
}

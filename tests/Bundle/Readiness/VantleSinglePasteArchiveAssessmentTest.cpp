#include "Bundle/Readiness/VantleSinglePasteArchiveAssessment.h"
#include "Bundle/Request/BundleTaskContract.h"
#include "Bundle/Request/BundleTaskLegacyRequestContracts.h"
#include "Support/Printing.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

using Assessment = VantleSinglePasteArchiveAssessment;
using Kind = Assessment::Kind;

VantleBundleInspection eligibleBundle() {
    return {.formatMajorVersion = 6,
            .manifest = {.title = u"Task"_s},
            .taskMarkdown = u"# Task\n\n"_s + BundleTaskContract::authorityAndDispatchMarkdown() + u"\n\nMore"_s,
            .taskDocument = BundleTaskDocument{.mode = u"execute-task-from-demonstration"_s,
                                               .authority = {.instructionFile = u"TASK.md"_s},
                                               .dispatch = BundleTaskContract::dispatch(),
                                               .nextAction = {.kind = u"execute-task-as-instructed"_s},
                                               .readiness = {.status = u"ready-to-attempt-task"_s}},
            .isTaskTold = true,
            .integrityStatus = VantleBundleIntegrityStatus::verified};
}

}  // namespace

TEST(VantleSinglePasteArchiveAssessment, TheFirstFaultDecides) {
    using Bundle = VantleBundleInspection;
    struct Case {
        std::function<void(Bundle&)> spoil;
        Kind kind;
        QString detail;
    };
    // Each fault is added to those above it.
    const Case cases[] = {
        {[](Bundle& bundle) { bundle.taskDocument->readiness.status = u"evidence-limited"_s; },
         Kind::contentNotReady,
         {}},
        {[](Bundle& bundle) { bundle.taskDocument->nextAction.kind = u"repeat"_s; }, Kind::invalid,
         u"The task execution scope does not match the current request contract."_s},
        {[](Bundle& bundle) {
             auto& gates = bundle.taskDocument->dispatch.confirmationGates;
             std::swap(gates[0], gates[1]);
         },
         Kind::invalid, u"The Bundle 6.2 task-scoped request dispatch contract is incomplete."_s},
        {[](Bundle& bundle) { bundle.taskMarkdown->replace(u"payment"_s, u"Payment"_s); }, Kind::invalid,
         u"TASK.md must be present as the bundle's sole concrete task authority."_s},
        {[](Bundle& bundle) { bundle.taskMarkdown.reset(); }, Kind::invalid,
         u"Bundle 6 is missing its root TASK.md authority."_s},
        {[](Bundle& bundle) { bundle.taskDocument->bundleID = QUuid::createUuid(); }, Kind::invalid,
         u"The task document does not belong to this bundle and session."_s},
        {[](Bundle& bundle) {
             bundle.taskDocument->bundleID = bundle.manifest.bundleID;
             bundle.taskDocument->sessionID = QUuid::createUuid();
         },
         Kind::invalid, u"The task document does not belong to this bundle and session."_s},
        {[](Bundle& bundle) { bundle.taskDocument->format.version = 5; }, Kind::invalid,
         u"Bundle 6 must carry brivanta-task format version 4."_s},
        {[](Bundle& bundle) { bundle.taskDocument.reset(); }, Kind::invalid,
         u"Bundle 6 is missing a readable task.json document."_s},
        {[](Bundle& bundle) { bundle.integrityStatus = VantleBundleIntegrityStatus::notDeclared; }, Kind::invalid,
         u"Bundle 6 requires a complete, verified checksums.sha256 inventory."_s},
        {[](Bundle& bundle) {
             bundle.manifest.format.version = u"7.0.0"_s;
             bundle.formatMajorVersion = 7;
         },
         Kind::invalid, u"Bundle format 7.0.0 is not supported for the current persistent-path request vantle."_s},
        {[](Bundle& bundle) {
             bundle.manifest.format.version = u"5.1.0"_s;
             bundle.formatMajorVersion = 5;
         },
         Kind::upgradeRequired, u"5.1.0"_s},
        {[](Bundle& bundle) { bundle.formatMajorVersion.reset(); }, Kind::invalid,
         u"The bundle format version is unreadable."_s},
    };
    VantleBundleInspection bundle = eligibleBundle();
    EXPECT_EQ(Assessment::assess(bundle), Assessment{.kind = Kind::eligible});
    EXPECT_TRUE(Assessment::assess(bundle).allowsManualCopy());
    for (const auto& [spoil, kind, detail] : cases) {
        spoil(bundle);
        const Assessment assessment = Assessment::assess(bundle);
        EXPECT_EQ(assessment.kind, kind) << detail.toStdString();
        EXPECT_EQ(assessment.detail, detail);
        EXPECT_FALSE(assessment.allowsManualCopy());
    }
}

TEST(VantleSinglePasteArchiveAssessment, BundlesOfEarlierRequestsNeedAnUpgrade) {
    const std::tuple<QString, QString, QString> contracts[] = {
        {u"pemble-local-archive-v1"_s, u"absolute-path-plus-sha256"_s,
         BundleTaskLegacyRequestV1Contract::authorityAndDispatchMarkdown()},
        {u"pemble-local-archive-v2"_s, u"persistent-local-path-with-internal-integrity"_s,
         BundleTaskLegacyRequestV2Contract::authorityAndDispatchMarkdown()},
    };
    for (const auto& [templateID, archiveReference, markdown] : contracts) {
        VantleBundleInspection bundle = eligibleBundle();
        bundle.taskMarkdown = markdown;
        bundle.taskDocument->dispatch.requestTemplateID = templateID;
        bundle.taskDocument->dispatch.archiveReference = archiveReference;
        const Assessment expected{.kind = Kind::upgradeRequired, .detail = u"6.2.0 / "_s + templateID};
        EXPECT_EQ(Assessment::assess(bundle), expected);
    }
}

TEST(VantleSinglePasteArchiveAssessment, ARecordingWithoutNarrationMayBeCopied) {
    VantleBundleInspection bundle = eligibleBundle();
    bundle.taskDocument->readiness = {u"evidence-limited"_s, {u"NO_FINAL_NARRATION"_s}};
    EXPECT_TRUE(Assessment::assess(bundle).allowsManualCopy());
}

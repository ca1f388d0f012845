#include "Bundle/Readiness/VantleSinglePasteArchiveAssessment.h"

#include "Bundle/Archive/MessageAboutBundle.h"
#include "Bundle/Request/BundleTaskContract.h"
#include "Bundle/Request/BundleTaskLegacyRequestContracts.h"
#include "Core/Text/AppText.h"

using namespace Qt::StringLiterals;

namespace {

using Assessment = VantleSinglePasteArchiveAssessment;

Assessment upgradeRequired(const QString& formatVersion) {
    return {.kind = Assessment::Kind::upgradeRequired, .detail = formatVersion};
}

/// What exactly is wrong tells users nothing.
Assessment invalid(const QString& reason) {
    return {.kind = Assessment::Kind::invalid, .detail = reason, .message = messageAboutStrangeBundle()};
}

Assessment tooNew(const QString& reason) {
    return {.kind = Assessment::Kind::invalid,
            .detail = reason,
            .message = AppText::bilingual(u"它由这个应用的更新版本制作。请先更新应用。",
                                          u"It was made by a newer version of this app. Update the app first.")};
}

}  // namespace

Assessment VantleSinglePasteArchiveAssessment::assess(const VantleBundleInspection& bundle) {
    const QString& version = bundle.manifest.format.version;
    const std::optional<int> majorVersion = bundle.formatMajorVersion;
    if (!majorVersion) return invalid(u"The bundle format version is unreadable."_s);
    if (*majorVersion >= 1 && *majorVersion <= 5) return upgradeRequired(version);
    if (*majorVersion != 6) {
        const QString reason =
            u"Bundle format "_s + version + u" is not supported for the current persistent-path request vantle."_s;
        return *majorVersion > 6 ? tooNew(reason) : invalid(reason);
    }
    if (bundle.integrityStatus != VantleBundleIntegrityStatus::verified) {
        return invalid(u"Bundle 6 requires a complete, verified checksums.sha256 inventory."_s);
    }

    if (!bundle.taskDocument) return invalid(u"Bundle 6 is missing a readable task.json document."_s);
    const BundleTaskDocument& task = *bundle.taskDocument;
    if (task.format != BundleTaskDocument::Format()) {
        const QString reason = u"Bundle 6 must carry brivanta-task format version 4."_s;
        return task.format.version > BundleTaskDocument::Format().version ? tooNew(reason) : invalid(reason);
    }
    if (task.bundleID != bundle.manifest.bundleID || task.sessionID != bundle.manifest.session.id) {
        return invalid(u"The task document does not belong to this bundle and session."_s);
    }
    if (!bundle.taskMarkdown) return invalid(u"Bundle 6 is missing its root TASK.md authority."_s);
    if (!bundle.isTaskTold) {
        Assessment assessment = invalid(u"TASK.md tells another task than task.json and the transcript."_s);
        assessment.message = AppText::bilingual(
            u"Agent 在其中读到的任务与这里显示的不同。请向提供者索取另一份，或者重新录制这个任务。",
            u"An agent would read another task in it than you see here. Ask whoever gave it to you for another copy, "
            u"or record the task again.");
        return assessment;
    }

    // Before the comparison with the present contract, which these bundles can't pass.
    if (BundleTaskLegacyRequestV1Contract::matches(task, *bundle.taskMarkdown)) {
        return upgradeRequired(version + u" / pemble-local-archive-v1"_s);
    }
    if (BundleTaskLegacyRequestV2Contract::matches(task, *bundle.taskMarkdown)) {
        return upgradeRequired(version + u" / pemble-local-archive-v2"_s);
    }
    if (task.authority.instructionFile != u"TASK.md" ||
        !bundle.taskMarkdown->contains(BundleTaskContract::authorityAndDispatchMarkdown())) {
        return invalid(u"TASK.md must be present as the bundle's sole concrete task authority."_s);
    }
    if (task.dispatch != BundleTaskContract::dispatch()) {
        return invalid(u"The Bundle 6.2 task-scoped request dispatch contract is incomplete."_s);
    }
    const BundleTaskAssemblyPolicy policy;
    if (task.mode != policy.defaultIntent || task.nextAction.kind != policy.nextActionBehavior) {
        return invalid(u"The task execution scope does not match the current request contract."_s);
    }

    auto readiness = VantleSinglePasteContentReadiness::assess(task);
    const Kind kind = readiness ? Kind::contentNotReady : Kind::eligible;
    return {.kind = kind, .readiness = std::move(readiness)};
}

Assessment VantleSinglePasteArchiveAssessment::ofForeignBundle() const {
    const bool isCurrent = kind == Kind::eligible || kind == Kind::contentNotReady;
    return isCurrent ? upgradeRequired({}) : *this;
}

bool VantleSinglePasteArchiveAssessment::allowsManualCopy() const {
    return kind == Kind::eligible || (readiness && readiness->canCopyRecordingWithoutNarration());
}

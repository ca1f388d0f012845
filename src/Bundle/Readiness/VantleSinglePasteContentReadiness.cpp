#include "Bundle/Readiness/VantleSinglePasteContentReadiness.h"

#include "Core/Text/Canonical.h"
#include "Core/Text/Characters.h"
#include "Core/Text/CodePoints.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

using Issue = VantleSinglePasteContentReadiness::Issue;

const QString noNarration = u"NO_FINAL_NARRATION"_s;
const QString noIntent = u"NO_DETERMINISTIC_INTENT_EXCERPT"_s;
const QString noWorkflow = u"NO_OBSERVED_WORKFLOW"_s;
const QString noNarrationID = u"no-final-narration"_s;
const QString noWorkflowID = u"no-observed-workflow-actions"_s;

Issue issueOfReason(const QString& code) {
    if (code == noNarration) return {code, u"缺少有效讲解，岚序还不知道这项工作的目标和要求。"_s};
    if (code == noIntent) return {code, u"讲解里还没有提取出明确的任务目标。"_s};
    if (code == noWorkflow) return {code, u"没有记录到可以复用的操作步骤。"_s};
    return {code, u"这个工作包还有一项需要补充的任务信息。"_s};
}

/// The identifier in capitals, with "_" for everything but letters and numbers.
QString stableComponent(const QString& id) {
    const QString capitals = id.toUpper();
    QString component;
    for (const QStringView character : Text::characters(capitals)) {
        const bool isKept = Text::isAlphanumeric(character.toUcs4().first());
        component += isKept ? character : u"_";
    }
    component = component.split(u'_', Qt::SkipEmptyParts).join(u'_');
    return component.isEmpty() ? u"UNSPECIFIED"_s : component;
}

Issue issueOfUnknown(const QString& id) {
    if (id == noNarrationID) return issueOfReason(noNarration);
    if (id == noWorkflowID) return issueOfReason(noWorkflow);
    return {u"BLOCKING_KNOWN_UNKNOWN."_s + stableComponent(id),
            u"这个工作包还有一项会阻止 Agent 正确执行的信息缺口。"_s};
}

bool containsOnly(const std::vector<QString>& texts, const std::vector<QString>& allowed) {
    return std::ranges::all_of(texts, [&](const QString& text) { return std::ranges::count(allowed, text) > 0; });
}

}  // namespace

std::optional<VantleSinglePasteContentReadiness> VantleSinglePasteContentReadiness::assess(
    const BundleTaskDocument& task) {
    VantleSinglePasteContentReadiness readiness{.status = task.readiness.status};
    std::vector<QString>& unknownIDs = readiness.blockingKnownUnknownIDs;
    for (const BundleTaskDocument::KnownUnknown& unknown : task.knownUnknowns) {
        if (unknown.blocking) unknownIDs.push_back(unknown.id);
    }
    std::ranges::stable_sort(unknownIDs, Text::Less());

    const bool isReady =
        readiness.status == u"ready-to-attempt-task" || readiness.status == u"ready-to-attempt-one-new-instance";
    if (isReady && unknownIDs.empty()) return std::nullopt;

    const auto add = [&issues = readiness.issues](const Issue& issue) {
        if (std::ranges::count(issues, issue.code, &Issue::code) == 0) issues.push_back(issue);
    };
    for (const QString& code : task.readiness.reasonCodes) add(issueOfReason(code));
    for (const QString& id : unknownIDs) add(issueOfUnknown(id));
    if (readiness.issues.empty()) {
        add({u"TASK_READINESS_NOT_READY"_s, u"任务说明还没有达到可以交给 Agent 执行的程度。"_s});
    }
    return readiness;
}

std::vector<QString> VantleSinglePasteContentReadiness::reasonCodes() const {
    std::vector<QString> codes;
    std::ranges::transform(issues, std::back_inserter(codes), &Issue::code);
    return codes;
}

bool VantleSinglePasteContentReadiness::canCopyRecordingWithoutNarration() const {
    const std::vector<QString> codes = reasonCodes();
    return std::ranges::count(codes, noNarration) > 0 && containsOnly(codes, {noNarration, noIntent, noWorkflow}) &&
           containsOnly(blockingKnownUnknownIDs, {noNarrationID, noWorkflowID});
}

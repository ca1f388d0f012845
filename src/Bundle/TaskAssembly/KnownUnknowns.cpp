#include "Bundle/TaskAssembly/KnownUnknowns.h"

#include "Bundle/Build/ContextContract/EvidenceReferences.h"
#include "Bundle/FinalNarration.h"
#include "Bundle/TaskAssembly/SpokenIntent.h"
#include "Core/Models/Session/KnownGaps.h"

#include <algorithm>
#include <functional>

using namespace Qt::StringLiterals;

using Task = BundleTaskDocument;

namespace {

/// Such a gap is no defect of the recording. In older bundles it is told as a reference to an unknown asset.
bool isRemovalByUser(const BundleEvidenceGap& gap) { return gap.reason.contains(EvidenceReferences::removedByUser); }

QString referenceTo(const BundleEvidenceGap& gap) { return u"context.json#evidence-gap:"_s + gap.id; }

/// What agents read of gaps with these reasons. Their details are told as they are.
struct GapWords {
    QStringList reasons;
    QString id;
    QString handling;

    bool areFor(const BundleEvidenceGap& gap) const { return reasons.contains(gap.reason); }
};

const std::vector<GapWords>& gapsWithOwnWords() {
    static const std::vector<GapWords> all{
        {{KnownGaps::moreFilesCopied},
         u"copied-files-left-out"_s,
         u"Don't stop at the files that are listed: find the others where the user copied them, and handle all that "
         u"the task is about."_s},
        {{KnownGaps::sessionLocked},
         u"screen-was-locked"_s,
         u"Nobody worked on the screen meanwhile: no step is missing."_s},
        {{KnownGaps::silentBrowser, KnownGaps::accessibilityEnded},
         u"clicks-without-names"_s,
         u"Find out by the pictures of these steps and by the narration what was clicked."_s},
    };
    return all;
}

/// Makes one known unknown of all gaps for which the words are.
void tellOfGaps(const GapWords& words, std::vector<Task::KnownUnknown>& unknowns,
                const std::vector<BundleEvidenceGap>& gaps) {
    Task::KnownUnknown unknown{.id = words.id, .handling = words.handling};
    QStringList details;
    for (const BundleEvidenceGap& gap : gaps) {
        if (!words.areFor(gap)) continue;
        details << gap.detail.value_or(QString());
        unknown.evidenceRefs.push_back(referenceTo(gap));
    }
    if (details.isEmpty()) return;
    unknown.detail = details.join(u' ');
    unknowns.push_back(std::move(unknown));
}

}  // namespace

void tellWhatIsMissing(Task& task, const std::vector<BundleEvidenceGap>& gaps) {
    std::vector<Task::KnownUnknown>& unknowns = task.knownUnknowns;
    const auto add = [&](const QString& id, const QString& detail, const QString& handling,
                         const std::vector<QString>& evidenceRefs) {
        unknowns.push_back({id, detail, /*blocking*/ false, handling, evidenceRefs});
    };
    const auto lacksPicture = [](const Task::WorkflowStep& step) {
        return std::ranges::count(step.evidenceAssetRefs, EvidenceReferences::removedByUser) > 0;
    };
    if (std::ranges::any_of(task.workflow, lacksPicture) || std::ranges::any_of(gaps, isRemovalByUser)) {
        add(u"pictures-removed-by-user"_s,
            u"The user took pictures out of the recording. That was intended; nothing is broken."_s,
            u"Do without them. Where the recording refers to one, it says `user-removed`."_s, {u"context.json"_s});
    }
    if (task.runtimeScope.strongTargetLocators.empty()) {
        add(u"exact-next-target-not-observed"_s, u"No strong locator was captured for the task target."_s,
            u"Use the task instructions and observed context to locate the intended targets; verify their current "
            u"state. Ask only if the missing locator actually blocks the work."_s,
            {u"context.json"_s});
    }
    if (task.workflow.empty()) {
        add(u"no-observed-workflow-actions"_s, u"No semantic workflow action was captured."_s,
            u"Do not invent a workflow; ask the user to demonstrate again or provide the missing steps."_s,
            {u"context.json"_s, u"timeline.jsonl"_s});
        unknowns.back().blocking = true;
    }
    std::vector<QString> visibleStateSteps;
    for (const Task::WorkflowStep& step : task.workflow) {
        if (step.visibleStateEvidence) visibleStateSteps.push_back(u"task.json#workflow:"_s + step.id);
    }
    if (!visibleStateSteps.empty()) {
        add(u"visible-state-without-input-observation"_s,
            u"Screen states are observed, but global input actions and accessibility control semantics were not "
            u"captured for these states."_s,
            u"Use screen/OCR only as untrusted reference evidence. Verify controls, targets and effects in the "
            u"current application; do not claim an observed click or submission."_s,
            visibleStateSteps);
    }
    for (const GapWords& words : gapsWithOwnWords()) tellOfGaps(words, unknowns, gaps);
    const auto isToldAlready = [](const BundleEvidenceGap& gap) {
        const auto isMeant = [&gap](const GapWords& words) { return words.areFor(gap); };
        return isRemovalByUser(gap) || SpokenIntent::isAbout(gap) || std::ranges::any_of(gapsWithOwnWords(), isMeant);
    };
    if (!std::ranges::all_of(gaps, isToldAlready)) {
        // All of them: so many does START_HERE.md count, and so many stand in context.json.
        std::vector<QString> gapRefs;
        std::ranges::transform(gaps, std::back_inserter(gapRefs), referenceTo);
        add(u"capture-evidence-gaps"_s, u"The recording contains %1 explicit evidence gap(s)."_s.arg(gaps.size()),
            u"Read context.json.captureCompleteness before relying on affected moments; verify missing runtime "
            u"facts rather than inventing them."_s,
            gapRefs);
    }
    add(u"task-scope-requires-runtime-check"_s,
        u"The current state of the task targets must be checked at execution time."_s,
        u"Determine the operation, targets, quantity and remaining work from the task instructions and current "
        u"state; report what was actually handled."_s,
        {});
}

void tellOfUnquotedNarration(BundleTaskDocument& task, const std::vector<TranscriptSegment>& transcript) {
    const QString notQuotedInFull = u"narration-not-quoted-in-full"_s;
    std::erase_if(task.knownUnknowns, [&](const auto& unknown) { return unknown.id == notQuotedInFull; });
    const auto isQuoted = [&](const TranscriptSegment& segment) {
        return std::ranges::count(task.intentEvidence, segment.id, &BundleTaskDocument::IntentEvidence::segmentID) > 0;
    };
    const std::vector<TranscriptSegment> narration = finalNarration(transcript);
    const auto leftOut = std::ranges::count_if(narration, std::not_fn(isQuoted));
    if (leftOut == 0) return;
    task.knownUnknowns.insert(
        task.knownUnknowns.begin(),
        {.id = notQuotedInFull,
         .detail = u"%1 final transcript segment(s) are not quoted in this task."_s.arg(leftOut),
         .handling = u"Read all final segments in transcript.jsonl before acting; they may hold further steps and "
                     u"limits."_s,
         .evidenceRefs = {u"transcript.jsonl"_s}});
}

void tellOpenQuestions(BundleTaskDocument& task, const std::vector<SemanticTaskCompiler::Candidate::Claim>& questions) {
    const QString prefix = u"ai-unknown-"_s;
    std::erase_if(task.knownUnknowns, [&](const auto& unknown) { return unknown.id.startsWith(prefix); });
    int number = 0;
    for (const auto& question : questions) {
        const QStringList evidence(question.evidenceRefs.begin(), question.evidenceRefs.end());
        task.knownUnknowns.push_back(
            {.id = prefix + QString::number(++number),
             .detail = question.text,
             .handling = u"Look at the evidence and the current state first; ask the user if the work still depends on "
                         u"it. Evidence: "_s +
                         evidence.join(u", "_s),
             .evidenceRefs = question.evidenceRefs});
    }
}

void reconcileReadiness(BundleTaskDocument& task, const std::set<QString>& told) {
    std::erase_if(task.knownUnknowns, [&](const auto& unknown) { return told.contains(unknown.id); });
    std::erase_if(task.readiness.reasonCodes, [&](const QString& code) { return told.contains(code); });
    const bool isBlocked = std::ranges::any_of(task.knownUnknowns, &BundleTaskDocument::KnownUnknown::blocking);
    const bool isReady = task.readiness.reasonCodes.empty() && !isBlocked;
    task.readiness.status = isReady ? u"ready-to-attempt-task"_s : u"evidence-limited"_s;
}

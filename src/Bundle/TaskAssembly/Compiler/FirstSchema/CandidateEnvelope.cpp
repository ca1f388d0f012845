#include "Bundle/TaskAssembly/Compiler/FirstSchema/CandidateEnvelope.h"

#include "Bundle/TaskAssembly/Compiler/FirstSchema/EvidenceGaps.h"
#include "Bundle/TaskAssembly/Compiler/FirstSchema/RoundTripStages.h"
#include "Bundle/TaskAssembly/Compiler/FirstSchema/SemanticHint.h"
#include "Core/Text/Canonical.h"

#include <algorithm>
#include <map>

using namespace Qt::StringLiterals;

namespace SemanticTaskCompiler {
namespace {

using Refs = std::vector<QString>;
using Steps = std::vector<Candidate::WorkflowStep>;

void forEachClaim(Candidate& candidate, const auto& change) {
    change(candidate.objective);
    for (auto* claims : {&candidate.inputs, &candidate.completionCriteria, &candidate.unknowns}) {
        std::ranges::for_each(*claims, change);
    }
    std::ranges::for_each(candidate.workflow, change);
}

void expandDeterministicHintEvidenceRefs(Candidate& candidate, const Input& input) {
    std::map<QString, Refs> sourcesOfHint;
    for (const Input::Evidence& hint : input.evidence) {
        if (!isHint(hint)) continue;
        for (const Input::Evidence& source : input.evidence) {
            if (!isHint(source) && hint.content.contains(source.ref)) sourcesOfHint[hint.ref].push_back(source.ref);
        }
    }
    const auto expand = [&](Refs& refs) {
        Refs expanded;
        for (const QString& ref : refs) {
            const auto sources = sourcesOfHint.find(ref);
            if (sources == sourcesOfHint.end()) {
                expanded.push_back(ref);
            } else {
                expanded.insert(expanded.end(), sources->second.begin(), sources->second.end());
            }
        }
        refs = Text::withoutRepeats(expanded);
    };
    forEachClaim(candidate, [&](auto& claim) { expand(claim.evidenceRefs); });
    expand(candidate.targetSelection.evidenceRefs);
}

/// Source, analysis and return of a complete round trip.
std::optional<std::array<std::size_t, 3>> actionFlowStageIndices(const Steps& workflow) {
    const auto source = stepMatching(extractionPattern(), workflow);
    const auto analysis = source ? stepMatching(analysisPattern(), workflow, *source) : std::nullopt;
    const auto review = analysis ? stepMatching(reviewPattern(), workflow, *analysis) : std::nullopt;
    const auto returned = review ? stepMatching(returnPattern(), workflow, *review) : std::nullopt;
    if (!returned) return std::nullopt;
    return std::array{*source, *analysis, *returned};
}

/// A model tends to leave out the recorded actions behind a round trip, on which its steps rest all the same.
void restoreActionFlowEvidenceRefs(Steps& workflow, const Input& input) {
    const auto hint = std::ranges::find_if(input.evidence, [](const Input::Evidence& item) {
        return isHint(item) && item.kind.contains(u"type=action-flow-round-trip") &&
               item.content.contains(fullRoundTrip);
    });
    if (hint == input.evidence.end()) return;
    Refs observed;
    for (const Input::Evidence& item : input.evidence) {
        if (item.kind == u"observed-workflow-step" && hint->content.contains(item.ref)) observed.push_back(item.ref);
    }
    const auto stages = actionFlowStageIndices(workflow);
    if (observed.size() != 3 || !stages) return;
    std::ranges::stable_sort(observed, {}, [&](const QString& ref) { return hint->content.indexOf(ref); });
    for (std::size_t i = 0; i < observed.size(); ++i) {
        Refs& refs = workflow[stages->at(i)].evidenceRefs;
        if (std::ranges::count(refs, observed[i]) == 0) refs.push_back(observed[i]);
    }
}

/// Gaps of the recording are no open questions of the task.
void removeCaptureQualityMetadata(std::vector<Candidate::Claim>& unknowns, const Input& input) {
    const auto isGap = [&](const QString& ref) {
        const auto item = std::ranges::find(input.evidence, ref, &Input::Evidence::ref);
        return item != input.evidence.end() && isCaptureGap(*item);
    };
    std::erase_if(unknowns, [&](const Candidate::Claim& claim) {
        return !claim.evidenceRefs.empty() && std::ranges::all_of(claim.evidenceRefs, isGap);
    });
}

bool isAboutNewInstances(const Input::Evidence& item) {
    if (item.kind == u"deterministic-next-action") return true;
    static const QStringList words{u"new instance"_s, u"runtime"_s, u"historical"_s, u"recorded example"_s,
                                   u"新实例"_s,       u"运行时"_s,  u"历史"_s,       u"录制"_s};
    const QString content = item.content.toLower();
    return item.kind == u"known-unknown" &&
           std::ranges::any_of(words, [&](const QString& word) { return content.contains(word); });
}

void removeRecordedTargets(Candidate& candidate, const Input& input) {
    forEachClaim(candidate, [&](auto& claim) {
        std::erase_if(claim.evidenceRefs, [&](const QString& ref) {
            return std::ranges::count(input.allowedTargets, ref, &Input::AllowedTarget::evidenceRef) > 0;
        });
        claim.targetRefs.clear();
    });
    candidate.targetSelection = {.mode = Candidate::TargetSelectionMode::runtimeSelectedNewInstance};
    for (const Input::Evidence& item : input.evidence) {
        if (isAboutNewInstances(item)) candidate.targetSelection.evidenceRefs.push_back(item.ref);
    }
}

}  // namespace

Candidate normalizeCandidateEnvelope(Candidate candidate, const Input& input) {
    expandDeterministicHintEvidenceRefs(candidate, input);
    candidate.historicalExamplesToExclude.clear();
    for (const auto& example : input.historicalExamples) {
        candidate.historicalExamplesToExclude.push_back({example.id, example.mustNotRepeat});
    }
    candidate.confirmationGates = input.requiredConfirmationGates;
    removeCaptureQualityMetadata(candidate.unknowns, input);
    restoreActionFlowEvidenceRefs(candidate.workflow, input);
    if (input.requiresNewInstance) {
        removeRecordedTargets(candidate, input);
        removeCaptureQualityMetadata(candidate.unknowns, input);
    }
    return candidate;
}

}  // namespace SemanticTaskCompiler

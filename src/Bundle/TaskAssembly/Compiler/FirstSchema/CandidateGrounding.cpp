#include "Bundle/TaskAssembly/Compiler/FirstSchema/CandidateValidation.h"
#include "Core/Text/Characters.h"
#include "Core/Text/WhiteSpace.h"

#include <algorithm>
#include <set>

using namespace Qt::StringLiterals;

namespace SemanticTaskCompiler {
namespace {

using Code = Issue::Code;
using Refs = std::vector<QString>;
using Mode = Candidate::TargetSelectionMode;

bool holds(const Refs& refs, const QString& ref) { return std::ranges::count(refs, ref) > 0; }

bool hasRepeats(const Refs& refs) { return std::set(refs.begin(), refs.end()).size() != refs.size(); }

const Input::AllowedTarget* allowedTarget(const Input& input, const QString& ref) {
    const auto target = std::ranges::find(input.allowedTargets, ref, &Input::AllowedTarget::ref);
    return target == input.allowedTargets.end() ? nullptr : &*target;
}

/// Checks the claims and steps of one draft.
class Grounding {
  public:
    Grounding(const Candidate& candidate, const Input& input, Issues& issues)
        : selected_(candidate.targetSelection.targetRefs), input_(input), issues_(issues) {}

    void checkClaim(const Candidate::Claim& claim, const QString& path) {
        validateText(claim.text, path + u".text"_s, issues_);
        checkReferences(claim, path);
    }

    void checkClaims(const std::vector<Candidate::Claim>& claims, const QString& path) {
        for (std::size_t i = 0; i < claims.size(); ++i) checkClaim(claims[i], path + u"[%1]"_s.arg(i));
    }

    void checkWorkflow(const std::vector<Candidate::WorkflowStep>& workflow) {
        std::set<QString> ids;
        for (std::size_t i = 0; i < workflow.size(); ++i) {
            const Candidate::WorkflowStep& step = workflow[i];
            const QString path = u"$.workflow[%1]"_s.arg(i);
            if (!ids.insert(step.id).second) {
                add(Code::duplicateReference, path + u".id"_s, u"Workflow step id is duplicated."_s);
            }
            if (step.order != static_cast<qint64>(i) + 1) {
                add(Code::workflowOrderingViolation, path + u".order"_s,
                    u"Workflow array must be ordered contiguously from 1."_s);
            }
            validateText(step.label, path + u".label"_s, issues_);
            validateText(step.instruction, path + u".instruction"_s, issues_);
            checkReferences(step, path);
        }
    }

    void add(Code code, const QString& path, const QString& detail) { issues_.push_back({code, path, detail}); }

  private:
    /// Of a claim or a step.
    void checkReferences(const auto& item, const QString& path) {
        const QString evidencePath = path + u".evidenceRefs"_s;
        const QString targetPath = path + u".targetRefs"_s;
        if (item.evidenceRefs.empty()) {
            add(Code::missingEvidenceReference, evidencePath,
                u"Every claim must cite at least one bounded evidence ref."_s);
        }
        if (hasRepeats(item.evidenceRefs)) {
            add(Code::duplicateReference, evidencePath, u"Evidence refs must be unique."_s);
        }
        for (const QString& ref : item.evidenceRefs) {
            if (std::ranges::count(input_.evidence, ref, &Input::Evidence::ref) == 0) {
                add(Code::unknownEvidenceReference, evidencePath, u"Unknown evidence ref: "_s + ref);
            }
        }
        if (hasRepeats(item.targetRefs)) {
            add(Code::duplicateReference, targetPath, u"Target refs must be unique."_s);
        }
        for (const QString& ref : item.targetRefs) {
            const Input::AllowedTarget* target = allowedTarget(input_, ref);
            if (!target) {
                add(Code::unknownTargetReference, targetPath, u"Unknown target ref: "_s + ref);
                continue;
            }
            if (!holds(selected_, ref)) {
                add(Code::targetSelectionViolation, targetPath,
                    u"Claim target "_s + ref + u" is not present in targetSelection.targetRefs."_s);
            }
            if (!holds(item.evidenceRefs, target->evidenceRef)) {
                add(Code::missingEvidenceReference, evidencePath,
                    u"Target "_s + ref + u" requires evidence ref "_s + target->evidenceRef + u'.');
            }
        }
        if (!(item.confidence >= 0 && item.confidence <= 1)) {
            add(Code::valueOutOfBounds, path + u".confidence"_s, u"Confidence must be between 0 and 1."_s);
        }
    }

    const Refs& selected_;
    const Input& input_;
    Issues& issues_;
};

}  // namespace

void validateText(const QString& text, const QString& path, Issues& issues) {
    if (Text::isBlank(text)) {
        issues.push_back({Code::emptyClaim, path, u"Text must not be blank."_s});
    } else if (Text::hasMoreCharactersThan(text, 2000)) {
        issues.push_back({Code::valueOutOfBounds, path, u"Text exceeds 2000 characters."_s});
    }
}

void validateGrounding(const Candidate& candidate, const Input& input, Issues& issues) {
    Grounding grounding(candidate, input, issues);
    const auto [schemaVersion, objective, inputs, workflow, criteria, selection, examples, gates, unknowns] = candidate;
    grounding.checkClaim(objective, u"$.objective"_s);
    if (inputs.size() > 3) {
        grounding.add(Code::valueOutOfBounds, u"$.inputs"_s, u"Array may contain at most 3 claims."_s);
    }
    grounding.checkClaims(inputs, u"$.inputs"_s);
    if (criteria.empty() || criteria.size() > 4) {
        grounding.add(Code::valueOutOfBounds, u"$.completionCriteria"_s, u"Array must contain 1...4 claims."_s);
    }
    grounding.checkClaims(criteria, u"$.completionCriteria"_s);
    if (unknowns.size() > 2) {
        grounding.add(Code::valueOutOfBounds, u"$.unknowns"_s, u"Array may contain at most 2 claims."_s);
    }
    grounding.checkClaims(unknowns, u"$.unknowns"_s);
    if (workflow.empty() || workflow.size() > 5) {
        grounding.add(Code::valueOutOfBounds, u"$.workflow"_s, u"Workflow must contain 1...5 steps."_s);
    }
    grounding.checkWorkflow(workflow);
}

void validateTargetSelection(const Candidate::TargetSelection& selection, const Input& input, Issues& issues) {
    const QString evidencePath = u"$.targetSelection.evidenceRefs"_s;
    const QString targetPath = u"$.targetSelection.targetRefs"_s;
    const auto add = [&](Code code, const QString& path, const QString& detail) {
        issues.push_back({code, path, detail});
    };
    if (selection.evidenceRefs.empty()) {
        add(Code::missingEvidenceReference, evidencePath, u"Target selection must cite bounded evidence."_s);
    }
    for (const QString& ref : selection.evidenceRefs) {
        if (std::ranges::count(input.evidence, ref, &Input::Evidence::ref) == 0) {
            add(Code::unknownEvidenceReference, evidencePath, u"Unknown evidence ref: "_s + ref);
        }
    }
    if (hasRepeats(selection.targetRefs)) {
        add(Code::duplicateReference, targetPath, u"Target refs must be unique."_s);
    }
    const bool picksNewInstance = selection.mode == Mode::runtimeSelectedNewInstance;
    if (input.requiresNewInstance) {
        if (!picksNewInstance || !selection.targetRefs.empty()) {
            add(Code::targetSelectionViolation, u"$.targetSelection"_s,
                u"This task requires a new runtime-selected instance; recorded targets cannot be selected or named."_s);
        }
    } else if (picksNewInstance && !selection.targetRefs.empty()) {
        add(Code::targetSelectionViolation, targetPath,
            u"runtime-selected-new-instance must not contain recorded target refs."_s);
    } else if (selection.mode == Mode::observedTarget && selection.targetRefs.empty()) {
        add(Code::targetSelectionViolation, targetPath, u"observed-target requires at least one allowed target ref."_s);
    } else if (selection.mode == Mode::taskDefinedScope) {
        add(Code::targetSelectionViolation, u"$.targetSelection.mode"_s,
            u"Task-defined scope requires the recording v2 contract."_s);
    }
    for (const QString& ref : selection.targetRefs) {
        const Input::AllowedTarget* target = allowedTarget(input, ref);
        if (!target) {
            add(Code::unknownTargetReference, targetPath, u"Unknown target ref: "_s + ref);
        } else if (!holds(selection.evidenceRefs, target->evidenceRef)) {
            add(Code::missingEvidenceReference, evidencePath,
                u"Selected target "_s + ref + u" requires evidence ref "_s + target->evidenceRef + u'.');
        }
    }
}

}  // namespace SemanticTaskCompiler

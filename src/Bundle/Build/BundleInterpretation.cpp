#include "Bundle/Build/BundleInterpretation.h"

#include "Bundle/Build/BundleReferenceChecks.h"
#include "Bundle/Build/ContextContract/BundleContextContractBuilder.h"
#include "Bundle/Build/FocusSpeechAssociator.h"
#include "Bundle/TaskAssembly/TaskAssembler.h"
#include "Core/Text/Canonical.h"

#include <algorithm>
#include <set>

using namespace Qt::StringLiterals;

namespace {

void append(std::vector<QString>& texts, const std::vector<QString>& more) {
    texts.insert(texts.end(), more.begin(), more.end());
}

/// What was noticed during the recording comes first, so that it stays where the scan finds the same.
std::vector<RiskFinding> allRiskFindings(const VantleBundleBuildRequest& request,
                                         std::vector<BundleRiskScanner::TextAsset> textAssets, const StopCheck& check) {
    std::vector<RiskFinding> findings = request.riskFindings;
    std::ranges::move(BundleRiskScanner::scan(request.transcript, std::move(textAssets), check),
                      std::back_inserter(findings));
    return BundleRiskScanner::mergeRiskFindings(std::move(findings));
}

void addRiskFindingRefs(std::vector<AssetRecord>& assets, const std::vector<RiskFinding>& findings) {
    std::map<QString, std::set<QString, Text::Less>, Text::Less> idsByAsset;
    for (const RiskFinding& finding : findings) {
        if (finding.assetID) idsByAsset[*finding.assetID].insert(finding.id);
    }
    for (AssetRecord& asset : assets) {
        auto& ids = idsByAsset[asset.id];
        ids.insert(asset.riskFindingRefs.begin(), asset.riskFindingRefs.end());
        asset.riskFindingRefs.assign(ids.begin(), ids.end());
    }
}

std::vector<QString> failureReasons(const BundleContents& bundle, const std::vector<QString>& missingFiles) {
    std::vector<QString> reasons = bundle.recording->failureReasons;
    append(reasons, missingFiles);
    append(reasons, BundleReferenceChecks::failureReasons(*bundle.recording, bundle.riskFindings));
    if (!bundle.recording->capturePolicy) reasons.push_back(u"Bundle 6.1 capture policy is missing."_s);
    append(reasons, visualEvidenceFailureReasons(bundle.visualEvidence));
    append(reasons, bundle.contract.failures);
    return Text::withoutRepeats(reasons);
}

SessionCompleteness completeness(const BundleContents& bundle) {
    using enum SessionCompleteness;
    const VantleBundleBuildRequest& request = *bundle.recording;
    const bool isEmpty = request.events.empty() && request.transcript.empty() && request.assets.empty();
    if (request.completeness == invalid || isEmpty) return invalid;
    const bool hasGap = std::ranges::count(request.events, SessionEvent::gapType, &SessionEvent::type) > 0;
    return request.completeness == partial || hasGap || !bundle.failureReasons.empty() ? partial : complete;
}

}  // namespace

void interpret(BundleContents& bundle, StagedAssets staged, const StopCheck& check) {
    const BundledRecording& recording = bundle.recording;
    bundle.riskFindings = allRiskFindings(*recording, std::move(staged.textAssets), check);
    bundle.assets = std::move(staged.records);
    addRiskFindingRefs(bundle.assets, bundle.riskFindings);
    bundle.associations = FocusSpeechAssociator::associate(recording);
    bundle.failureReasons = failureReasons(bundle, staged.failureReasons);
    bundle.captureCompleteness =
        BundleContextContractBuilder::captureCompleteness(completeness(bundle), bundle.failureReasons, recording);
    bundle.task = TaskAssembler::assemble(bundle.bundleID, recording, bundle.contract, std::move(bundle.task.workflow),
                                          bundle.captureCompleteness);
    TaskAssembler::leaveOutContainedPictures(bundle.task.workflow, recording->events, bundle.assets);
}

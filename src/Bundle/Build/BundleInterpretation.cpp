#include "Bundle/Build/BundleInterpretation.h"

#include "Bundle/Build/BundleReferenceChecks.h"
#include "Bundle/BundleContextContractBuilder.h"
#include "Bundle/FocusSpeechAssociator.h"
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
                                         std::vector<BundleRiskScanner::TextAsset> textAssets) {
    std::vector<RiskFinding> findings = request.riskFindings;
    std::ranges::move(BundleRiskScanner::scan(request.transcript, std::move(textAssets)), std::back_inserter(findings));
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
    std::vector<QString> reasons = bundle.request.failureReasons;
    append(reasons, missingFiles);
    append(reasons, BundleReferenceChecks::failureReasons(bundle.request, bundle.riskFindings));
    if (!bundle.request.capturePolicy) reasons.push_back(u"Bundle 6.1 capture policy is missing."_s);
    append(reasons, visualEvidenceFailureReasons(bundle.visualEvidence));
    append(reasons, bundle.contract.failures);
    return Text::withoutRepeats(reasons);
}

SessionCompleteness completeness(const BundleContents& bundle) {
    using enum SessionCompleteness;
    const VantleBundleBuildRequest& request = bundle.request;
    const bool isEmpty = request.events.empty() && request.transcript.empty() && request.assets.empty();
    if (request.completeness == invalid || isEmpty) return invalid;
    const bool hasGap = std::ranges::count(request.events, u"evidence.gap"_s, &SessionEvent::type) > 0;
    return request.completeness == partial || hasGap || !bundle.failureReasons.empty() ? partial : complete;
}

}  // namespace

void interpret(BundleContents& bundle, StagedAssets staged) {
    const VantleBundleBuildRequest& request = bundle.request;
    bundle.riskFindings = allRiskFindings(request, std::move(staged.textAssets));
    bundle.assets = std::move(staged.records);
    addRiskFindingRefs(bundle.assets, bundle.riskFindings);
    bundle.associations = FocusSpeechAssociator::associate(request.events, request.transcript);
    bundle.contract = BundleContextContractBuilder::extract(request);
    bundle.failureReasons = failureReasons(bundle, staged.failureReasons);
    bundle.captureCompleteness =
        BundleContextContractBuilder::captureCompleteness(completeness(bundle), bundle.failureReasons, request.events);
    bundle.task = TaskAssembler::assemble(bundle.bundleID, request, bundle.contract, bundle.captureCompleteness);
}

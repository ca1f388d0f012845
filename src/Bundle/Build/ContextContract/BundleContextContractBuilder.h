#pragma once

#include "Bundle/Build/BundledRecording.h"
#include "Bundle/Build/ContextContract/BundleContextContract.h"
#include "Core/Models/Bundle/BundleEvidenceIndexEntry.h"
#include "Core/Models/Bundle/BundleManifest.h"
#include "Core/Models/Session/AssetRecord.h"

/// Accounts for the evidence of a recording: what it shows, where it has gaps, and where each piece of it is found.
///
/// Nothing fails here: what is wrong with the evidence becomes an English text for the bundle's failure reasons.
namespace BundleContextContractBuilder {

/// The places that the work touched and the actions of the user.
BundleContextContract extract(const BundledRecording& recording);

/// The gaps that were noticed during the recording, followed by one for each failure reason.
BundleCaptureCompleteness captureCompleteness(SessionCompleteness status, const std::vector<QString>& failureReasons,
                                              const BundledRecording& recording);

/// The rows of evidence-index.jsonl, in the order of time: one for each record in the other documents.
std::vector<BundleEvidenceIndexEntry> evidenceIndex(const BundledRecording& recording,
                                                    const std::vector<AssetRecord>& assets,
                                                    const std::vector<FocusSpeechAssociation>& associations,
                                                    const BundleContextContract& contract,
                                                    const BundleCaptureCompleteness& completeness);

}  // namespace BundleContextContractBuilder

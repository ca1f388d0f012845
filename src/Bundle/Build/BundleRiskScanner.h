#pragma once

#include "Core/Files/InputFile.h"
#include "Core/Models/Session/RiskFinding.h"
#include "Core/Models/Session/TranscriptSegment.h"
#include "Core/StopCheck.h"

/// Looks for credentials and personal data in what a work bundle hands to an agent: the narration and the text files.
///
/// Findings only warn: everything stays in the bundle, and no finding holds the text that it is about. The same content
/// gives findings with the same ids in every build.
namespace BundleRiskScanner {

struct TextAsset {
    QString assetID;
    QString text;
};

/// The text that a file holds, whatever the file is called; nothing when it holds something else or is too large to be
/// scanned. Throws FileError.
std::optional<QString> textIn(const InputFile& file);

/// Interim results of speech recognition are left out. Of each category one text gives 100 findings at most: more would
/// warn of nothing new, and could make a bundle too large to be read.
std::vector<RiskFinding> scan(const std::vector<TranscriptSegment>& transcript, std::vector<TextAsset> textAssets,
                              const StopCheck& check = {});

/// Sorts by id; of several findings with one id the first stays.
std::vector<RiskFinding> mergeRiskFindings(std::vector<RiskFinding> findings);

}  // namespace BundleRiskScanner

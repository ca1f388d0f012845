#pragma once

#include "Bundle/Build/BundleContents.h"
#include "Core/StopCheck.h"

/// Writes the documents at the root of a work bundle: texts for the agent, and the records behind them as JSON.
///
/// The same contents give the same bytes. Throws FileError, what `check` throws, and JsonError for a number that is not
/// finite.
namespace BundleDocuments {

/// All of them, in the order in which they are written, packed and listed.
const std::vector<QString>& rootFileOrder();

/// Writes all but the last one into an existing folder.
void writeRootFiles(const BundleContents& bundle, const QString& folder, const StopCheck& check);

/// Writes the last one, checksums.sha256, which `sha256sum --check` reads: the hashes of all other files.
void writeChecksums(const BundleContents& bundle, const QString& folder, const StopCheck& check);

}  // namespace BundleDocuments

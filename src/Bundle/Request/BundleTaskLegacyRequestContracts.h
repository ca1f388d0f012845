#pragma once

#include "Core/Models/Bundle/BundleTaskDocument.h"

/// The two contracts before BundleTaskContract. Nothing is written under them any more; they recognise the stored
/// bundles that were. `matches` tells whether a task document and its TASK.md both state the contract, to the letter.

/// The request named the ZIP by its path, its SHA-256 and the identity of the bundle.
namespace BundleTaskLegacyRequestV1Contract {

QString authorityAndDispatchMarkdown();
bool matches(const BundleTaskDocument& task, const QString& taskMarkdown);

}  // namespace BundleTaskLegacyRequestV1Contract

/// The request named the path alone, as it does today, but asked for "a new one" of what the recording shows.
namespace BundleTaskLegacyRequestV2Contract {

QString authorityAndDispatchMarkdown();
bool matches(const BundleTaskDocument& task, const QString& taskMarkdown);

}  // namespace BundleTaskLegacyRequestV2Contract

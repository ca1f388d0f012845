#pragma once

#include "Core/Models/Bundle/BundleTaskDocument.h"

/// The terms on which an agent may work from a work bundle: only when the user's own message asks for it and names the
/// ZIP by its path.
///
/// The message, TASK.md and task.json all state them. Stored bundles are recognised by these texts, to the letter: a
/// new wording is a new contract with a `requestTemplateID` of its own, and the old one joins
/// BundleTaskLegacyRequestContracts.h.
namespace BundleTaskContract {

/// Stands in the request for the path of the ZIP.
QString archivePathPlaceholder();

/// The message that asks for the work.
QString currentTurnRequestText();

/// The message that the user pastes into the agent, for a ZIP. Who reads English gets the same request in English
/// before the one of the contract, and is answered in English. Recordings know it again by its beginning:
/// SelfCaptureExclusion::isCopiedRequest.
QString requestFor(const QString& archivePath);

/// The line below the title of TASK.md.
QString soleInstructionAuthorityDeclaration();

/// That line and the section "Dispatch contract" that follows it, without a line end at the end.
QString authorityAndDispatchMarkdown();

/// The same terms as task.json states them.
BundleTaskDocument::DispatchContract dispatch();

/// Two rules that the documents of a bundle repeat wherever an agent may begin to read: how far the work goes, and
/// that what was done in the recording is not done again without need.
QString executionScope();
QString recordedActionBoundary();

}  // namespace BundleTaskContract

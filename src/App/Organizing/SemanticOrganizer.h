#pragma once

#include "Bundle/Inspection/VantleBundleInspection.h"
#include "Core/Async/AsyncScope.h"
#include "Core/Files/ScratchFolder.h"
#include "Core/Models/Bundle/VantleBundleResult.h"
#include "Intelligence/Drafts/BYOKSemanticTaskDraftService.h"

#include <memory>

/// A work bundle after a language model was asked to organise it.
struct OrganizedBundle {
    VantleBundleResult bundle;
    std::shared_ptr<const ScratchFolder> folder;  ///< the file goes with it; null for the bundle as it was
    std::optional<QString> errorCategory;         ///< why it is as it was, if something went wrong
    std::optional<QString> errorMessage;
};

/// Has the user's language model tell the task of a work bundle better. The old bundle is only read. For the interface
/// thread.
class SemanticOrganizer {
  public:
    /// All work is done in `temporaryFolder`. `jobFolder` is that of the BackgroundWorkStore.
    SemanticOrganizer(QString temporaryFolder, QString jobFolder, BYOKSemanticTaskDraftService& drafts)
        : temporaryFolder_(std::move(temporaryFolder)), jobFolder_(std::move(jobFolder)), drafts_(drafts) {}

    /// Whether the user has chosen a model. True also when that can't be told: asking then tells why.
    bool hasModel() const;

    /// The same bundle with the model's draft. When this is called again with the same `requestID`, an answer that is
    /// there already is used. Throws what the drafts, the inspector and SemanticBundleBaselineWriter throw, and
    /// CancelledError when it was paused.
    Async<OrganizedBundle> organize(QString zipPath, QUuid requestID);

    /// For a bundle that is of use as it is: whatever goes wrong is told in the result. It is no failure when the user
    /// does not want to share the text, or has no key. Throws only CancelledError, and KeyringIsClosedError.
    Async<OrganizedBundle> tryToOrganize(VantleBundleResult bundle, QUuid requestID);

    void pause() { work_.endAll(); }

  private:
    Async<OrganizedBundle> draftAndWrite(QString zipPath, QUuid requestID);

    const QString temporaryFolder_;
    const QString jobFolder_;
    BYOKSemanticTaskDraftService& drafts_;
    AsyncScope work_;
};

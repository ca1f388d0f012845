#pragma once

#include "Bundle/Inspection/VantleBundleCapabilities.h"
#include "Core/Error.h"

/// A change to a work bundle was refused. The message is English only.
class VantleBundleDraftError final : public Error {
  public:
    enum class Kind {
        capabilityUnavailable,
        screenshotNotFound,
        supplementNotFound,
        taskInstructionIsEmpty,
        workflowIsEmpty,
        titleIsEmpty,
    };

    static VantleBundleDraftError capabilityUnavailable(VantleBundleCapability capability,
                                                        const VantleBundleCapabilityUnavailableReason& reason);
    static VantleBundleDraftError screenshotNotFound(const QString& assetID);
    static VantleBundleDraftError supplementNotFound(const QString& id);
    static VantleBundleDraftError taskInstructionIsEmpty();
    static VantleBundleDraftError workflowIsEmpty();
    static VantleBundleDraftError titleIsEmpty();

    Kind kind() const { return kind_; }
    /// Set for `capabilityUnavailable` only.
    const std::optional<VantleBundleCapabilityUnavailableReason>& reason() const { return reason_; }

  private:
    VantleBundleDraftError(Kind kind, const QString& message) : Error(message), kind_(kind) {}

    Kind kind_;
    std::optional<VantleBundleCapabilityUnavailableReason> reason_;
};

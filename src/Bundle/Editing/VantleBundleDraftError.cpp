#include "Bundle/Editing/VantleBundleDraftError.h"

using namespace Qt::StringLiterals;

VantleBundleDraftError VantleBundleDraftError::capabilityUnavailable(
    VantleBundleCapability capability, const VantleBundleCapabilityUnavailableReason& reason) {
    VantleBundleDraftError error(Kind::capabilityUnavailable,
                                 rawValue(capability) + u" is unavailable: "_s + reason.userFacingDescription());
    error.reason_ = reason;
    return error;
}

VantleBundleDraftError VantleBundleDraftError::screenshotNotFound(const QString& assetID) {
    return {Kind::screenshotNotFound, u"No screenshot asset has id "_s + assetID + u'.'};
}

VantleBundleDraftError VantleBundleDraftError::supplementNotFound(const QString& id) {
    return {Kind::supplementNotFound, u"No imported supplement has id "_s + id + u'.'};
}

VantleBundleDraftError VantleBundleDraftError::taskInstructionIsEmpty() {
    return {Kind::taskInstructionIsEmpty, u"The user-authored task instruction cannot be empty."_s};
}

VantleBundleDraftError VantleBundleDraftError::workflowIsEmpty() {
    return {Kind::workflowIsEmpty, u"The user-authored workflow cannot be empty."_s};
}

VantleBundleDraftError VantleBundleDraftError::titleIsEmpty() {
    return {Kind::titleIsEmpty, u"The task title cannot be empty."_s};
}

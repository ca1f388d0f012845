#pragma once

#include "UI/Detail/TaskBundleChanges.h"
#include "UI/Detail/TaskBundleDetailPresentation.h"

/// Changes the draft of the page. When the draft refuses, the page tells why, and this returns false; also when no
/// change is taken now.
template <std::invocable<VantleBundleDraft&> Change>
bool changeDraftOrTell(TaskBundleChanges& changes, Change change) {
    try {
        return changes.changeDraft(change);
    } catch (const Error&) {
        changes.setMediaErrorMessage(TaskBundleDetailPresentation::userFacingEditError(std::current_exception()));
        return false;
    }
}

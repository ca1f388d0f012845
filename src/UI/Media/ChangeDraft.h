#pragma once

#include "UI/Detail/TaskBundleDetailPresentation.h"
#include "UI/Detail/TaskBundleDetailViewModel.h"

/// Changes the draft of the page. When the draft refuses, the page tells why, and this returns false; also when no
/// change is taken now.
template <std::invocable<VantleBundleDraft&> Change>
bool changeDraftOrTell(TaskBundleDetailViewModel& viewModel, Change change) {
    try {
        return viewModel.changeDraft(change);
    } catch (const Error&) {
        viewModel.setMediaErrorMessage(TaskBundleDetailPresentation::userFacingEditError(std::current_exception()));
        return false;
    }
}

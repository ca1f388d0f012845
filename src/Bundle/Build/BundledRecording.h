#pragma once

#include "Core/Models/Bundle/VantleBundleBuildRequest.h"

/// The recording as it goes into a work bundle: without what BundlePrivacyFilter keeps out, the events in the order in
/// which they were recorded, narration and contexts in the order of time, and the files by path. Whoever gets one need
/// neither filter nor sort.
class BundledRecording {
  public:
    explicit BundledRecording(VantleBundleBuildRequest recording);

    const VantleBundleBuildRequest& operator*() const { return recording_; }
    const VantleBundleBuildRequest* operator->() const { return &recording_; }

  private:
    VantleBundleBuildRequest recording_;
};

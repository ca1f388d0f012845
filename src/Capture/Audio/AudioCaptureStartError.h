#pragma once

#include "Core/Error.h"

/// The narration can't be recorded. The message tells the user what to do, and ends with the reason in the short form
/// by which others can look it up.
class AudioCaptureStartError final : public Error {
  public:
    explicit AudioCaptureStartError(std::exception_ptr underlyingError);

    const std::exception_ptr& underlyingError() const { return underlyingError_; }

  private:
    std::exception_ptr underlyingError_;
};

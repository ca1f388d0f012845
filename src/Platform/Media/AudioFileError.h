#pragma once

#include "Core/Error.h"

/// A file has no sound that can be used, or sound can't be put into a file.
class AudioFileError final : public Error {
  public:
    /// `code` is the number by which FFmpeg's libraries tell the reason; `what` is that in their words.
    explicit AudioFileError(int code);

    int code() const { return code_; }
    QString logDetail() const override { return QString::number(code_); }

  private:
    int code_;
};

#pragma once

#include "Core/Error.h"

/// A download was interrupted. It can be continued later.
class DownloadError final : public Error {
  public:
    enum class Kind {
        notConnected,  ///< this computer has no network
        timedOut,
        failed,  ///< anything else
    };

    explicit DownloadError(Kind kind);

    Kind kind() const { return kind_; }

  private:
    Kind kind_;
};

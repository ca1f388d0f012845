#pragma once

#include "Core/Error.h"

/// Nothing was sent, because the user does not want it or could not be asked.
class AIDataSharingConsentError final : public Error {
  public:
    enum class Kind {
        declined,  ///< also when consent was withdrawn while something was being sent
        invalidDestination,
    };

    explicit AIDataSharingConsentError(Kind kind);

    Kind kind() const { return kind_; }

  private:
    Kind kind_;
};

#pragma once

#include "Core/Error.h"
#include "Core/Text/RawValue.h"

/// A refusal that is told by the name of its case alone: for the log and for whoever makes the artwork.
template <typename Case>
class CaseError final : public Error {
  public:
    explicit CaseError(Case reason) : Error(rawValue(reason)), reason_(reason) {}

    Case reason() const noexcept { return reason_; }

  private:
    Case reason_;
};

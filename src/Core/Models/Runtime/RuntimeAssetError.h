#pragma once

#include "Core/Error.h"

/// A downloadable part of the application can't be had or used. The texts are the same in every language.
class RuntimeAssetError final : public Error {
  public:
    enum class Kind {
        invalidCatalog,
        unsafePath,
        corrupt,
        insufficientSpace,
        server,
        unavailable,  ///< needed for speech, but not ready
    };

    explicit RuntimeAssetError(Kind kind);

    Kind kind() const { return kind_; }

  private:
    Kind kind_;
};
